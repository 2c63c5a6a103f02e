import { type ChatState, type ChatStore, isGroupLike } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { tap } from '@/lib/feedback/haptics';
import { playSendSound } from '@/lib/feedback/playNotifySound';
import { getPrefs } from '@/lib/settings/prefs';
import { canStyleText, getTextLook } from '@/lib/text/textStyles';
import { uuid } from '@/platform/random';
import { getSlowModeCooldown } from '@/queries/chat/convFeatures';
import { markAsRead } from '@/queries/chat/readMarks';
import { countScheduledForConversation, scheduleMessage } from '@/queries/interactive/scheduled';
import { clearDraft, getDraft, setDraft } from '@/services/chat/drafts';
import { enqueueText } from '@/services/chat/outbox';
import { editWillHaveMedia } from './editMedia';
import { saveEdit } from './saveEdit';

const DRAFT_PAUSE_MS = 400;
/** Some keyboards put the last word back after it was sent. */
const ECHO_MS = 1500;
/** A line that doesn't answer holds nobody up: the backend knows the slow mode too. */
const SLOW_MODE_PATIENCE_MS = 3000;

export interface ComposerSession {
  /** Somebody typed. Texts that the app puts into the field go straight into the chat's `text`. */
  type(text: string): void;
  /** Sends the text, or saves the edit. */
  send(options?: { silent?: boolean }): Promise<void>;
  schedule(at: Date): Promise<void>;
  close(): void;
}

/** Whether there is something to send or to save. */
export const canSend = ({ text, editing, mediaChange }: ChatState): boolean =>
  !!text.trim() || (!!editing && editWillHaveMedia(editing, mediaChange));

function confirmSend(silent: boolean) {
  const { haptic_on_send, play_send_sound } = getPrefs();
  if (haptic_on_send) tap();
  if (play_send_sound && !silent) playSendSound();
}

const withFirstPage = (chat: ChatStore) =>
  new Promise<ChatState>((resolve) => {
    if (chat.getState().firstPageIn) return resolve(chat.getState());
    const stop = chat.subscribe((state) => {
      if (!state.firstPageIn) return;
      stop();
      resolve(state);
    });
  });

async function slowModeLeft(chat: ChatStore): Promise<number> {
  const { conversationId, me, slowModeSeconds, isAdmin } = chat.getState();
  if (!slowModeSeconds || isAdmin) return 0;
  chat.setState({ sending: true });
  const left = await Promise.race([
    getSlowModeCooldown(conversationId, me, slowModeSeconds).catch(() => 0),
    new Promise<number>((resolve) => setTimeout(resolve, SLOW_MODE_PATIENCE_MS, 0)),
  ]);
  chat.setState({ sending: false });
  return left;
}

/** Looks after the text of an open chat, from the draft that waits there until it is sent. */
export function openComposer(chat: ChatStore, noteTyping: (text: string) => void): ComposerSession {
  const { conversationId } = chat.getState();
  let open = true;
  let draftTimer: ReturnType<typeof setTimeout> | undefined;
  let lastSent = { text: '', at: 0 };
  /** What stood in the field before an edit took its place. */
  let aside = '';
  let groupConfirmed = false;
  /** What seemed not to get scheduled. Perhaps only the answer was lost, so the next try goes under the same id. */
  let unscheduled: { content: string; id: string } | null = null;

  // ------------------------------------------------------------------------------------ drafts

  function saveDraft(text: string) {
    clearTimeout(draftTimer);
    draftTimer = undefined;
    // The text is in the field all the same, and the next change saves it again.
    if (!text.trim() || text.trim() !== lastSent.text) setDraft(conversationId, text).catch(() => {});
  }

  const stop = chat.subscribe((now, before) => {
    if (now.editing !== before.editing) {
      if (now.editing && !before.editing) {
        aside = before.text;
        if (draftTimer) saveDraft(aside);
      }
      const text = now.editing ? (now.editing.content ?? '') : aside;
      if (!now.editing) aside = '';
      chat.setState({ text, mediaChange: null, ...(now.editing && { replyTo: null }) });
    } else if (now.text !== before.text && !now.editing && !before.editing) {
      clearTimeout(draftTimer);
      draftTimer = setTimeout(() => saveDraft(chat.getState().text), DRAFT_PAUSE_MS);
    }
  });

  getDraft(conversationId).then((draft) => {
    if (!open || !draft) return;
    if (chat.getState().editing) aside ||= draft;
    else if (!chat.getState().text) {
      chat.setState({ text: draft });
      // It is stored already.
      clearTimeout(draftTimer);
      draftTimer = undefined;
      dropIfSent(draft);
    }
  });

  /** A draft that was sent from elsewhere meanwhile is no draft any more. The first page tells. */
  async function dropIfSent(draft: string) {
    const { messages, me, text, editing } = await withFirstPage(chat);
    const sent = messages.findLast((message) => message.sender_id === me)?.content;
    if (!open || editing || text !== draft || sent?.trim() !== draft.trim()) return;
    chat.setState({ text: '' });
    saveDraft('');
  }

  /** In front of what was typed since. */
  function giveBack(text: string) {
    if (!open) return setDraft(conversationId, text);
    const { text: since } = chat.getState();
    chat.setState({ text: since ? `${text}\n${since}` : text });
  }

  // ------------------------------------------------------------------------------------ texts

  /** Asks before a text goes to more people than somebody wants to write to by accident. */
  function isGroupFine(options: { silent?: boolean }): boolean {
    const state = chat.getState();
    const most = getPrefs().confirm_send_large_group_threshold;
    const isLarge = isGroupLike(state) && most > 0 && state.memberCount > most;
    if (!isLarge || groupConfirmed) {
      groupConfirmed = false;
      return true;
    }
    showAlert(
      `Send to ${state.memberCount} people?`,
      'This group is bigger than the limit you set in Settings → Advanced.',
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Send',
          onPress: () => {
            groupConfirmed = true;
            return send(options);
          },
        },
      ],
    );
    return false;
  }

  async function send(options: { silent?: boolean } = {}) {
    const { me, sending, editing, text } = chat.getState();
    if (!me || sending || !canSend(chat.getState())) return;
    if (editing) return saveEdit(chat, () => open);
    if (!isGroupFine(options)) return;
    const wait = await slowModeLeft(chat);
    if (wait > 0) return showAlert('Slow mode', `Please wait ${wait}s before sending another message.`);

    const content = text.trim();
    const { replyTo, textStyle, text: now } = chat.getState();
    const look = getTextLook();
    lastSent = { text: content, at: Date.now() };
    // Whatever was typed during the check belongs to the next message.
    chat.setState({
      text: now.startsWith(text) ? now.slice(text.length).trimStart() : now,
      replyTo: null,
      textStyle: null,
    });
    clearTimeout(draftTimer);
    draftTimer = undefined;
    noteTyping('');
    confirmSend(!!options.silent);
    try {
      await enqueueText({
        conversationId,
        senderId: me,
        content,
        replyToId: replyTo?.id,
        silent: options.silent,
        ...(textStyle &&
          canStyleText(content) && { textStyle, textWeight: look.weight, textIntensity: look.intensity }),
      });
    } catch {
      return giveBack(content);
    }
    if (getPrefs().mark_read_on_reply && !chat.getState().readSettings.onFocus) markAsRead(conversationId);
    // The draft goes only once the text is safe in the outbox.
    if (chat.getState().text) saveDraft(chat.getState().text);
    else await clearDraft(conversationId);
  }

  async function schedule(at: Date) {
    const { text, me, replyTo } = chat.getState();
    const content = text.trim();
    if (!content || !me) return;
    chat.setState({ text: '', replyTo: null });
    clearTimeout(draftTimer);
    draftTimer = undefined;
    noteTyping('');
    tap();
    const id = unscheduled?.content === content ? unscheduled.id : uuid();
    const { error } = await scheduleMessage({
      id,
      conversationId,
      senderId: me,
      content,
      replyToId: replyTo?.id,
      scheduledFor: at,
    });
    unscheduled = error && { content, id };
    if (error) {
      showAlert('Schedule failed', friendlyError(error.message));
      chat.setState((now) => ({ replyTo: now.replyTo ?? replyTo }));
      return giveBack(content);
    }
    if (!chat.getState().text) await clearDraft(conversationId);
    const counted = await countScheduledForConversation(me, conversationId);
    chat.setState(({ scheduledCount }) => ({ scheduledCount: counted ?? scheduledCount + 1 }));
  }

  return {
    type(text) {
      const isEcho = !!text.trim() && text.trim() === lastSent.text && Date.now() - lastSent.at < ECHO_MS;
      if (isEcho) return;
      chat.setState({ text });
      noteTyping(text);
    },
    send,
    schedule,
    close() {
      open = false;
      stop();
      if (draftTimer) saveDraft(chat.getState().text);
    },
  };
}
