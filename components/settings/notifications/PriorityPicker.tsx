import { useEffect, useState } from 'react';
import { ActivityIndicator, Text } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { FormLabel, FormModal } from '@/components/ui/FormModal';
import { usePeopleSearch } from '@/components/ui/pickers/usePeopleSearch';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { getInbox, type MemberUser } from '@/queries/chat/conversations';

const PARTNERS_FROM = 100;
const PAUSE_MS = 300;

/** The people of my one-to-one chats, the latest first. */
async function chatPartners(me: string): Promise<MemberUser[]> {
  const partners = new Map<string, MemberUser>();
  for (const { conversation } of await getInbox(me, false, { limit: PARTNERS_FROM })) {
    const partner = conversation.conv_members.find(({ user_id }) => user_id !== me)?.users;
    if (conversation.type === 'dm' && partner && !partners.has(partner.id)) partners.set(partner.id, partner);
  }
  return [...partners.values()];
}

type Props = {
  visible: boolean;
  me: string;
  /** Who is on the list already. */
  chosen: ReadonlySet<string>;
  /** Whose change is on its way. */
  busyId: string | null;
  onToggle: (person: MemberUser) => void;
  onClose: () => void;
};

/** Ticks people on and off, from one's chats or by a search over everybody. */
export function PriorityPicker({ visible, me, chosen, busyId, onToggle, onClose }: Props) {
  const colors = useSurfaceColors();
  const { text, search, people, searching, foundNobody } = usePeopleSearch(PAUSE_MS);
  const [partners, setPartners] = useState<MemberUser[]>([]);
  const isSearch = text.trim().length >= 2;
  const shown = isSearch ? people.filter(({ id }) => id !== me) : partners;

  useEffect(() => {
    if (visible && me) chatPartners(me).then(setPartners, () => {});
  }, [visible, me]);

  const empty = searching
    ? null
    : isSearch
      ? `No one found for “${text.trim()}”.`
      : 'Search for someone above.';
  return (
    <FormModal visible={visible} title="Add priority people" onClose={onClose} closeLabel="Done">
      <TextField
        placeholder="Search by name or username"
        icon="search"
        clearable
        autoCapitalize="none"
        value={text}
        onChangeText={search}
      />
      {!isSearch && shown.length > 0 && <FormLabel text="People you chat with" />}
      {shown.map((person) => (
        <Row
          key={person.id}
          leading={<Avatar url={person.avatar_url} name={personName(person, 'Member')} size={38} />}
          title={personName(person, 'Member')}
          subtitle={person.username ? `@${person.username}` : undefined}
          ticked={chosen.has(person.id)}
          accessory={busyId === person.id ? <ActivityIndicator /> : undefined}
          onPress={() => onToggle(person)}
        />
      ))}
      {(foundNobody || !shown.length) && empty && (
        <Text style={[type.body, { color: colors.muted, textAlign: 'center', padding: space.xl }]}>
          {empty}
        </Text>
      )}
    </FormModal>
  );
}
