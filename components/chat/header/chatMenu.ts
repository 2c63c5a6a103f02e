/*
 * Builds the action sheet for a whole chat and carries out what its entries do. `chatMenu` takes a
 * snapshot of the chat and the user's extras to decide which entries show and how they read; an
 * entry then runs with the shared `MenuTools`, from which it takes the store, the router or `show`
 * for a further sheet. The actions read the store afresh when tapped. Those that change something
 * save it on the server first and touch local state or report success after that, so a failure
 * ends in an alert with the state as it was.
 */
import { leaveUnread } from '@/components/chat/actions/leaveUnread';
import { isProtected, kindOf } from '@/components/chat/open/chatStore';
import type { ActionSheetAction, ActionSheetSpec } from '@/components/ui/ActionSheet';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { AFTER_READ_OPTIONS, DISAPPEARING_OPTIONS } from '@/lib/chat/disappearing';
import { wordsOf } from '@/lib/chat/messageLine';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { success } from '@/lib/feedback/haptics';
import { appLink } from '@/lib/navigation/links';
import { copyText } from '@/platform/clipboard';
import { shareTextFile } from '@/platform/share';
import { aiEnabled, aiFailure, summarizeThread } from '@/queries/assistant/ai';
import { setMute } from '@/queries/chat/conversations';
import { setDisappearingTimer } from '@/queries/chat/convFeatures';
import { setDmProtect } from '@/queries/chat/protection';
import { snoozeResource } from '@/queries/interactive/reminders';
import { setStatusText } from '@/queries/people/presence';
import { blockUser } from '@/queries/settings/safety';
import { exportChatText } from '@/services/chat/chatExport';
import {
  addPrioritySender,
  type ChatExtras,
  labelsForChat,
  peekChatExtras,
  removePrioritySender,
  setPriorityLocal,
} from '@/services/chat/chatExtras';
import { confirmClear, confirmDelete } from './clearChat';
import type { MenuTools } from './menuTools';

const HOUR = 3_600_000;
/**
 * How many of the latest messages a summary looks at.
 */
const SUMMARIZED = 40;

// ---------------------------------------------------------------------------------------------- quiet

const MUTES = [
  { label: 'For 8 hours', icon: 'volume-mute-outline', time: 8 * HOUR },
  { label: 'For 1 week', icon: 'volume-mute-outline', time: 168 * HOUR },
  // A hundred years.
  { label: 'Forever', icon: 'volume-off-outline', time: 3_153_600_000_000 },
  { label: 'Unmute', icon: 'volume-high-outline', time: 0 },
] as const;

function openMutes({ chat, show }: MenuTools) {
  // Read when the choices open, so the choice applies to this chat whatever the store holds by the
  // time of the tap.
  const { me, conversationId } = chat.getState();
  const mute = async (time: number) => {
    // A time of 0 stands for unmuting and becomes null. The others count from the tap: 8 hours add
    // 28,800,000 ms. "Forever" has no special value and is simply a date far off.
    const until = time ? new Date(Date.now() + time).toISOString() : null;
    const { error } = await setMute(me, conversationId, until);
    if (error) showAlert('Could not change it', friendlyError(error.message));
    else inboxChanged();
  };
  show({
    title: 'Mute notifications',
    actions: MUTES.map(({ label, icon, time }) => ({ label, icon, onPress: () => mute(time) })),
  });
}

/**
 * Hours from the tap, not calendar days: "Tomorrow" chosen at 15:00 ends at 15:00 the next day.
 */
const SNOOZES: [label: string, hours: number][] = [
  ['1 hour', 1],
  ['4 hours', 4],
  ['Tomorrow', 24],
  ['Next week', 168],
];

function openSnoozes({ chat, show }: MenuTools) {
  const { me, conversationId } = chat.getState();
  const snooze = async (hours: number) => {
    // One date serves both the request and the alert, so the user is told the very time that was
    // saved.
    const until = new Date(Date.now() + hours * HOUR);
    const { error } = await snoozeResource(me, 'conversation', conversationId, until);
    if (error) return showAlert('Could not snooze', error.message);
    success();
    showAlert('Snoozed', `This chat is quiet until ${until.toLocaleString()}.`);
  };
  show({
    title: 'Snooze this chat',
    message: 'Hide notifications until…',
    actions: SNOOZES.map(([label, hours]) => ({
      label,
      icon: 'moon-outline',
      onPress: () => snooze(hours),
    })),
  });
}

// ---------------------------------------------------------------------------------------------- what stays, and for whom

function openTimers({ chat, show }: MenuTools) {
  const { conversationId, otherUserId, disappearingSeconds: now } = chat.getState();
  const choose = async (seconds: number | null) => {
    const { error } = await setDisappearingTimer(conversationId, seconds);
    if (error) return showAlert('Error', error.message);
    // The store follows once the server has agreed; the header's timer icon and the tick in this
    // sheet both depend on it.
    chat.setState({ disappearingSeconds: seconds });
  };
  // Times that start with reading are offered in direct chats alone, which is also when the
  // message below explains them. "Off" is null, the same value that `choose` saves.
  const options = [
    { seconds: null, label: 'Off' },
    ...(otherUserId ? AFTER_READ_OPTIONS : []),
    ...DISAPPEARING_OPTIONS,
  ];
  // The tick compares with `now || null`, so a missing timer or one of 0 ticks "Off"; a bare
  // comparison with null would then tick nothing.
  show({
    title: 'Disappearing messages',
    message: `New messages will auto-delete after this time.${
      otherUserId ? ' Seconds and minutes start when the message is read.' : ''
    }`,
    actions: options.map(({ seconds, label }) => ({
      label: `${seconds === (now || null) ? '✓ ' : ''}${label}`,
      icon: seconds ? 'timer-outline' : 'close-circle-outline',
      onPress: () => choose(seconds),
    })),
  });
}

async function toggleProtection({ chat }: MenuTools) {
  const { conversationId, me, title, policy } = chat.getState();
  const change = async (on: boolean) => {
    const { error } = await setDmProtect(conversationId, me, on);
    if (error) return showAlert('Could not change it', friendlyError(error));
    // Works from the policy as it is now, not the one read at the start, so other rules that
    // changed during the request are kept.
    chat.setState((state) => ({ policy: { ...state.policy, restrict_saving: on } }));
    success();
  };
  // Turning it off needs no question. Turning it on does, since it binds both sides.
  if (policy.restrict_saving) return change(false);
  const isSure = await confirmAction({
    title: 'Protect content?',
    message: `Neither of you will be able to forward, save, copy or screenshot the other’s messages here. ${title || 'They'} can turn it off too.`,
    action: 'Turn on',
  });
  if (isSure) change(true);
}

async function togglePriority({ chat, router }: MenuTools) {
  const { me, otherUserId, title } = chat.getState();
  // The menu shows this entry with a partner only; the check also tells the compiler that the id
  // is there.
  if (!otherUserId) return;
  // Looks at the current extras instead of those the menu was built from, so the direction is
  // right even if they changed while it was open.
  const add = !peekChatExtras().priority.includes(otherUserId);
  const { error } = await (add ? addPrioritySender : removePrioritySender)(me, otherUserId);
  if (error) return showAlert('Could not save', friendlyError(error.message));
  // Keeps the local list in step, from which the menu takes its label the next time.
  setPriorityLocal(otherUserId, add);
  success();
  if (!add)
    return showAlert(
      'Removed from priority people',
      'Their messages follow your quiet hours and mutes again.',
    );
  const seeAll = { text: 'See all', onPress: () => router.push('/(app)/priority-senders') };
  showAlert(
    `${title || 'They'} is a priority person`,
    'Their messages will reach you even during quiet hours, a snooze, or if you mute this chat.',
    [{ text: 'OK' }, seeAll],
  );
}

// ---------------------------------------------------------------------------------------------- the rest

async function summarize({ chat }: MenuTools) {
  const { messages, me } = chat.getState();
  // Cut first and filtered second, so messages without words use up places: if 10 of the last 40
  // have none, 30 lines are sent. The user's own messages get the role `user`, and those of
  // everyone else share `assistant`, so a group's members are not told apart.
  const lines = messages
    .slice(-SUMMARIZED)
    .map((message) => ({
      role: message.sender_id === me ? ('user' as const) : ('assistant' as const),
      text: wordsOf(message),
    }))
    .filter(({ text }) => text);
  // With no words at all there is nothing to ask for, and it ends without a message.
  if (!lines.length) return;
  toast('Summarizing…');
  // The toast above covers the wait for the answer. An empty answer counts as a failure and shows
  // the text from `aiFailure` instead.
  showAlert('Thread summary', (await summarizeThread(lines)) || aiFailure('Could not summarize right now.'));
}

/**
 * The label is saved as the status just as it stands, emoji included.
 */
const STATUSES = ['🟢 Available', '💼 In a meeting', '🚗 Driving', '🤫 Do not disturb'];

function openStatuses({ chat, show }: MenuTools) {
  const { me } = chat.getState();
  // Clearing goes through the same call as setting, so both report failure in the same way.
  const set = async (status_text: string) => {
    const { error } = await setStatusText(me, status_text);
    if (error) showAlert('Could not set your status', friendlyError(error.message));
  };
  show({
    title: 'Set status',
    actions: [
      ...STATUSES.map(
        (label): ActionSheetAction => ({
          label,
          icon: 'chatbubble-ellipses-outline',
          onPress: () => set(label),
        }),
      ),
      { label: 'Clear status', icon: 'close-circle-outline', onPress: () => set('') },
    ],
  });
}

async function copyLink({ chat }: MenuTools) {
  const link = appLink(`/chat/${chat.getState().conversationId}`);
  // The alert shows the link itself and appears just when `copyText` reports success.
  if (await copyText(link)) showAlert('Copied', link);
}

async function exportChat({ chat }: MenuTools) {
  const { conversationId, title, me } = chat.getState();
  const { text, error } = await exportChatText(conversationId, title, me);
  // Compared with undefined rather than tested for truth, so an error with an empty text also
  // stops the export. Here the error is already the text to show, unlike the error objects in the
  // other actions.
  if (error !== undefined) return showAlert('Can’t export', error);
  const name = `${title} — chat export`;
  // As a file: a long chat is more than the system passes on as a message.
  await shareTextFile(text, { name: `${name}.txt`, mimeType: 'text/plain', title: name });
}

async function confirmBlock({ chat, router }: MenuTools) {
  const { me, otherUserId } = chat.getState();
  const block = async () => {
    // The `!` relies on `chatMenu`, which offers blocking just when there is a partner. Another
    // caller would have to check that first.
    const { error } = await blockUser(me, otherUserId!);
    // The chat is left once the block has gone through; on failure the user stays where they were.
    if (error) showAlert('Error', error.message);
    else router.dismissTo('/');
  };
  const isSure = await confirmDestructive('Block user', 'They can no longer message you.', 'Block');
  if (isSure) block();
}

// ---------------------------------------------------------------------------------------------- the menu

/** Everything that can be done with the open chat as a whole. */
export function chatMenu(tools: MenuTools, extras: ChatExtras): ActionSheetSpec {
  const { chat, router } = tools;
  // A snapshot: labels and entries don't follow the store while the sheet is open. The menu has to
  // be built again to show a change.
  const state = chat.getState();
  const { conversationId: id, title, otherUserId: partner, isAdmin, policy, rules } = state;
  const alias = extras.aliases[id];
  const isLocked = extras.locked.includes(id);
  const labels = labelsForChat(extras, id);
  const info = state.isChannel ? 'Channel info' : 'Group info';
  // Returns a function instead of navigating, because `entry` wants something to run at the tap.
  // `sheet` below works the same way, and neither needs the tools it is handed.
  const openScreen = (pathname: string) => () =>
    router.push({ pathname: `/(app)/${pathname}`, params: { id, title } });
  const sheet = (next: NonNullable<typeof state.sheet>) => () => chat.setState({ sheet: next });
  // Gives a list of one entry or none, so that spreading it below leaves no gap for what is not
  // shown. The `run` functions get the tools at the tap.
  const entry = (
    shown: boolean,
    icon: ActionSheetAction['icon'],
    label: string,
    run: (tools: MenuTools) => unknown,
    destructive = false,
  ): ActionSheetAction[] => (shown ? [{ icon, label, destructive, onPress: () => run(tools) }] : []);

  // The order here is the order on screen. A locked chat offers changing and removing the PIN, an
  // unlocked one offers setting it, so the two groups don't meet. The timer is open to both sides
  // of a direct chat but elsewhere to admins. The `?? ''` in the priority entry is there for the
  // types: without a partner that entry is hidden anyway. Export goes when the chat is protected,
  // and the saved chat can be cleared but not deleted.
  return {
    title: alias || title,
    actions: [
      ...entry(aiEnabled(), 'reader-outline', '✨ Summarize thread', summarize),
      ...entry(true, 'notifications-off-outline', 'Mute notifications', openMutes),
      ...entry(true, 'moon-outline', 'Snooze this chat', openSnoozes),
      ...entry(!!partner || isAdmin, 'timer-outline', 'Disappearing messages', openTimers),
      ...entry(
        !!partner,
        policy.restrict_saving ? 'shield-outline' : 'shield-checkmark-outline',
        policy.restrict_saving ? 'Turn off content protection' : 'Protect content',
        toggleProtection,
      ),
      ...entry(true, 'color-palette-outline', 'Wallpaper', sheet({ kind: 'wallpaper' })),
      ...entry(true, 'mail-unread-outline', 'Mark as unread', () => leaveUnread(chat)),
      ...entry(
        true,
        'pencil-outline',
        alias ? `Nickname: ${alias}` : 'Give this chat a nickname',
        sheet({ kind: 'nickname' }),
      ),
      ...entry(
        true,
        'pricetag-outline',
        labels.length ? `Labels: ${labels.map(({ name }) => name).join(', ')}` : 'Add labels',
        sheet({ kind: 'labels' }),
      ),
      ...entry(isLocked, 'keypad-outline', 'Change chat PIN', sheet({ kind: 'pin', mode: 'change' })),
      ...entry(isLocked, 'lock-open-outline', 'Remove chat lock', sheet({ kind: 'pin', mode: 'remove' })),
      ...entry(
        !isLocked,
        'lock-closed-outline',
        'Lock this chat with a PIN',
        sheet({ kind: 'pin', mode: 'set' }),
      ),
      ...entry(
        !!partner,
        'star-half-outline',
        extras.priority.includes(partner ?? '') ? 'Remove from priority people' : 'Make a priority person',
        togglePriority,
      ),

      ...entry(!!rules, 'document-text-outline', 'View group rules', sheet({ kind: 'rules' })),
      ...entry(true, 'link-outline', 'Copy chat link', copyLink),
      ...entry(true, 'chatbubble-ellipses-outline', 'Set my status', openStatuses),
      ...entry(!isProtected(state), 'share-outline', 'Export this chat', exportChat),
      ...entry(true, 'images-outline', 'Shared media', openScreen('shared-media/[id]')),
      ...entry(true, 'trash-bin-outline', 'Clear history', confirmClear, true),
      ...entry(kindOf(state) !== 'saved', 'trash-outline', 'Delete chat', confirmDelete, true),
      ...entry(!!partner, 'ban-outline', 'Block user', confirmBlock, true),
      ...entry(!partner, 'information-circle-outline', info, openScreen('group-info/[id]')),
      ...entry(
        !partner && isAdmin && kindOf(state) !== 'saved',
        'calendar-outline',
        'Schedule live chat',
        sheet({ kind: 'liveChat' }),
      ),
    ],
  };
}
