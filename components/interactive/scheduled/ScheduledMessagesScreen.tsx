import Ionicons from '@expo/vector-icons/Ionicons';
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { REPEAT_OPTIONS, type Repeat } from '@/lib/time/schedule';
import { myUserId } from '@/lib/user/session';
import {
  cancelScheduledMessage,
  listScheduledForConversation,
  type ScheduledMessageRow,
  sendHeldNow,
  setScheduledRepeat,
} from '@/queries/interactive/scheduled';
import { ScheduledRow } from './ScheduledRow';

const AMBER = '#D97706';

/** What I scheduled in one chat, the next to go first. */
export function ScheduledMessagesScreen({ conversationId }: { conversationId: string }) {
  const theme = useTheme();
  const sheet = useActionSheet();
  const reading = useLatest();
  const isRunning = usePrefs().allow_automation;
  const [rows, setRows] = useState<ScheduledMessageRow[] | null | undefined>();
  const [sendingId, setSendingId] = useState<string | null>(null);

  const load = useCallback(async () => {
    const isLatest = reading.start();
    const me = await myUserId();
    if (!me) return;
    const { data } = await listScheduledForConversation(me, conversationId);
    // What is on screen stays when it can't be read again.
    if (isLatest()) setRows((held) => data ?? held ?? null);
  }, [conversationId, reading]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const chooseRepeat = (row: ScheduledMessageRow) =>
    sheet.show({
      title: 'Repeat',
      message: 'After it is sent, it is scheduled again for the next time.',
      actions: REPEAT_OPTIONS.map(({ value, label }) => ({
        label,
        icon: value === row.repeat ? 'checkmark' : value ? 'repeat' : 'remove',
        onPress: () => setRepeat(row, value),
      })),
    });
  const setRepeat = async (row: ScheduledMessageRow, repeat: Repeat | null) => {
    if (repeat === row.repeat) return;
    setRows((held) => held?.map((other) => (other.id === row.id ? { ...other, repeat } : other)));
    const { error } = await setScheduledRepeat(row.id, repeat);
    if (error) showAlert('Could not save', friendlyError(error.message));
    load();
  };

  const sendNow = async (row: ScheduledMessageRow) => {
    const me = await myUserId();
    if (!me) return;
    setSendingId(row.id);
    await sendHeldNow(row.id, me).catch(() => 0);
    setSendingId(null);
    load();
  };

  const confirmCancel = (row: ScheduledMessageRow) =>
    showAlert('Cancel scheduled message?', "It won't be sent.", [
      { text: 'Keep', style: 'cancel' },
      {
        text: 'Cancel send',
        style: 'destructive',
        onPress: async () => {
          const { error } = await cancelScheduledMessage(row.id);
          if (error) showAlert('Could not cancel it', friendlyError(error.message));
          load();
        },
      },
    ]);

  return (
    <Screen>
      <LoadView value={rows} failure="Could not load your scheduled messages" onRetry={load}>
        {(found) => (
          <>
            {!isRunning && found.length > 0 && (
              <View style={styles.paused}>
                <Ionicons name="pause-circle" size={20} color={AMBER} />
                <Text style={[type.small, styles.fill, { color: theme.text }]}>
                  Paused. Settings → Advanced → "Allow workflows + scheduled jobs" is off, so these won't be
                  sent until you switch it back on.
                </Text>
              </View>
            )}
            <FlatList
              data={found}
              keyExtractor={({ id }) => id}
              renderItem={({ item }) => (
                <ScheduledRow
                  row={item}
                  isRunning={isRunning}
                  isSending={item.id === sendingId}
                  onRepeat={() => chooseRepeat(item)}
                  onSendNow={() => sendNow(item)}
                  onCancel={() => confirmCancel(item)}
                />
              )}
              ListEmptyComponent={
                <EmptyState
                  icon="time-outline"
                  title="Nothing scheduled"
                  body="Long-press the send button in a chat to schedule a message for later."
                />
              }
            />
          </>
        )}
      </LoadView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  paused: {
    flexDirection: 'row',
    gap: 10,
    padding: space.l,
    backgroundColor: 'rgba(217,119,6,0.12)',
  },
});
