/*
 * Runs what the attach button of a chat can start: pickers, camera, location and the forms for
 * polls, checklists and paid posts. The parent opens it through the ref; the chosen tile then
 * opens a picker or switches `form`. A single photo or video goes through a preview before
 * sendMedia, several are sent straight away. Polls and checklists share sendCard, which closes the
 * form only after success. The text in the chat's field may go along as a caption, so the order of
 * reading and emptying it matters.
 */
import { type Ref, useImperativeHandle, useState } from 'react';
import { type ChatState, type ChatStore, useChat, useChatStore } from '@/components/chat/open/chatStore';
import { CreateChecklistModal } from '@/components/interactive/checklists/CreateChecklistModal';
import { PaidPostComposer } from '@/components/interactive/paidPosts/PaidPostComposer';
import { CreatePollModal } from '@/components/interactive/polls/CreatePollModal';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { afterBake } from '@/components/ui/photoEditor/bake';
import { showAlert } from '@/lib/feedback/alerts';
import { showError } from '@/lib/feedback/dialogs';
import { tap } from '@/lib/feedback/haptics';
import { getPrefs } from '@/lib/settings/prefs';
import { pickDocuments } from '@/platform/documentPicker';
import { captureMedia, type PickedMedia, pickMedia } from '@/platform/mediaPicker';
import { type ChecklistSettings, sendChecklist } from '@/queries/interactive/checklists';
import { LIVE_DURATIONS, useMyLiveShare } from '@/queries/interactive/liveLocation';
import { type PollSettings, sendPoll } from '@/queries/interactive/polls';
import { AttachSheet } from './AttachSheet';
import { attachOptions } from './attachOptions';
import { ImagePreviewModal } from './ImagePreviewModal';
import { sendFile } from './sendFile';
import { pickAndShareContact, shareLiveLocation, shareMyLocation } from './sharePlaceOrContact';
import { type MediaAsset, sendMedia } from './uploads';

/**
 * The most that can be picked from the library in one go.
 */
const MOST_ITEMS = 10;
const LONGEST_VIDEO_SECONDS = 60;

export interface AttachmentsHandle {
  open(): void;
  openCamera(): void;
}

/**
 * View-once is off unless asked for; the file name carries over as `name`.
 */
const toAsset = ({ uri, mimeType, isVideo, fileName }: PickedMedia, viewOnce = false): MediaAsset => ({
  uri,
  mimeType,
  isVideo,
  viewOnce,
  name: fileName,
});

/** What was written so far goes along with a photo; the text of an edit doesn't. */
const captionOf = ({ editing, text }: ChatState) => (editing ? '' : text.trim());

/** Empties the field once its text has gone along. */
function takeCaption(chat: ChatStore): string {
  // A field with only blanks gives an empty caption and is left alone, as is the text of an edit
  // in progress.
  const caption = captionOf(chat.getState());
  if (caption) chat.setState({ text: '' });
  return caption;
}

/**
 * All that can be sent besides a text, with the forms for it. `onSent` is told of what the backend itself writes into
 * the chat: its author sees it at once, whether or not the live connection is up.
 */
export function Attachments({ ref, onSent }: { ref: Ref<AttachmentsHandle>; onSent: () => void }) {
  const chat = useChatStore();
  const sheet = useActionSheet();
  // One value for all forms, so at most one of them is open and choosing the next replaces the
  // last.
  const [form, setForm] = useState<'sheet' | 'poll' | 'checklist' | 'paid' | null>(null);
  // The caption is a copy from the moment the preview opened.
  const [preview, setPreview] = useState<{ asset: MediaAsset; caption: string } | null>(null);
  const conversationId = useChat((state) => state.conversationId);
  const me = useChat((state) => state.me);
  const isChannel = useChat((state) => state.isChannel);
  const mayPost = useChat((state) => state.canPostInChannel);
  // Only a direct chat has a partner who can refuse polls; elsewhere they are allowed.
  const partnerAllowsPolls = useChat((state) => !state.otherUserId || state.partnerAllows.polls);
  const share = useMyLiveShare(conversationId);
  const withId = useNewId();
  const close = () => setForm(null);

  // Reads the caption without emptying the field, so closing the preview loses nothing that was
  // written.
  const showPreview = (asset: MediaAsset) => setPreview({ asset, caption: captionOf(chat.getState()) });

  const pickFromLibrary = async (viewOnce: boolean) => {
    // View-once is limited to one item, so it always passes through the preview, where that choice
    // is handed on.
    const limit = viewOnce ? 1 : MOST_ITEMS;
    const picked = await pickMedia({ kind: 'any', limit, longestVideoSeconds: LONGEST_VIDEO_SECONDS });
    // Nothing picked ends here quietly, and a single item goes to the preview. Only two or more go
    // on to be sent directly.
    if (picked.length < 2) return picked[0] && showPreview(toAsset(picked[0], viewOnce));
    tap();
    const caption = takeCaption(chat);
    // The caption goes with the first item only: three photos with 'Hi' are sent with 'Hi', '' and
    // ''.
    sendMedia(
      chat,
      picked.map((item, index) => ({ asset: toAsset(item), caption: index ? '' : caption })),
    );
  };

  const openCamera = async () => {
    const taken = await captureMedia({ kind: 'any', longestVideoSeconds: LONGEST_VIDEO_SECONDS });
    // A refused permission is told apart from closing the camera without a picture, which needs no
    // alert.
    if (taken === 'denied')
      return showAlert('Camera permission required', 'Enable camera access in Settings to take photos.');
    if (taken) showPreview(toAsset(taken));
  };

  const pickFile = async (isAudio: boolean) => {
    // Only the first document is used, and an empty choice ends the matter.
    const [file] = await pickDocuments({ types: [isAudio ? 'audio/*' : '*/*'] });
    if (!file) return;
    const attachment = { media_type: isAudio ? 'audio' : 'file', media_name: file.name };
    sendFile(chat, file, attachment, isAudio ? 'Could not upload.' : 'Could not upload the file.');
  };

  // While a live share is running, the durations are left out, so a second one can't be started
  // from here; the current location can still be sent.
  const showLocationSheet = () =>
    sheet.show({
      title: 'Location',
      message: share
        ? 'You are already sharing your live location here.'
        : 'Live location updates while Vantiro is open on this phone. You can stop at any time.',
      actions: [
        {
          label: 'Send current location',
          icon: 'location-outline',
          onPress: () => shareMyLocation(chat, withId),
        },
        ...(share ? [] : LIVE_DURATIONS).map(({ label, minutes }) => ({
          label: `Share live for ${label}`,
          icon: 'navigate-outline' as const,
          // onSent follows once the sharing call has resolved, not when the button is pressed.
          onPress: () => shareLiveLocation(chat, minutes).then(onSent),
        })),
      ],
    });

  const closeAsSent = () => {
    close();
    onSent();
  };
  /** Answers whether it went out. */
  const sendCard = async (
    failure: string,
    typed: unknown,
    send: (id: string) => Promise<{ error: unknown }>,
  ) => {
    // `typed` is what was filled in, and `send` receives the id to use for it.
    const { error } = await withId(typed, send);
    if (error) showError(failure, error);
    else closeAsSent();
    // On failure the form is still open with what was typed, and false tells it so.
    return !error;
  };
  // A poll tried at 10:00 and again at 10:01 gives the same typed list, as its closing time is
  // reduced to true there; sendPoll still gets the real settings.
  const createPoll = (question: string, options: string[], settings: PollSettings) =>
    // Its closing time is counted from each try.
    sendCard(
      "Couldn't send the poll",
      [question, options, { ...settings, closesAt: !!settings.closesAt }],
      (id) => sendPoll(conversationId, question, options, settings, id),
    );
  const createChecklist = (title: string, items: string[], settings: ChecklistSettings) =>
    sendCard("Couldn't send the checklist", [title, items, settings], (id) =>
      sendChecklist(conversationId, title, items, settings, id),
    );

  // There is no dependency list, so the handle is renewed with each render and keeps up with the
  // current openCamera.
  useImperativeHandle(ref, () => ({ open: () => setForm('sheet'), openCamera }));

  const { composer_show_location, composer_show_polls, location_share_default, delete_after_view_default } =
    getPrefs();
  // Settings are compared with false, so one that was never set leaves its tile on. Location also
  // goes when the sharing default is 'nobody'.
  const options = attachOptions(
    {
      isChannel,
      mayPost,
      polls: composer_show_polls !== false && partnerAllowsPolls,
      location: composer_show_location !== false && location_share_default !== 'nobody',
    },
    {
      // The setting decides whether a plain gallery pick starts as view-once; the `viewonce` tile
      // below always does.
      gallery: () => pickFromLibrary(!!delete_after_view_default),
      camera: openCamera,
      file: () => pickFile(false),
      audio: () => pickFile(true),
      viewonce: () => pickFromLibrary(true),
      contact: () => pickAndShareContact(chat, withId),
      location: showLocationSheet,
      poll: () => setForm('poll'),
      checklist: () => setForm('checklist'),
      paid: () => setForm('paid'),
    },
  );

  // The forms stay mounted and are shown by `visible`, except the paid composer, which exists in
  // channels only.
  return (
    <>
      <AttachSheet visible={form === 'sheet'} onClose={close} options={options} />
      <CreatePollModal visible={form === 'poll'} onClose={close} onCreate={createPoll} />
      <CreateChecklistModal visible={form === 'checklist'} onClose={close} onCreate={createChecklist} />
      {isChannel && (
        <PaidPostComposer
          visible={form === 'paid'}
          conversationId={conversationId}
          userId={me}
          onClose={(posted) => (posted ? closeAsSent() : close())}
        />
      )}
      <ImagePreviewModal
        visible={!!preview}
        uri={preview?.asset.uri ?? null}
        isVideo={!!preview?.asset.isVideo}
        viewOnce={!!preview?.asset.viewOnce}
        initialCaption={preview?.caption}
        onClose={() => setPreview(null)}
        onSend={(caption, altText, uri, { quality, silent, viewOnce }) => {
          if (!preview) return;
          // This closes the preview at once. `preview` keeps its value for the rest of this call,
          // so the lines below can still read it.
          setPreview(null);
          // The field is emptied only if its text went into the preview. What is sent is the
          // caption as it stands in the preview, perhaps changed there.
          if (preview.caption) takeCaption(chat);
          // The view-once choice made in the preview comes last and so wins over the one the asset
          // started with.
          const asset = { ...afterBake(preview.asset, uri), viewOnce };
          sendMedia(chat, [{ asset, caption, altText, quality, silent }]);
        }}
      />
    </>
  );
}
