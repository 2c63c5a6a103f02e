/*
 * Draws one person as a row with picture, name and badge, and turns `picked` and `note` into its
 * ticked and disabled looks; the press itself is left to the caller.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Row } from '@/components/ui/Row';
import { useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { UserBrief } from '@/queries/people/people';

/** A found person; `picked` shows a check on the picture, a `note` says why they can't be chosen. */
export function PersonRow(props: {
  person: UserBrief;
  picked?: boolean;
  /**
   * Takes the place of the username line and disables the row. An empty text wouldn't disable it,
   * yet would still displace the username.
   */
  note?: string;
  onPress: () => void;
}) {
  const { person, picked, note, onPress } = props;
  const theme = useTheme();
  return (
    <Row
      title={personName(person, 'Member')}
      subtitle={note ?? (person.display_name && person.username ? `@${person.username}` : undefined)}
      oneLine
      disabled={!!note}
      ticked={picked}
      leading={
        <View>
          <Avatar url={person.avatar_url} name={personName(person, 'Member')} size={46} />
          {picked && (
            <View style={[styles.check, { borderColor: theme.surface }]}>
              <Ionicons name="checkmark" size={12} color="#FFFFFF" />
            </View>
          )}
        </View>
      }
      accessory={<View>{person.verified && <VerifiedBadge />}</View>}
      onPress={onPress}
    />
  );
}

/**
 * The check is placed against the View around the picture and sticks out by 2 at its lower right
 * corner. Its border has the surface colour, which sets it off from the picture.
 */
const styles = StyleSheet.create({
  check: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    backgroundColor: '#10B981',
    alignItems: 'center',
    justifyContent: 'center',
  },
});
