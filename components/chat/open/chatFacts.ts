import { readSeenMark } from '@/components/chat/list/seenMarks';
import { oneAtATime } from '@/lib/async/oneAtATime';
import { listMutedUsers } from '@/lib/chat/mutedMembers';
import { getPrefs } from '@/lib/settings/prefs';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { userKv } from '@/lib/user/userStore';
import { type ChatFacts, type ChatPartner, getChatFacts } from '@/queries/chat/chatFacts';
import type { ConversationUpdate } from '@/queries/chat/pins';
import { dispatchDueScheduled } from '@/queries/interactive/scheduled';
import { liveStatusLine, liveStatusOf } from '@/queries/people/presence';
import { writeChatCache } from '@/services/chat/cache';
import { noteChatLocked } from '@/services/chat/chatExtras';
import { loadChatLook, rememberChatLook } from '@/services/chat/chatLook';
import { type ChatState, kindOf, namesTitle } from './chatStore';
import { factsOfRow, onlyChanged } from './factsOfRow';
import type { Visit } from './visit';

const RETRY_MS = 5000;
const NAMES: Record<string, string> = { saved: 'Saved Messages', channel: 'Channel', group: 'Group' };

/** Ticks are a trade: who sends no receipts sees none. */
export const showsPartnerReads = () =>
  getPrefs().show_read_receipts !== false && getPrefs().show_others_read_receipts !== false;

function stateOfPartner(chat: ChatState, partner: ChatPartner): Partial<ChatState> {
  const { id, username, display_name, avatar_url, last_read_at: read } = partner;
  const held = chat.partnerLastRead;
  return {
    otherUserId: id,
    partner: { id, username, display_name, avatar_url },
    partnerAvatar: avatar_url,
    partnerLastSeen: partner.last_seen,
    partnerStatus: liveStatusLine(liveStatusOf(partner), formatInboxTime),
    partnerActivity: partner.activity,
    partnerRefuses: partner.refuses,
    partnerAllows: partner.allows,
    // A live mark may be newer than this answer.
    partnerLastRead: !showsPartnerReads() ? null : held && read && held > read ? held : read,
  };
}

/** The address and this phone's memory may still name the person. */
const PARTNER_GONE: Partial<ChatState> = {
  partnerIsGone: true,
  title: 'Deleted account',
  otherUserId: null,
  partner: null,
  partnerAvatar: null,
  partnerActivity: null,
};

/** The address only claims what kind of chat it is: from here on the backend's word holds. */
function stateOf(chat: ChatState, facts: ChatFacts): Partial<ChatState> {
  const { row, partner, isAdmin, memberCount, members, memberTags, myself } = facts;
  const isChannel = row.type === 'channel';
  return {
    ...(!namesTitle(chat.title) && { title: NAMES[row.type ?? ''] ?? personName(partner, 'Chat') }),
    ...(row.type !== 'dm' && { otherUserId: null }),
    ...(partner && stateOfPartner(chat, partner)),
    ...(row.type === 'dm' && memberCount < 2 && PARTNER_GONE),
    convType: row.type,
    isOutsider: false,
    isChannel,
    isAdmin,
    canPostInChannel: isChannel && isAdmin,
    composerKnown: true,
    memberCount,
    subscriberCount: memberCount,
    members,
    memberTags,
    myself,
    scheduledCount: facts.scheduled.count,
  };
}

/** What the person may change or close on this screen is taken once, lest a later answer undo that. */
async function takeOnce(visit: Visit, { row, partner, wallpaperId, starredIds, scheduled }: ChatFacts) {
  visit.set({
    wallpaperId,
    starredIds: new Set([...visit.get().starredIds, ...starredIds]),
    partnerAway: partner?.away ?? null,
  });
  if (scheduled.due) dispatchDueScheduled(visit.get().me);
  const isNew = async (key: 'welcome' | 'rules') => !(await userKv.getItem(`tolvek:${key}-seen:${visit.id}`));
  if (row.welcome_message && (await isNew('welcome'))) visit.set({ welcomeMessage: row.welcome_message });
  if (row.rules && (await isNew('rules'))) visit.set({ showsRules: true });
}

/** What the next visit paints before any answer is there. */
function rememberLook(chat: ChatState) {
  const {
    title,
    visuals,
    wallpaperId,
    description,
    partnerLastRead,
    canPostInChannel,
    adminsOnlyPost,
    isAdmin,
  } = chat;
  rememberChatLook(chat.conversationId, {
    kind: { convType: kindOf(chat), otherUserId: chat.otherUserId ?? undefined },
    visuals,
    wallpaperId,
    restrictSaving: chat.policy.restrict_saving !== false,
    ...(namesTitle(title) && { title }),
    ...(chat.otherUserId
      ? { avatarUrl: chat.partnerAvatar, lastSeen: chat.partnerLastSeen, partnerLastRead }
      : { avatarUrl: chat.chatAvatar, description, composer: { canPostInChannel, adminsOnlyPost, isAdmin } }),
  });
}

/** What this phone has kept about the chat, until the backend says more. */
async function takeKept(visit: Visit) {
  const [look, mutedSenders] = await Promise.all([loadChatLook(visit.id), listMutedUsers()]);
  if (mutedSenders.size) visit.set({ mutedSenders });
  const { title, policy, myself } = visit.get();
  if (!look || myself) return;
  visit.set({
    wallpaperId: look.wallpaperId,
    visuals: look.visuals,
    policy: { ...policy, restrict_saving: look.restrictSaving ?? null },
    ...(!namesTitle(title) && look.title && { title: look.title }),
    ...(look.composer && { ...look.composer, composerKnown: true }),
  });
}

/**
 * All that a chat shows beside its messages and pins, in one request. A read that fails leaves everything as it is,
 * and is tried again.
 */
export function chatFacts(visit: Visit, onFirst: (facts: ChatFacts) => void) {
  let isFirst = true;
  let retry: ReturnType<typeof setTimeout> | undefined;
  /** The chat's row as it came live since the last read began. */
  let liveRow: ConversationUpdate | null = null;
  visit.atEnd(() => clearTimeout(retry));
  takeKept(visit);

  function take(facts: ChatFacts) {
    if (facts.isLocked) noteChatLocked(visit.id);
    const chat = visit.get();
    visit.set({
      ...onlyChanged(chat, stateOf(chat, facts)),
      ...factsOfRow(chat, { ...facts.row, ...liveRow }),
    });
    if (isFirst) {
      isFirst = false;
      // A welcome that can't be looked up stays away.
      takeOnce(visit, facts).catch(() => {});
      onFirst(facts);
    }
    rememberLook(visit.get());
  }

  const read: () => Promise<void> = oneAtATime(async () => {
    clearTimeout(retry);
    liveRow = null;
    const facts = await getChatFacts(visit.id, await readSeenMark(visit.id)).catch(() => undefined);
    if (visit.isOver) return;
    if (facts) return take(facts);
    if (facts === undefined) {
      retry = setTimeout(read, RETRY_MS);
      return;
    }
    visit.set({ isOutsider: true, messages: [], pins: [] });
    rememberChatLook(visit.id, { pinned: null });
    writeChatCache(visit.id, []);
  });

  return {
    read,
    takeRow(row: ConversationUpdate) {
      liveRow = row;
      const changes = factsOfRow(visit.get(), row);
      visit.set(changes);
      if (!isFirst && Object.keys(changes).length) rememberLook(visit.get());
    },
  };
}
