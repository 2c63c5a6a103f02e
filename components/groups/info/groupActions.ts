/*
 * Carries out what can be done to a group from its information screens: settings, mute, picture,
 * name, description, invite link and leaving. The functions take the group store, read its state
 * when called, and put results back into it, so the screens update without return values. Edits to
 * the chat's own fields go through change, which shows them first and undoes them on an error.
 * Prompts and the QR view are opened by setting a field of the store, while menus go through the
 * `show` of GroupTools. After changes to mute, name, photo or membership, inboxChanged is called
 * once the backend has accepted.
 */
import { router } from 'expo-router';
import type { ActionSheetSpec } from '@/components/ui/ActionSheet';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { copyText } from '@/platform/clipboard';
import { pickMedia } from '@/platform/mediaPicker';
import { setMute } from '@/queries/chat/conversations';
import {
  type ConvFeatures,
  setGroupDescription,
  updateConversationAvatar,
  updateConvFeatures,
} from '@/queries/chat/convFeatures';
import type { GroupChat } from '@/queries/groups/groupInfo';
import {
  generateInviteToken,
  inviteText,
  inviteUrlForToken,
  revokeInviteToken,
} from '@/queries/groups/invites';
import { leaveConversation, updateGroupName } from '@/queries/groups/members';
import { uploadChatMedia } from '@/queries/upload';
import { leaveQuestion } from './groupRights';
import { type GroupStore, isMuted, nameOfGroup } from './groupStore';

/**
 * In milliseconds, to be added to Date.now().
 */
const HOUR = 3_600_000;
const YEAR = 365 * 24 * HOUR;

/** What the actions of a group's information need around them. */
export interface GroupTools {
  group: GroupStore;
  show: (spec: ActionSheetSpec) => void;
}

/**
 * The least that a write must give back: something to await that resolves with an error or null. A
 * refusal has to arrive as `error`, since that is what change looks at to undo the patch.
 */
type Written = PromiseLike<{ error: { message: string } | null }>;

/** Perhaps only the answer was lost, and the group is public or has another link by now: the backend knows. */
function tellFailure(group: GroupStore, title: string, message: string) {
  showAlert(title, message);
  group.getState().reload();
}

/** Shows a change at once, and takes it back when the backend refuses it. */
export async function change(
  group: GroupStore,
  patch: Partial<GroupChat>,
  write: (id: string) => Written,
  failure = 'Error',
): Promise<boolean> {
  // Read before the patch is applied; afterwards the store would hold the new values and there
  // would be nothing to go back to.
  const { chat, id } = group.getState();
  // Only the patched keys are remembered: changing bubble_radius from 8 to 12 keeps {
  // bubble_radius: 8 }. The undo therefore leaves alone other fields that changed during the
  // write.
  const before = Object.fromEntries(Object.keys(patch).map((key) => [key, chat[key as keyof GroupChat]]));
  // Merges into the chat as it is at that moment, not into the one read above, because other
  // changes may have landed while the write was under way.
  const set = (values: Partial<GroupChat>) =>
    group.setState((state) => ({ chat: { ...state.chat, ...values } }));
  set(patch);
  const { error } = await write(id);
  if (error) {
    // The old values go back before the alert and the reload, so the screen is right even while
    // the fresh state is still on its way.
    set(before);
    tellFailure(group, failure, error.message);
  }
  return !error;
}

/**
 * For the fields that updateConvFeatures accepts. The same patch is shown locally and sent, so the
 * two can't differ; a field with its own backend call needs change directly.
 */
export const patchFeature = (group: GroupStore, patch: Partial<ConvFeatures>) =>
  change(group, patch, (id) => updateConvFeatures(id, patch));

export type GroupPage =
  | 'add-members'
  | 'audit-log'
  | 'group-stats'
  | 'invite-links'
  | 'join-requests'
  | 'pinned-messages'
  | 'shared-media'
  | 'wiki/group';

/** Opens another screen about the same group. */
export function openPage(group: GroupStore, page: GroupPage) {
  const state = group.getState();
  router.push({
    pathname: `/${page}/[id]`,
    params: { id: state.id, title: nameOfGroup(state), type: state.chat.type ?? undefined },
  });
}

export const closePrompt = (group: GroupStore) => group.setState({ prompt: null });

// ---------------------------------------------------------------------------------------------- quiet

export async function applyMute(group: GroupStore, until: string | null) {
  // The old value is kept for the undo. change can't do this one, as mutedUntil lies beside chat
  // in the store, not inside it.
  const { me, id, mutedUntil } = group.getState();
  group.setState({ mutedUntil: until });
  const { error } = await setMute(me, id, until);
  if (!error) return inboxChanged();
  group.setState({ mutedUntil });
  showAlert('Error', error.message);
}

/**
 * Lengths counted from now; 168 hours are seven days. "Forever" is a date 100 years ahead, as a
 * mute is always stored as a point in time.
 */
const MUTES: [label: string, time: number][] = [
  ['For 8 hours', 8 * HOUR],
  ['For 1 week', 168 * HOUR],
  ['Forever', 100 * YEAR],
];

function mutedUntilText(until: Date): string {
  // Tells "Forever" from a real end date: 100 years ahead is far beyond the 50, one week far
  // below. Keep this limit between the longest real choice and "Forever".
  if (until.getTime() - Date.now() > 50 * YEAR) return 'Muted until you unmute.';
  return `Muted until ${formatCalendarDate(until, false)}, ${formatClock(until)}.`;
}

export function openMuteMenu({ group, show }: GroupTools) {
  const state = group.getState();
  // Decides on both the message and the "Unmute" entry. The non-null assertion on mutedUntil below
  // relies on a muted state having a date.
  const muted = isMuted(state);
  const actions = MUTES.map(([label, time]) => ({
    label,
    icon: 'notifications-off-outline' as const,
    // The end is worked out on the press, so time spent with the menu open doesn't shorten the
    // mute.
    onPress: () => applyMute(group, new Date(Date.now() + time).toISOString()),
  }));
  const unmute = { label: 'Unmute', icon: 'notifications-outline' as const };
  show({
    title: 'Mute notifications',
    message: muted ? mutedUntilText(new Date(state.mutedUntil!)) : undefined,
    actions: muted ? [...actions, { ...unmute, onPress: () => applyMute(group, null) }] : actions,
  });
}

// ---------------------------------------------------------------------------------------------- name, picture, description

/** Picks a picture and stores it; `null` when nobody chose one or it could not be sent. */
export async function uploadPicture(group: GroupStore, isPhoto = false): Promise<string | null> {
  // A group photo is cropped to a square; a background keeps its own shape.
  const [picked] = await pickMedia({ quality: 0.8, aspect: isPhoto ? [1, 1] : undefined });
  if (!picked) return null;
  // The uploading flag belongs to the group photo alone. It is set after the pick, so cancelling
  // never touches it, and cleared before the result is examined, so a reported failure clears it
  // too.
  if (isPhoto) group.setState({ uploading: true });
  const { url } = await uploadChatMedia(group.getState().me, picked.uri, picked.mimeType);
  if (isPhoto) group.setState({ uploading: false });
  if (!url) showAlert('Upload failed', 'Could not upload the photo.');
  return url;
}

export async function changePhoto(group: GroupStore) {
  // Two steps can fail: the upload, which gives null after its own alert, and saving the address,
  // which change undoes under the title "Save failed". The inbox is told only when both went well.
  const url = await uploadPicture(group, true);
  if (
    url &&
    (await change(group, { avatar_url: url }, (id) => updateConversationAvatar(id, url), 'Save failed'))
  )
    inboxChanged();
}

export function rename(group: GroupStore) {
  const { chat, me } = group.getState();
  group.setState({
    prompt: {
      title: chat.type === 'channel' ? 'Rename channel' : 'Rename group',
      initialValue: chat.name ?? '',
      maxLength: 60,
      onSubmit: async (name) => {
        // An unchanged name closes the prompt without a write. It is compared with the name from
        // when the prompt was opened.
        if (name === chat.name) return closePrompt(group);
        // On a refusal the prompt stays open with what was typed, and the inbox isn't told.
        if (!(await change(group, { name }, (id) => updateGroupName(id, name, me)))) return;
        closePrompt(group);
        inboxChanged();
      },
    },
  });
}

export function editDescription(group: GroupStore) {
  const { chat } = group.getState();
  group.setState({
    prompt: {
      title: `About this ${chat.type === 'channel' ? 'channel' : 'group'}`,
      initialValue: chat.description ?? '',
      placeholder: 'Add a description members will see…',
      maxLength: 500,
      multiline: true,
      optional: true,
      onSubmit: async (text) => {
        // An emptied description is stored as null, not as an empty string.
        const description = text || null;
        if (await change(group, { description }, (id) => setGroupDescription(id, description)))
          closePrompt(group);
      },
    },
  });
}

// ---------------------------------------------------------------------------------------------- the main invite link

async function makeLink(group: GroupStore) {
  // Serves both the first link and a replacement. Nothing is shown ahead of the answer, because
  // the token is made by the call; on an error the store keeps the token it had.
  const { token, error } = await generateInviteToken(group.getState().id);
  if (error) tellFailure(group, 'Error', error.message);
  else group.setState({ inviteToken: token });
}

const askRevoke = async (group: GroupStore) => {
  const isSure = await confirmDestructive(
    'Revoke invite link?',
    'The old link will stop working. You can generate a new one later.',
    'Revoke',
  );
  // Until the backend confirms, the token stays in the store. Once it is null, openInviteLink
  // offers to generate a link again.
  if (!isSure) return;
  const { error } = await revokeInviteToken(group.getState().id);
  if (error) showAlert('Error', error.message);
  else group.setState({ inviteToken: null });
};

export function openInviteLink({ group, show }: GroupTools) {
  const state = group.getState();
  // The copy and share entries keep this token for as long as the menu is open. With no token the
  // menu has a single entry, to generate one.
  const token = state.inviteToken;
  if (!token) {
    return show({
      title: 'Invite link',
      message: 'No invite link yet.',
      actions: [{ label: 'Generate invite link', icon: 'link', onPress: () => makeLink(group) }],
    });
  }
  const copy = async () => {
    // The confirmation appears only if copyText reports success.
    if (await copyText(inviteUrlForToken(token))) showAlert('Copied', 'Invite link copied to clipboard.');
  };
  show({
    title: 'Invite link',
    message: inviteUrlForToken(token),
    actions: [
      { label: 'Show QR code', icon: 'qr-code-outline', onPress: () => group.setState({ showsQr: true }) },
      { label: 'Copy link', icon: 'copy-outline', onPress: copy },
      {
        label: 'Share',
        icon: 'share-social-outline',
        onPress: () => shareOrCopy(inviteText(nameOfGroup(state), token)),
      },
      { label: 'Generate new link', icon: 'refresh', onPress: () => makeLink(group) },
      { label: 'Revoke link', icon: 'close-circle', destructive: true, onPress: () => askRevoke(group) },
    ],
  });
}

// ---------------------------------------------------------------------------------------------- leaving

export async function askLeave(group: GroupStore) {
  const state = group.getState();
  // The wording depends on the state of the group, so it is worked out before anything is asked.
  const { title, message, confirm } = leaveQuestion(state);
  const leave = async () => {
    const { error } = await leaveConversation(state.me, state.id);
    // On an error the member stays on this screen; the inbox is told and the screen left only
    // after the backend has accepted.
    if (error) return showAlert('Error', error.message);
    inboxChanged();
    // The chat below is no longer mine to see.
    router.dismissTo('/');
  };
  if (await confirmDestructive(title, message, confirm)) leave();
}
