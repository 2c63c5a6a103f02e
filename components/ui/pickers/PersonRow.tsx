import { ActivityIndicator } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Line } from '@/components/ui/display/layout';
import { Row, Tick } from '@/components/ui/Row';
import { personName } from '@/lib/user/personName';
import type { UserBrief } from '@/queries/people/people';

/** A person to choose; `picked` makes the row a tick box, a `note` says why they can't be chosen. */
export function PersonRow(props: {
  person: UserBrief;
  picked?: boolean;
  note?: string;
  /** What a screen reader says in place of the name. */
  label?: string;
  /** The choice is on its way to the backend. */
  busy?: boolean;
  onPress: () => unknown;
}) {
  const { person, picked, note, label, busy, onPress } = props;
  const name = personName(person, 'Member');
  return (
    <Row
      title={name}
      subtitle={note ?? (person.display_name && person.username ? `@${person.username}` : undefined)}
      accessibilityLabel={note ? undefined : label}
      oneLine
      disabled={!!note}
      ticked={picked}
      leading={<Avatar url={person.avatar_url} name={name} size={42} />}
      accessory={
        <Line>
          {person.verified && <VerifiedBadge />}
          {busy ? <ActivityIndicator /> : picked !== undefined && !note && <Tick on={picked} />}
        </Line>
      }
      onPress={onPress}
    />
  );
}
