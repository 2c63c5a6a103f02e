import { Ionicons } from '@expo/vector-icons';
import { useEffect, useRef, useState } from 'react';
import { Platform, Pressable, StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';
import { touch } from '@/lib/a11y';
import { showAlert } from '@/lib/alerts';
import { clearDraft, getDraft, setDraft } from '@/lib/drafts';
import { friendlyError } from '@/lib/friendlyError';
import { enqueueText } from '@/lib/outbox';
import { getPrefs } from '@/lib/prefs';
import { theme as palette, useTheme } from '@/lib/theme';
import { getSlowModeCooldown } from '@/queries/convFeatures';
import { editMessage } from '@/queries/messages';
import { isGroupLike, mayWrite, useChat, useChatStore } from '../chatStore';
import type { ChatSession } from '../openChat';
import { ReplyBar } from './ReplyBar';

const LONGEST = 2000;
const DRAFT_PAUSE_MS = 600;

/** Why there is nothing to write in, in the app's words. */
function useRefusal(): string | null {
  return useChat((chat) => {
    if (!chat.composerKnown || mayWrite(chat)) return null;
    if (chat.partnerRefuses) return 'This person is not accepting messages.';
    return chat.isChannel ? 'Only admins can post in this channel.' : 'Only admins can send messages.';
  });
}

/** Where messages are written. What was typed stays as a draft until it is sent. */
export function Composer({ session, onSent }: { session: ChatSession | null; onSent?: () => void }) {
  const chat = useChatStore();
  const theme = useTheme();
  const input = useRef<TextInputInstance>(null);
  const [text, setText] = useState('');
  const [busy, setBusy] = useState(false);
  const [height, setHeight] = useState(0);
  const textNow = useRef('');
  const draftTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const conversationId = useChat((state) => state.conversationId);
  const composerKnown = useChat((state) => state.composerKnown);
  const replyTo = useChat((state) => state.replyTo);
  const editing = useChat((state) => state.editing);
  const refusal = useRefusal();

  const show = (next: string) => {
    textNow.current = next;
    setText(next);
  };

  useEffect(() => {
    let gone = false;
    show('');
    getDraft(conversationId).then((draft) => {
      if (!gone && draft && !textNow.current) show(draft);
    });
    return () => {
      gone = true;
      // A draft that still waits to be saved is saved now.
      if (draftTimer.current) saveDraft(conversationId);
    };
  }, [conversationId]);

  useEffect(() => {
    if (editing) show(editing.content ?? '');
    if (editing || replyTo) input.current?.focus();
  }, [editing, replyTo]);

  function saveDraft(id: string) {
    clearTimeout(draftTimer.current);
    draftTimer.current = undefined;
    if (!chat.getState().editing) setDraft(id, textNow.current);
  }

  const onChange = (next: string) => {
    show(next);
    session?.noteTyping(next);
    clearTimeout(draftTimer.current);
    if (!editing) draftTimer.current = setTimeout(() => saveDraft(conversationId), DRAFT_PAUSE_MS);
  };

  const endEditing = () => {
    chat.setState({ editing: null });
    show('');
    getDraft(conversationId).then((draft) => !textNow.current && show(draft));
  };

  async function saveEdit(content: string) {
    if (!editing) return;
    setBusy(true);
    const { error } = await editMessage(editing.id, content);
    setBusy(false);
    if (error) return showAlert('Edit failed', friendlyError(error.message));
    endEditing();
  }

  const send = async () => {
    const content = text.trim();
    if (!content || busy) return;
    if (editing) return saveEdit(content);
    const { me, slowModeSeconds, isAdmin } = chat.getState();
    if (!me) return;
    if (slowModeSeconds && !isAdmin && isGroupLike(chat.getState())) {
      setBusy(true);
      const wait = await getSlowModeCooldown(conversationId, me, slowModeSeconds).catch(() => 0);
      setBusy(false);
      if (wait > 0) return showAlert('Slow mode', `You can send the next message in ${wait} s.`);
    }
    clearTimeout(draftTimer.current);
    draftTimer.current = undefined;
    show('');
    chat.setState({ replyTo: null });
    session?.noteTyping('');
    // The draft goes only once the text is safe in the outbox.
    await enqueueText({ conversationId, senderId: me, content, replyToId: replyTo?.id });
    if (!textNow.current) await clearDraft(conversationId);
    onSent?.();
  };

  const onKeyPress = (event: {
    nativeEvent: { key: string; shiftKey?: boolean };
    preventDefault(): void;
  }) => {
    const isPlainEnter = event.nativeEvent.key === 'Enter' && !event.nativeEvent.shiftKey;
    if (Platform.OS !== 'web' || !isPlainEnter || getPrefs().enter_to_send_on_web === false) return;
    event.preventDefault();
    send();
  };

  if (refusal) {
    return (
      <View style={[styles.refusal, { backgroundColor: theme.surface, borderTopColor: theme.divider }]}>
        <Text style={[styles.refusalText, { color: theme.textMuted }]}>{refusal}</Text>
      </View>
    );
  }
  const canSend = !!text.trim() && !busy;
  return (
    <View style={[styles.area, { backgroundColor: theme.surface, borderTopColor: theme.divider }]}>
      {(replyTo || editing) && (
        <ReplyBar
          message={(editing ?? replyTo)!}
          isEdit={!!editing}
          onClose={() => (editing ? endEditing() : chat.setState({ replyTo: null }))}
        />
      )}
      <View style={[styles.row, !composerKnown && styles.hidden]}>
        <TextInput
          ref={input}
          value={text}
          onChangeText={onChange}
          onKeyPress={onKeyPress as never}
          editable={composerKnown}
          placeholder="Message"
          placeholderTextColor={theme.textMuted}
          maxLength={LONGEST}
          multiline
          // A browser's field doesn't grow by itself.
          rows={1}
          onContentSizeChange={({ nativeEvent }) => setHeight(nativeEvent.contentSize.height)}
          accessibilityLabel="Message"
          style={[
            styles.input,
            { color: theme.text, backgroundColor: theme.surfaceMuted },
            Platform.OS === 'web' && !!text && { height },
          ]}
        />
        <Pressable
          onPress={send}
          disabled={!canSend}
          hitSlop={touch(6)}
          accessibilityRole="button"
          accessibilityLabel={editing ? 'Save' : 'Send'}
          style={({ pressed }) => [
            styles.send,
            { backgroundColor: canSend ? theme.purple : theme.surfaceMuted },
            pressed && { opacity: 0.8 },
          ]}
        >
          <Ionicons
            name={editing ? 'checkmark' : 'arrow-up'}
            size={20}
            color={canSend ? palette.white : theme.textMuted}
          />
        </Pressable>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { borderTopWidth: StyleSheet.hairlineWidth },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8, paddingHorizontal: 10, paddingVertical: 8 },
  hidden: { opacity: 0 },
  input: {
    flex: 1,
    minHeight: 40,
    maxHeight: 130,
    borderRadius: 20,
    paddingHorizontal: 16,
    paddingVertical: 10,
    fontSize: 15,
    lineHeight: 20,
    outlineWidth: 0,
  },
  send: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  refusal: { borderTopWidth: StyleSheet.hairlineWidth, padding: 16, alignItems: 'center' },
  refusalText: { fontSize: 14, textAlign: 'center' },
});
