/*
 * Collects a name, a description and a visibility, creates a channel from them and then puts its
 * chat in place of the form. The fields are local state, read by `handleCreate` when the button is
 * pressed. That function runs inside `run`, and the resulting `creating` flag locks the button and
 * changes its text. Leaving the screen in the meantime doesn't undo the creation, it just stops
 * the move to the chat.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { space, useTheme } from '@/lib/look/theme';
import { getCurrentUser } from '@/lib/user/session';
import { createChannel } from '@/queries/chat/conversations';

export function NewChannelScreen() {
  const router = useRouter();
  const theme = useTheme();
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  // A channel is public unless the switch is turned off.
  const [isPublic, setPublic] = useState(true);
  const [creating, run] = useBusy();
  const visit = useLatest();

  const handleCreate = async () => {
    // Taken before the first `await`, so that it marks this visit; it is asked again once the
    // backend has answered.
    const isHere = visit.start();
    // The trimmed form is used from here on, for the backend and for the chat's title alike: "
    // News " becomes "News". The description is sent as typed.
    const title = name.trim();
    if (!title) return showAlert('Name required', 'Give your channel a name.');
    const { data: current } = await getCurrentUser();
    // With nobody signed in the attempt ends here without an alert.
    if (!current.user) return;
    const { data, error } = await createChannel(current.user.id, title, description, isPublic);
    // A reply without data counts as a failure even when it brings no error, and then the fixed
    // text is shown. This comes before the `isHere` test, so a failure is reported even if the
    // user has moved on.
    if (error || !data) return showAlert('Error', error?.message || 'Could not create channel');
    // The channel exists by now. Navigating anyway would pull the user away from wherever they
    // went while waiting.
    if (!isHere()) return;
    // `replace` takes the form out of the history, so going back from the new chat doesn't land on
    // a filled-in form that could create the channel again.
    router.replace({
      pathname: '/(app)/chat/[id]',
      params: { id: data.id, title, convType: 'channel' },
    });
  };

  return (
    <Screen scroll padded>
      <View style={styles.head}>
        <View style={[styles.circle, { backgroundColor: theme.purple }]}>
          <Ionicons name="megaphone" size={28} color={theme.white} />
        </View>
        <Text style={[styles.line, { color: theme.textMuted }]}>Broadcast to unlimited subscribers</Text>
      </View>
      <View style={styles.fields}>
        <TextField
          label="Channel name"
          value={name}
          onChangeText={setName}
          placeholder="e.g. Vantiro Updates"
          maxLength={60}
          autoFocus
        />
        <TextField
          label="Description"
          value={description}
          onChangeText={setDescription}
          placeholder="What's this channel about?"
          maxLength={300}
          multiline
        />
        <Row
          title="Public channel"
          subtitle={
            isPublic ? 'Anyone can find and subscribe to this channel' : 'Only people you invite can join'
          }
          on={isPublic}
          onChange={setPublic}
          style={styles.row}
        />
        <Button
          label={creating ? 'Creating…' : 'Create channel'}
          disabled={creating || !name.trim()}
          onPress={() => run(handleCreate)}
        />
      </View>
    </Screen>
  );
}

/**
 * `circle` is round because its radius is half of its 64 side; a change of size needs both.
 */
const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: space.m, paddingVertical: space.xl },
  circle: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
  line: { fontSize: 15 },
  fields: { gap: space.l },
  row: { paddingHorizontal: 0 },
});
