/*
 * Leads through setting, changing or removing a PIN with one keypad, whose entry means something
 * else at each step. Setting goes from new to confirm, changing puts the current PIN before these,
 * and removing needs the current PIN alone. The backend is called only at the last step, so a
 * wrong current PIN in a change is noticed after the new one was confirmed. `submit` decides by
 * step and mode, `go` moves on with an empty keypad, and `save` waits for the backend, updates the
 * local lock state and closes.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { IconButton } from '@/components/ui/IconButton';
import { TopModal } from '@/components/ui/TopModal';
import { success, warning } from '@/lib/feedback/haptics';
import { space, type, useTheme } from '@/lib/look/theme';
import { type PinResult, removeChatPin, setChatPin } from '@/queries/chat/chatPins';
import { setLockedLocal } from '@/services/chat/chatExtras';
import { resultText } from './ChatPinGate';
import { LockRing, PinPad } from './PinPad';

export type PinMode = 'set' | 'change' | 'remove';

const TITLES = { set: 'Lock this chat', change: 'Change PIN', remove: 'Remove chat lock' };

interface Progress {
  step: 'current' | 'new' | 'confirm';
  /** The PIN in force, and the one that takes its place. */
  current: string | null;
  /**
   * The first entry of the new PIN, held until the second one is compared with it.
   */
  chosen: string | null;
  /** A PIN that was sent without an answer: it may be in force. */
  unanswered?: string;
  error: string;
}

/**
 * Leaves out `unanswered` on purpose of merging: spread over an existing progress, as after a
 * wrong current PIN, it keeps that value, while setting it as the whole state drops it.
 */
const beginningOf = (mode: PinMode): Progress => ({
  step: mode === 'set' ? 'new' : 'current',
  current: null,
  chosen: null,
  error: '',
});

interface ChatPinSetupModalProps {
  visible: boolean;
  mode: PinMode;
  conversationId: string;
  chatName: string;
  /** True after a PIN was saved or removed. */
  onClose: (changed: boolean) => void;
}

/** Sets, changes or removes the PIN of a chat. */
export function ChatPinSetupModal({
  visible,
  mode,
  conversationId,
  chatName,
  onClose,
}: ChatPinSetupModalProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const [progress, setProgress] = useState(() => beginningOf(mode));
  const [busy, setBusy] = useState(false);
  const [round, setRound] = useState(0);
  const { step, current, chosen, unanswered, error } = progress;
  // Clears the old error unless `next` brings one, and keeps the other fields. The new round
  // empties the keypad, also when the step stays the same.
  const go = (next: Partial<Progress>) => {
    if (next.error) warning();
    setProgress({ ...progress, error: '', ...next });
    setRound((now) => now + 1);
  };
  // Each opening and each change of mode starts over, so that no step, PIN or error of an earlier
  // visit carries on.
  useEffect(() => {
    if (!visible) return;
    setProgress(beginningOf(mode));
    setBusy(false);
    setRound((now) => now + 1);
  }, [visible, mode]);

  /** Runs a change on the backend, and closes when it is done. */
  async function save(change: Promise<PinResult>, isLocked: boolean): Promise<PinResult> {
    setBusy(true);
    const result = await change;
    setBusy(false);
    // Removing a PIN that doesn't exist has reached its goal, so 'none' counts as done there. When
    // a PIN is being set it remains a failure.
    const isDone = result.ok || (!isLocked && result.reason === 'none');
    if (isDone) {
      success();
      setLockedLocal(conversationId, isLocked);
      onClose(true);
    }
    // Turns that 'none' into a plain success, so `submit` only has to look at `ok`.
    return isDone ? { ok: true } : result;
  }

  async function submit(pin: string) {
    // Taken without a check; the backend gets it together with the new PIN at the last step.
    if (step === 'current' && mode === 'change') return go({ step: 'new', current: pin });
    if (step === 'new') return go({ step: 'confirm', chosen: pin });
    // Only removal gets here: a change has returned above, and setting never has this step.
    if (step === 'current') {
      const result = await save(removeChatPin(conversationId, pin), false);
      if (!result.ok) go({ error: resultText(result) });
      return;
    }
    // After 1234 and then 1243 both entries are dropped and the new PIN is chosen again. `current`
    // stays, so a change doesn't ask for it twice.
    if (pin !== chosen) return go({ step: 'new', chosen: null, error: 'The PINs don’t match. Try again.' });
    // `current` is null when a first PIN is set. The last argument is true when this same PIN was
    // sent before without an answer: 4821 fails with 'error', 4821 is typed again, and the backend
    // learns that it may already be in force. After a different PIN it is false.
    const result = await save(setChatPin(conversationId, pin, current, pin === unanswered), true);
    if (result.ok) return;
    // The step stays at confirm and `chosen` is kept, so typing the same PIN once more tries
    // again.
    if (result.reason === 'error') return go({ unanswered: pin, error: resultText(result) });
    // Only these two reasons concern the old PIN, so they lead a change back to its first step.
    // After another refusal the person stays at confirm.
    const isCurrentWrong = mode === 'change' && (result.reason === 'wrong' || result.reason === 'locked');
    go({ ...(isCurrentWrong && beginningOf(mode)), error: resultText(result) });
  }

  const title = {
    current: mode === 'remove' ? 'Enter the PIN to remove it' : 'Enter the current PIN',
    new: mode === 'change' ? 'Choose a new PIN' : 'Choose a PIN',
    confirm: 'Enter it again',
  }[step];
  const subtitle = {
    current: undefined,
    new: `4 to 8 digits. You’ll need it to open ${chatName || 'this chat'} on this account.`,
    confirm: 'To make sure it’s right.',
  }[step];
  return (
    <TopModal visible={visible} onClose={() => !busy && onClose(false)}>
      <View
        style={[
          styles.ground,
          { backgroundColor: theme.surface, paddingTop: insets.top, paddingBottom: insets.bottom },
        ]}
      >
        <View style={styles.header}>
          <IconButton
            icon="close"
            label="Close"
            size={26}
            color={theme.text}
            disabled={busy}
            onPress={() => onClose(false)}
            style={styles.side}
          />
          <Text accessibilityRole="header" style={[styles.title, { color: theme.text }]}>
            {TITLES[mode]}
          </Text>
          <View style={styles.side} />
        </View>
        <ScrollView contentContainerStyle={styles.content}>
          <LockRing />
          <PinPad
            title={title}
            subtitle={subtitle}
            error={error}
            busy={busy}
            submitLabel={step === 'confirm' ? 'Save PIN' : mode === 'remove' ? 'Remove' : 'Next'}
            onSubmit={submit}
            resetKey={round}
          />
        </ScrollView>
      </View>
    </TopModal>
  );
}

/**
 * `side` is used for the close button and for an empty view across from it, which keeps the title
 * in the middle.
 */
const styles = StyleSheet.create({
  ground: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', minHeight: 54, paddingHorizontal: space.l },
  side: { width: 40 },
  title: { ...type.title, fontWeight: '700', flex: 1, textAlign: 'center' },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: space.l },
});
