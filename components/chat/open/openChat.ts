import { loadCatchUp } from '@/components/chat/header/loadCatchUp';
import { reloadPins } from '@/components/chat/pins/reloadPins';
import { getPrefs } from '@/lib/settings/prefs';
import { myUserId } from '@/lib/user/session';
import { watchAppState } from '@/platform/appState';
import type { ChatFacts } from '@/queries/chat/chatFacts';
import { followMyChats } from '@/queries/inbox/chatFeed';
import { onOutboxDelivered, outboxFor, subscribeOutbox } from '@/services/chat/outbox';
import { takeDelivery, takeMessage } from './arrivals';
import { chatFacts } from './chatFacts';
import type { ChatMessage, ChatParams, ChatStore } from './chatStore';
import { expireMessages } from './expireMessages';
import { liveChannels } from './liveChannels';
import { newestMessages } from './newestMessages';
import { readMarks } from './readMarks';
import { silenceDeleted } from './silenceDeleted';
import { beginVisit, type Visit } from './visit';

const LOADER_AFTER_MS = 400;
const COMPOSER_BY_MS = 4000;
/** Whoever was away for longer may have missed something. */
const AWAY_MS = 5000;
/** A line that stands this soon after the opening has missed no change of the chat's facts worth a request. */
const PROMPT_MS = 2000;

export interface ChatSession {
  /** Reads the newest messages again. */
  refetchLatest(): Promise<void>;
  /** Reads everything again, after a break. */
  catchUp(): Promise<unknown>;
  /** The chat's screen is in front again. */
  noteReturn(): void;
  /** The person has come down to the newest message. */
  markAll(): void;
  noteTyping(text: string): void;
  close(): void;
}

/** Settings changed elsewhere count from the next visit. */
function takeSettings(visit: Visit) {
  const prefs = getPrefs();
  visit.set({
    hideForwardCount: !!prefs.hide_forward_count,
    readSettings: {
      receipts: prefs.show_read_receipts !== false,
      onFocus: prefs.mark_read_on_focus !== false,
      delaySeconds: prefs.read_receipt_delay_seconds || 0,
    },
  });
}

function followOutbox(visit: Visit) {
  const show = () => visit.set({ outbox: outboxFor(visit.id) });
  visit.atEnd(
    subscribeOutbox(show),
    onOutboxDelivered((item) => takeDelivery(visit, item)),
  );
  show();
}

function sumUpMissed(visit: Visit, { readTo, unread }: ChatFacts) {
  const { ai_auto_summarize_threads: isWanted, ai_features_enabled: hasAi } = getPrefs();
  // Without a summary the messages themselves are still there.
  if (readTo && unread && isWanted && hasAi !== false) loadCatchUp(visit.chat, readTo).catch(() => {});
}

/** Calls back when the app is in front again, and says whether it was away for long. */
function watchReturns(visit: Visit, onReturn: (wasLong: boolean) => void) {
  let leftAt = 0;
  visit.atEnd(
    watchAppState((phase) => {
      if (phase === 'active') onReturn(Date.now() - leftAt > AWAY_MS);
      else leftAt = Date.now();
    }),
  );
}

/** Fills an open chat and keeps it live until it is closed. Nothing that comes later changes it. */
export function openChat(chat: ChatStore, params: ChatParams): ChatSession {
  const visit = beginVisit(chat);
  takeSettings(visit);
  followOutbox(visit);
  visit.atEnd(expireMessages(chat), silenceDeleted(chat));
  visit.after(LOADER_AFTER_MS, () => visit.set({ showLoader: true }));
  visit.after(COMPOSER_BY_MS, () => visit.set({ composerKnown: true }));

  const marks = readMarks(visit);
  const readMessages = newestMessages(visit, marks.noteArrived);
  const facts = chatFacts(visit, (first) => {
    marks.begin(first, !!params.msg);
    sumUpMissed(visit, first);
  });
  const readRest = () => Promise.all([facts.read(), reloadPins(chat)]);
  const catchUp = () => Promise.all([readMessages(), readRest()]).then(marks.markAtEnd);

  async function onMessage(row: ChatMessage) {
    const { me, scheduledCount } = visit.get();
    // Somebody came, left or has another role; or it is one that I had scheduled.
    if (row.is_system || (row.sender_id === me && scheduledCount > 0)) facts.read();
    if (await takeMessage(visit, row)) marks.noteArrived([row]);
  }

  let live: ReturnType<typeof liveChannels> | undefined;
  myUserId().then((me) => {
    if (!me || visit.isOver) return;
    visit.set({ me });
    readMessages();
    readRest();
    let promptUntil = Date.now() + PROMPT_MS;
    live = liveChannels(visit, {
      onMessage,
      onReaction: marks.noteReaction,
      onRow: facts.takeRow,
      onJoined() {
        if (Date.now() < promptUntil) readMessages();
        else catchUp();
        promptUntil = 0;
      },
    });
    // Whoever is removed, or whose chat is deleted, hears nothing more through the chat itself.
    visit.atEnd(followMyChats(me, { onEvent: ({ kind }) => kind === 'membership' && facts.read() }));
    watchReturns(visit, (wasLong) => {
      marks.markAtEnd();
      if (wasLong || visit.get().loadFailed) catchUp();
    });
  });

  return {
    refetchLatest: readMessages,
    catchUp,
    noteReturn() {
      marks.markAtEnd();
      // Pins and scheduled messages have screens of their own, which tell this one nothing.
      readRest();
    },
    markAll: marks.markAll,
    noteTyping: (text) => live?.noteTyping(text),
    close: visit.end,
  };
}
