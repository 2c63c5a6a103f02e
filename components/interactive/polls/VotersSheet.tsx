/*
 * Lists the options of a poll by position, each with its vote count and the voters the view
 * carries. It loads nothing and keeps no state: the parent passes the view, opens the sheet and
 * closes it through onClose. The count and the list of people are separate values in the view, so
 * the list may be shorter than the count, and the difference is then shown as a remainder.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { Sheet } from '@/components/ui/Sheet';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import type { PollView } from '@/queries/interactive/polls';
import { byPosition, votes } from './pollCard';

/** Who chose what. It follows the votes while it is open. */
export function VotersSheet(props: {
  visible: boolean;
  onClose: () => void;
  view: PollView;
  /**
   * Only compared with the voters' ids, to show my own entry as "You".
   */
  currentUserId: string;
}) {
  const { visible, onClose, view, currentUserId } = props;
  const colors = useSurfaceColors();
  // The header sits outside the ScrollView, so the question and the close button stay in place
  // while the options scroll.
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <View style={styles.header}>
        <Text accessibilityRole="header" numberOfLines={2} style={[styles.title, { color: colors.text }]}>
          {view.question}
        </Text>
        <IconButton icon="close" label="Close" size={24} color={colors.muted} onPress={onClose} />
      </View>
      <ScrollView contentContainerStyle={styles.list}>
        {byPosition(view.options).map((option) => {
          // An option without a voters list is treated like one with an empty list.
          const voters = option.voters ?? [];
          // Votes that are counted but not listed: 12 votes with 10 voters leave 2, shown as "and
          // 2 more". A missing count makes this zero or negative, and then the line is left out.
          const others = (option.votes ?? 0) - voters.length;
          // A voter without an id is keyed by its index, so that several such entries in one
          // option still have different keys. The check mark needs the view to carry the right
          // answer; otherwise no option matches.
          return (
            <View key={option.id}>
              <View style={styles.head}>
                {option.id === view.correct_option_id && (
                  <Ionicons name="checkmark-circle" size={18} color="#10B981" accessibilityLabel="Correct" />
                )}
                <Text numberOfLines={2} style={[styles.option, { color: colors.text }]}>
                  {option.text}
                </Text>
                <Text style={[type.small, { color: colors.muted }]}>{votes(option.votes ?? 0)}</Text>
              </View>
              {voters.map((voter, index) => (
                <View key={voter.id ?? index} style={styles.voter}>
                  <Avatar url={voter.avatar_url} name={voter.name} size={32} />
                  <Text numberOfLines={1} style={[styles.name, { color: colors.text }]}>
                    {voter.id === currentUserId ? 'You' : voter.name}
                  </Text>
                </View>
              ))}
              {!voters.length && <Text style={[type.small, { color: colors.muted }]}>No votes</Text>}
              {voters.length > 0 && others > 0 && (
                <Text style={[type.small, { color: colors.muted }]}>{`and ${others} more`}</Text>
              )}
            </View>
          );
        })}
      </ScrollView>
    </Sheet>
  );
}

/**
 * The sheet takes up to three quarters of the height available to it.
 */
const styles = StyleSheet.create({
  sheet: { maxHeight: '75%' },
  header: { flexDirection: 'row', gap: space.m, paddingHorizontal: space.xl - 4, paddingBottom: space.m },
  title: { ...type.title, fontWeight: '700', flex: 1 },
  list: { paddingHorizontal: space.xl - 4, paddingBottom: space.l, gap: space.l },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s, marginBottom: space.xs },
  option: { ...type.body, fontWeight: '700', flex: 1 },
  voter: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 5 },
  name: { ...type.body, flex: 1 },
});
