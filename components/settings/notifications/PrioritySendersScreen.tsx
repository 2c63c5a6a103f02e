import { Stack } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text } from 'react-native';
import { PriorityPicker } from '@/components/settings/notifications/PriorityPicker';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { selection } from '@/lib/feedback/haptics';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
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

const personOf = ({ sender_id, user }: PrioritySender): MemberUser =>
  user ?? { id: sender_id, display_name: null, username: null, avatar_url: null };

/** People whose messages always notify. */
export function PrioritySendersScreen() {
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const [senders, setSenders] = useState<PrioritySender[] | null>();
  const [picking, setPicking] = useState(false);
  const [busyId, setBusyId] = useState<string | null>(null);
  const chosen = new Set(senders?.map(({ sender_id }) => sender_id));

  const load = useCallback(async () => {
    if (me) setSenders(await listPrioritySenders(me).catch(() => null));
  }, [me]);
  useEffect(() => void load(), [load]);

  const toggle = async (person: MemberUser) => {
    if (!me || busyId || !senders) return;
    const on = !chosen.has(person.id);
    setBusyId(person.id);
    const { error } = await (on ? addPrioritySender : removePrioritySender)(me, person.id);
    setBusyId(null);
    if (error) {
      showAlert('Could not save', friendlyError(error.message));
      return;
    }
    selection();
    setPriorityLocal(person.id, on);
    const added = { sender_id: person.id, created_at: new Date().toISOString(), user: person };
    setSenders(on ? [added, ...senders] : senders.filter(({ sender_id }) => sender_id !== person.id));
  };
  const askRemove = (person: MemberUser) =>
    showAlert(
      `Remove ${personName(person, 'Member')}?`,
      'Their messages will follow your quiet hours and mutes again.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Remove', style: 'destructive', onPress: () => toggle(person) },
      ],
    );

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
      <LoadView value={senders} failure="Could not load priority people" onRetry={load}>
        {(rows) => (
          <FlatList
            data={rows}
            keyExtractor={({ sender_id }) => sender_id}
            contentContainerStyle={{ flexGrow: 1 }}
            ListHeaderComponent={
              <Text style={[styles.info, { color: colors.muted }]}>
                Messages from these people still notify you during quiet hours, while notifications are
                snoozed, and in chats you muted.
              </Text>
            }
            ListEmptyComponent={
              <EmptyState
                icon="star-outline"
                title="No priority people yet"
                body="Add family or anyone you never want to miss."
                action="Add people"
                onAction={() => setPicking(true)}
              />
            }
            renderItem={({ item }) => {
              const person = personOf(item);
              return (
                <Row
                  leading={<Avatar url={person.avatar_url} name={personName(person, 'Member')} size={42} />}
                  title={personName(person, 'Member')}
                  subtitle={person.username ? `@${person.username}` : undefined}
                  accessory={
                    busyId === person.id ? (
                      <ActivityIndicator />
                    ) : (
                      <IconButton
                        icon="close-circle-outline"
                        label={`Remove ${personName(person, 'Member')}`}
                        size={24}
                        color={colors.muted}
                        onPress={() => askRemove(person)}
                      />
                    )
                  }
                />
              );
            }}
          />
        )}
      </LoadView>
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

const styles = StyleSheet.create({
  info: { ...type.small, padding: space.l },
});
