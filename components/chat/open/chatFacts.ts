import { listMutedUsers } from '@/lib/chat/mutedMembers';
import { formatInboxTime } from '@/lib/time/time';
import { userKv } from '@/lib/user/userStore';
import { getChatPolicy, getChatRole, getChatTitle, getPartnerPermissions } from '@/queries/chat/chatFacts';
import { getSubscriberCount, getWallpaperFor } from '@/queries/chat/conversations';
import { getDisappearingTimer } from '@/queries/chat/convFeatures';
import { getMyStarredIds } from '@/queries/chat/stars';
import { getGroupMembers, getMemberCount } from '@/queries/groups/members';
import { listMemberTags } from '@/queries/groups/memberTags';
import { countScheduledForConversation, dispatchDueScheduled } from '@/queries/interactive/scheduled';
import { getProfileDetails, getUserById } from '@/queries/people/people';
import { getActiveOoo, getBeacons, liveStatusLine, liveStatusOf } from '@/queries/people/presence';
import { rememberChatLook } from '@/services/chat/chatLook';
import type { ChatState } from './chatStore';

type SetChat = (patch: Partial<ChatState>) => unknown;
type Load = (id: string, me: string, set: SetChat) => Promise<unknown>;

/** Who may write here, what the chat is, and how many are in it. */
const loadRole: Load = async (id, me, set) => {
  const role = await getChatRole(id, me).catch(() => null);
  if (role) {
    const { isAdmin, adminsOnlyPost, avatarUrl, description } = role;
    set({ isAdmin, ...(avatarUrl && { chatAvatar: avatarUrl }) });
    if (role.type === 'channel') {
      set({ isChannel: true, canPostInChannel: isAdmin });
      const composer = { canPostInChannel: isAdmin, adminsOnlyPost: false, isAdmin };
      rememberChatLook(id, { avatarUrl, composer });
      getSubscriberCount(id).then((subscriberCount) => set({ subscriberCount }));
    } else if (role.type === 'group') {
      set({ adminsOnlyPost, description });
      const composer = { canPostInChannel: false, adminsOnlyPost, isAdmin };
      rememberChatLook(id, { avatarUrl, description, composer });
      getMemberCount(id).then((memberCount) => set({ memberCount }));
    }
  }
  set({ composerKnown: true });
};

/** Who is in a group, and what I am in it. */
export const loadPeople: Load = (id, me, set) =>
  Promise.all([loadRole(id, me, set), loadMembers(id, me, set)]);

/** Colours, rules and rights; a welcome and rules that were closed once stay away. */
const loadPolicy: Load = async (id, _me, set) => {
  const row = await getChatPolicy(id);
  if (!row) return;
  const { theme_color, background_image_url, bubble_radius, welcome_message: welcome, rules } = row;
  const visuals = { theme_color, background_image_url, bubble_radius };
  rememberChatLook(id, { visuals });
  set({
    visuals,
    rules,
    slowModeSeconds: row.slow_mode_seconds ?? 0,
    policy: {
      allow_member_to_pin: !!row.allow_member_to_pin || row.can_pin_messages === 'all',
      subscribers_visible: row.subscribers_visible ?? true,
      mod_required_for_first_post: !!row.mod_required_for_first_post,
      restrict_saving: !!row.restrict_saving,
      created_by: row.created_by,
    },
  });
  const isNew = async (key: 'welcome' | 'rules') => !(await userKv.getItem(`tolvek:${key}-seen:${id}`));
  if (welcome && (await isNew('welcome'))) set({ welcomeMessage: welcome });
  if (rules && (await isNew('rules'))) set({ showsRules: true });
};

const loadTitle: Load = async (id, me, set) => {
  const title = await getChatTitle(id, me);
  set({ title: title ?? 'Chat' });
  if (title) rememberChatLook(id, { title });
};

const loadWallpaper: Load = async (id, me, set) => {
  const wallpaperId = await getWallpaperFor(me, id);
  set({ wallpaperId });
  rememberChatLook(id, { wallpaperId });
};

const loadScheduled: Load = async (id, me, set) => {
  await dispatchDueScheduled(me);
  set({ scheduledCount: await countScheduledForConversation(me, id) });
};

const loadMembers: Load = async (id, _me, set) => {
  const [{ data }, memberTags] = await Promise.all([getGroupMembers(id), listMemberTags(id)]);
  set({
    memberTags,
    members: (data ?? []).flatMap(({ role, users }) =>
      users?.username ? [{ ...users, username: users.username, role }] : [],
    ),
  });
};

/** What my partner lets others do. */
async function loadPermissions(partner: string, set: SetChat) {
  const row = await getPartnerPermissions(partner);
  if (!row) return;
  set({
    partnerRefuses: row.who_can_message === 'nobody',
    partnerAllows: {
      polls: row.allow_polls_in_dms !== false,
      tips: row.allow_tips !== false,
      gifts: row.allow_gift_messages !== false,
    },
  });
}

async function loadPartner(id: string, partner: string, set: SetChat) {
  const [{ data: row }, details] = await Promise.all([
    getUserById(partner),
    getProfileDetails(partner).catch(() => null),
  ]);
  if (!row) return;
  const partnerLastSeen = details ? details.last_seen : row.show_last_seen ? row.last_seen : null;
  const partnerAvatar = details?.avatar_url ?? row.avatar_url;
  const partnerStatus = liveStatusLine(liveStatusOf(row), formatInboxTime);
  set({ partnerLastSeen, partnerAvatar, partnerStatus });
  rememberChatLook(id, { lastSeen: partnerLastSeen, avatarUrl: partnerAvatar });
}

async function loadAbsence(partner: string, set: SetChat) {
  const away = await getActiveOoo(partner);
  if (away) set({ partnerAway: { until: away.ends_at, reply: away.auto_reply } });
}

async function loadActivity(partner: string, set: SetChat) {
  const [beacon] = await getBeacons([partner]);
  if (beacon?.kind) set({ partnerActivity: { kind: beacon.kind, detail: beacon.detail } });
}

/** All that the first screenful of messages doesn't need. Each part fails alone and then keeps its first value. */
export function chatFactLoads(chat: ChatState, set: SetChat): (() => Promise<unknown>)[] {
  const { conversationId: id, me, otherUserId: partner, title } = chat;
  const load = (run: Load) => () => run(id, me, set);
  return [
    load(loadRole),
    load(loadPolicy),
    ...(!title || title === 'Chat' ? [load(loadTitle)] : []),
    async () => set({ starredIds: await getMyStarredIds(me) }),
    async () => set({ disappearingSeconds: await getDisappearingTimer(id) }),
    load(loadWallpaper),
    load(loadScheduled),
    ...(partner
      ? [
          () => loadPermissions(partner, set),
          () => loadPartner(id, partner, set),
          () => loadAbsence(partner, set),
          () => loadActivity(partner, set),
        ]
      : [load(loadMembers), async () => set({ mutedSenders: await listMutedUsers() })]),
  ];
}
