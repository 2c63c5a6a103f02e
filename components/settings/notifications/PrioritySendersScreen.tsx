/*
 * Shows the list of priority people and lets the user add or remove them. The list loads through
 * useLoad, and both ways of changing it, the picker's ticks and the remove button on a row, end in
 * the same toggle, which decides between adding and removing by looking the person up in the
 * loaded list. The server write comes first, with the list handed over for reloading, and the copy
 * on this device follows only after it succeeded. The picker gets its ticks and its busy mark from
 * here and keeps no state of its own.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { PriorityPicker } from '@/components/settings/notifications/PriorityPicker';
import { Avatar } from '@/components/ui/Avatar';
import { Notice } from '@/components/ui/display/Notice';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { selection } from '@/lib/feedback/haptics';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import {
  addPrioritySender,
  listPrioritySenders,
  type PrioritySender,
  removePrioritySender,
} from '@/queries/chat/chatExtras';
import type { MemberUser } from '@/queries/chat/conversations';
import { setPriorityLocal } from '@/services/chat/chatExtras';

/**
 * A row may come without its user. The sender's id is then kept and the other fields are null, so
 * the person can still be listed, matched against the ticks and removed.
 */
const personOf = ({ sender_id, user }: PrioritySender): MemberUser =>
  user ?? { id: sender_id, display_name: null, username: null, avatar_url: null };

/** People whose messages always notify. */
export function PrioritySendersScreen() {
  // Without a signed-in user the id is an empty string, which also keeps the load below disabled,
  // so no request goes out for an empty id.
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const senders = useLoad(['priority-senders'], async () => (await listPrioritySenders(me)).map(personOf), {
    enabled: !!me,
  });
  const { write, busy } = useWrite();
  const [picking, setPicking] = useState(false);
  const [lastId, setLastId] = useState<string | null>(null);
  // lastId is not cleared after a write, so it only counts while busy is true. Otherwise the row
  // changed last would keep its spinner.
  const busyId = busy ? lastId : null;
  // Until the list has loaded, data is undefined and the set is empty.
  const chosen = new Set(senders.data?.map(({ id }) => id));

  const toggle = async (person: MemberUser) => {
    // One change at a time: a tap during a running write is dropped, since on is worked out from
    // the list as it was last drawn.
    if (busy) return;
    const on = !chosen.has(person.id);
    const change = on ? addPrioritySender : removePrioritySender;
    setLastId(person.id);
    // A falsy result ends here, so a failed write gives no haptic and leaves the local priority
    // mark as it was.
    if (!(await write('Could not save', () => change(me, person.id), { reload: senders }))) return;
    selection();
    setPriorityLocal(person.id, on);
  };
  const askRemove = async (person: MemberUser) => {
    const isSure = await confirmDestructive(
      `Remove ${personName(person)}?`,
      'Their messages will follow your quiet hours and mutes again.',
      'Remove',
    );
    // The person comes from a row of the loaded list and is therefore in chosen, so toggle takes
    // its removing branch.
    if (isSure) toggle(person);
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Priority people',
          headerRight: () => (
            <HeaderIcon
              icon="person-add-outline"
              label="Add a priority person"
              onPress={() => setPicking(true)}
            />
          ),
        }}
      />
      <LoadedList
        load={senders}
        failure="Could not load priority people"
        header={
          <Notice
            icon="notifications-outline"
            text="Messages from these people still notify you during quiet hours, while notifications are snoozed, and in chats you muted."
            style={{ margin: space.l }}
          />
        }
        empty={{
          icon: 'star-outline',
          title: 'No priority people yet',
          body: 'Add family or anyone you never want to miss.',
          action: 'Add people',
          onAction: () => setPicking(true),
        }}
        row={(person) => (
          <Row
            leading={<Avatar url={person.avatar_url} name={personName(person)} size={42} />}
            title={personName(person)}
            titleLines={1}
            subtitle={person.username ? `@${person.username}` : undefined}
            actions={
              busyId === person.id ? (
                <ActivityIndicator />
              ) : (
                <IconButton
                  icon="close-circle-outline"
                  label={`Remove ${personName(person)}`}
                  size={24}
                  color={colors.muted}
                  onPress={() => askRemove(person)}
                />
              )
            }
          />
        )}
      />
      <PriorityPicker
        visible={picking}
        chosen={chosen}
        busyId={busyId}
        onToggle={toggle}
        onClose={() => setPicking(false)}
      />
    </Screen>
  );
}
