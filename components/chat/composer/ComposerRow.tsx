/*
 * Lays out the attach button, the message field and one button at the end whose role depends on
 * the draft. When `canSend` holds, that button sends or saves; otherwise it records or opens the
 * camera, as the preferences say, or is left out. Typing, sending and scheduling go to the
 * composer session, while attaching and recording go back to the parent through callbacks. The
 * text shown comes from the chat store, not from local state.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, type TextInputInstance, View } from 'react-native';
import { useChat } from '@/components/chat/open/chatStore';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { medium } from '@/lib/feedback/haptics';
import { a11yHint, touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { textOn, useTheme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { takeFocus } from '@/platform/keys';
import { AiButton } from './AiButton';
import { MessageField } from './MessageField';
import { type ComposerSession, canSend } from './openComposer';
import { SchedulePickerModal } from './SchedulePickerModal';
import { TextStyleButton } from './TextStyleButton';

/**
 * Milliseconds before a touch counts as held, for the send options and voice recording alike.
 */
const HOLD_MS = 300;

/** The field with its buttons. */
export function ComposerRow({
  composer,
  onAttach,
  onCamera,
  onRecord,
  onHold,
}: {
  composer: ComposerSession | null;
  onAttach: () => void;
  onCamera: () => void;
  onRecord: () => void;
  /** The voice button is being held, or was let go. */
  onHold: (held: boolean) => void;
}) {
  const prefs = usePrefs();
  const sheet = useActionSheet();
  const input = useRef<TextInputInstance>(null);
  const [scheduling, setScheduling] = useState(false);
  const text = useChat((chat) => chat.text);
  const editing = useChat((chat) => chat.editing);
  const replyTo = useChat((chat) => chat.replyTo);
  const sending = useChat((chat) => chat.sending);
  const uploading = useChat((chat) => chat.uploading);
  const sendable = useChat(canSend);
  // "hidden" removes the button and "camera" opens the camera; any other value shows the
  // microphone. Holding to record needs exactly "voice" and the hold preference as well.
  const emptyAction = prefs.send_button_empty_action;

  useEffect(() => {
    // Starting an edit or a reply puts the cursor in the field. What `takeFocus` returns becomes
    // the effect's cleanup, which runs when either value changes or the row goes away.
    if (editing || replyTo) return takeFocus(input.current);
  }, [editing, replyTo]);

  // Does nothing while the session is still null, as on the first render.
  const send = (options?: { silent: boolean }) => composer?.send(options);

  const showSendOptions = () => {
    // Silent sending and scheduling are for new messages, so an edit gets no options.
    if (editing) return;
    medium();
    sheet.show({
      actions: [
        {
          label: 'Send without sound',
          icon: 'notifications-off-outline',
          onPress: () => send({ silent: true }),
        },
        { label: 'Schedule message', icon: 'time-outline', onPress: () => setScheduling(true) },
      ],
    });
  };

  // The two button preferences are compared with false, so one that is not set counts as shown.
  // While editing, an unsendable draft leaves the end of the row empty instead of offering the
  // microphone.
  return (
    <View style={styles.row}>
      {prefs.composer_show_attach_button !== false && (
        <RoundButton
          icon={uploading ? 'hourglass-outline' : 'add'}
          label={uploading ? 'Uploading' : 'Attach'}
          disabled={uploading}
          onPress={onAttach}
        />
      )}
      <MessageField ref={input} value={text} onChange={(next) => composer?.type(next)} onSend={() => send()}>
        <TextStyleButton />
        <AiButton />
      </MessageField>
      {sendable ? (
        <RoundButton
          icon={editing ? 'checkmark' : 'arrow-up'}
          label={editing ? 'Save changes' : 'Send message'}
          hint={editing ? undefined : 'Hold to send without sound or schedule'}
          strong
          disabled={sending}
          onPress={() => send()}
          onLongPress={showSendOptions}
        />
      ) : (
        prefs.composer_show_voice_button !== false &&
        emptyAction !== 'hidden' &&
        !editing && (
          <RoundButton
            icon={emptyAction === 'camera' ? 'camera-outline' : 'mic-outline'}
            label={emptyAction === 'camera' ? 'Open the camera' : 'Record a voice message'}
            onPress={emptyAction === 'camera' ? onCamera : onRecord}
            onLongPress={
              emptyAction === 'voice' && prefs.composer_send_voice_on_hold ? () => onHold(true) : undefined
            }
            onPressOut={() => onHold(false)}
          />
        )
      )}
      <SchedulePickerModal
        visible={scheduling}
        onClose={() => setScheduling(false)}
        onPick={(at) => {
          // Closes the picker first, then hands the chosen time to the session, which does the
          // scheduling.
          setScheduling(false);
          composer?.schedule(at);
        }}
      />
    </View>
  );
}

/**
 * The round button used across the row. Without `onLongPress`, a long touch still ends as an
 * ordinary press; with it, React Native does not call `onPress` after a hold, so opening the send
 * options does not also send.
 */
function RoundButton(props: {
  icon: IconName;
  label: string;
  hint?: string;
  /** Filled with the accent: what the row is there for. */
  strong?: boolean;
  disabled?: boolean;
  onPress: () => void;
  onLongPress?: () => void;
  /**
   * Called at the end of a short tap too, so the voice button reports `onHold(false)` even when no
   * hold came before; the parent must accept that.
   */
  onPressOut?: () => void;
}) {
  const theme = useTheme();
  const { icon, label, hint, strong, disabled, onPress, onLongPress, onPressOut } = props;
  return (
    <Pressable
      onPress={onPress}
      onLongPress={onLongPress}
      onPressOut={onPressOut}
      delayLongPress={HOLD_MS}
      disabled={disabled}
      hitSlop={touch(4)}
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={a11yHint(hint)}
      aria-disabled={disabled}
      style={({ pressed }) => [
        styles.button,
        strong && { backgroundColor: theme.purple },
        (pressed || disabled) && { opacity: 0.6 },
      ]}
    >
      <Ionicons name={icon} size={strong ? 21 : 25} color={strong ? textOn(theme.purple) : theme.textMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 4, paddingHorizontal: 6, paddingVertical: 7 },
  button: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
});
