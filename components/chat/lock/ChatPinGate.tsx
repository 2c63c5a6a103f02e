/*
 * Covers a locked chat with a keypad and offers the ways past it. Each way ends in `open`, which
 * marks the chat as unlocked; the gate doesn't take itself away, as its parent shows it by the
 * lock state. A right PIN or the device lock opens the chat and leaves its PIN in force. The
 * forgotten PIN goes through `removeLock` instead, which deletes the PIN after the device lock or
 * the account's password has been accepted. Keypad and password form share one `busy` and one
 * `error`.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Button } from '@/components/ui/Button';
import { TextField } from '@/components/ui/TextField';
import { friendlyError } from '@/lib/backend/friendlyError';
import { success, warning } from '@/lib/feedback/haptics';
import { theme as palette, space, type, useTheme } from '@/lib/look/theme';
import { authenticate, isBiometricAvailable } from '@/lib/user/appLock';
import { forgetChatPin, type PinResult, pinErrorText, verifyChatPin } from '@/queries/chat/chatPins';
import { checkMyPassword } from '@/services/account/checkMyPassword';
import { markChatUnlocked, setLockedLocal } from '@/services/chat/chatExtras';
import { LockRing, PinPad } from './PinPad';

/** What went wrong, in words for the person who typed the PIN. */
export const resultText = (result: PinResult) =>
  !result.ok && result.reason === 'error' ? friendlyError(result.message) : pinErrorText(result);

interface ChatPinGateProps {
  conversationId: string;
  userId: string;
  chatName: string;
}

/** Lies over a locked chat until its PIN, the phone's own lock or the account's password opens it. */
export function ChatPinGate({ conversationId, userId, chatName }: ChatPinGateProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  // False until the phone has answered, so the device button may appear a moment later, and an
  // early press on "Forgot PIN?" asks for the password.
  const [hasDeviceLock, setHasDeviceLock] = useState(false);
  const [asksPassword, setAsksPassword] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // Goes up with each refused PIN. It is the keypad's `resetKey`, so the entry is emptied even
  // when the same error comes twice in a row.
  const [round, setRound] = useState(0);
  // An empty name reads as "this chat", both in the subtitle and in the question of the device
  // lock.
  const name = chatName || 'this chat';
  useEffect(() => {
    isBiometricAvailable().then(setHasDeviceLock);
  }, []);

  const open = () => markChatUnlocked(conversationId);

  async function submitPin(pin: string) {
    setBusy(true);
    setError('');
    const result = await verifyChatPin(conversationId, pin);
    setBusy(false);
    // With the reason 'none' there is no PIN to match, so the chat opens whatever was typed.
    if (result.ok || result.reason === 'none') {
      success();
      // The phone still took the chat for locked. Without this correction the gate could come back
      // for a PIN that doesn't exist.
      if (!result.ok) setLockedLocal(conversationId, false);
      return open();
    }
    warning();
    setError(resultText(result));
    setRound((now) => now + 1);
  }

  async function removeLock() {
    const { error: refused } = await forgetChatPin(userId, conversationId);
    // A refused removal ends here with the chat still locked. The local state is changed only
    // after the PIN is gone, and the chat opens last.
    if (refused) return setError(friendlyError(refused.message));
    setLockedLocal(conversationId, false);
    open();
  }

  async function forgot() {
    setError('');
    // The password is asked for only when there is no device lock. If the person cancels the
    // device's question, nothing changes and the keypad stays.
    if (!hasDeviceLock) setAsksPassword(true);
    else if (await authenticate('Remove the lock on this chat')) await removeLock();
  }

  async function submitPassword(password: string) {
    // The keyboard's submit key doesn't go through the button, so its disabled and busy states
    // have to be checked here again.
    if (!password || busy) return;
    setBusy(true);
    setError('');
    // Gives the text to show, or nothing when the password was accepted.
    const problem = await checkMyPassword(password);
    setBusy(false);
    if (problem) setError(problem);
    else await removeLock();
  }

  return (
    <View style={[styles.cover, { backgroundColor: theme.surface }]}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 12 }]}
      >
        <LockRing />
        {asksPassword ? (
          <PasswordForm
            busy={busy}
            error={error}
            onSubmit={submitPassword}
            onBack={() => {
              // The error is shared, so a complaint about the password would otherwise show up
              // under the keypad.
              setError('');
              setAsksPassword(false);
            }}
          />
        ) : (
          <PinPad
            title="This chat is locked"
            subtitle={`Enter the PIN for ${name}`}
            submitLabel="Unlock"
            busy={busy}
            error={error}
            resetKey={round}
            onSubmit={submitPin}
            extra={
              <View style={styles.ways}>
                {hasDeviceLock && (
                  <Button
                    kind="cancel"
                    icon="finger-print"
                    label="Use device lock"
                    onPress={async () => (await authenticate(`Open ${name}`)) && open()}
                    style={styles.way}
                  />
                )}
                <Button kind="cancel" label="Forgot PIN?" onPress={forgot} style={styles.way} />
              </View>
            }
          />
        )}
      </ScrollView>
    </View>
  );
}

/**
 * Holds only the typed password; checking it and the error belong to the gate. Going back to the
 * keypad unmounts the form, and the password goes with it.
 */
function PasswordForm(props: {
  busy: boolean;
  error: string;
  onSubmit: (password: string) => void;
  onBack: () => void;
}) {
  const theme = useTheme();
  const [password, setPassword] = useState('');
  return (
    <View style={styles.form}>
      <Text accessibilityRole="header" style={[styles.title, { color: theme.text }]}>
        Remove the chat lock
      </Text>
      <Text style={[styles.text, { color: theme.textMuted }]}>
        Enter your Vantiro password. The chat opens and its PIN is removed.
      </Text>
      <TextField
        autoFocus
        secure
        autoComplete="current-password"
        placeholder="Password"
        accessibilityLabel="Password"
        value={password}
        onChangeText={setPassword}
        onSubmitEditing={() => props.onSubmit(password)}
      />
      <Text accessibilityLiveRegion="polite" style={styles.error}>
        {props.error}
      </Text>
      <Button
        label="Remove lock"
        kind="destructive"
        busy={props.busy}
        disabled={!password}
        onPress={() => props.onSubmit(password)}
      />
      <Button label="Back to PIN" kind="cancel" onPress={props.onBack} />
    </View>
  );
}

/**
 * `error` keeps the height of one line while it is empty, so the buttons beneath don't jump when a
 * message comes.
 */
const styles = StyleSheet.create({
  cover: { flex: 1 },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: space.l },
  ways: { flexDirection: 'row', gap: space.s, marginTop: space.m },
  way: { flex: 1 },
  form: { width: '100%', maxWidth: 360, gap: space.m },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  text: { ...type.body, textAlign: 'center' },
  error: { ...type.small, color: palette.danger, textAlign: 'center', minHeight: type.small.lineHeight },
});
