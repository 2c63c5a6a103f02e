/*
 * Shows the bar for a message being edited and lets its attachment be exchanged, retouched,
 * removed or restored. Nothing is uploaded or saved here: a choice is written to the chat store as
 * `mediaChange`, where null leaves the attachment as it is, `new` carries a picked or edited file
 * and `remove` drops the stored one. The summary, the thumbnail and the buttons are derived from
 * the message and that change on each render, so they cannot disagree. Local state holds just the
 * address that is open in the photo editor.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { IconButton } from '@/components/ui/IconButton';
import { afterBake } from '@/components/ui/photoEditor/bake';
import { PhotoEditorModal } from '@/components/ui/photoEditor/PhotoEditorModal';
import { Picture } from '@/components/ui/pictures/Picture';
import { useEscape } from '@/components/ui/useEscape';
import { theme as palette } from '@/lib/look/theme';
import { ownMedia } from '@/lib/media/ownMedia';
import { pickDocuments } from '@/platform/documentPicker';
import { pickMedia } from '@/platform/mediaPicker';
import type { MessageRow } from '@/queries/chat/messages';
import { type EditMediaChange, editWillHaveMedia, hasAttachment } from './editMedia';
import { ComposerBar } from './ReplyBar';

const LONGEST_VIDEO_SECONDS = 60;

/**
 * A missing or empty file name falls back to a plain word: a new file without one reads "📎 New
 * file", a stored one "📎 File". Every type other than file and video, null included, reads as a
 * photo, so the callers first make sure that there is an attachment.
 */
const describe = (type: string | null, name: string | null, isNew: boolean): string => {
  if (type === 'file') return `📎 ${name || (isNew ? 'New file' : 'File')}`;
  if (type === 'video') return isNew ? '📹 New video' : '📹 Video';
  return isNew ? '📷 New photo' : '📷 Photo';
};

/** What the edited message will carry, in one line. */
function editSummary(message: MessageRow, change: EditMediaChange | null): string {
  // A pending change wins over the stored message and its text. Once `new` is ruled out, a change
  // that is not null is taken as a removal.
  if (change?.kind === 'new') return describe(change.mediaType, change.name, true);
  if (change) return 'Attachment will be removed';
  const text = (message.content ?? '').trim();
  if (!hasAttachment(message)) return text;
  const media = describe(message.media_type, message.media_name, false);
  return text ? `${media} · ${text}` : media;
}

/** Above the field while a message is edited: its attachment, which can be exchanged, removed or kept. */
export function EditMediaBar() {
  const chat = useChatStore();
  const sheet = useActionSheet();
  const message = useChat((state) => state.editing);
  const change = useChat((state) => state.mediaChange);
  /** The address of the photo that is in the editor. */
  const [inEditor, setInEditor] = useState<string | null>(null);
  const cancel = () => chat.setState({ editing: null });
  // This stands before the early return because hooks must run in the same order on every render.
  useEscape(cancel, !!message);
  if (!message) return null;

  const setChange = (mediaChange: EditMediaChange | null) => chat.setState({ mediaChange });
  const willHave = editWillHaveMedia(message, change);
  // The address of the photo to show, or a falsy value. With `remove` pending, `!change` is false,
  // so the stored photo loses both its thumbnail and its edit button.
  const picture =
    change?.kind === 'new'
      ? change.mediaType === 'image' && change.uri
      : !change && message.media_type === 'image' && ownMedia(message.media_url);

  const pickPhoto = async () => {
    const [asset] = await pickMedia({ kind: 'any', longestVideoSeconds: LONGEST_VIDEO_SECONDS });
    // A pick that yields nothing ends here and leaves an earlier change in place.
    if (!asset) return;
    const { uri, mimeType, isVideo, fileName } = asset;
    setChange({ kind: 'new', uri, mimeType, mediaType: isVideo ? 'video' : 'image', name: fileName });
  };
  const pickFile = async () => {
    const [file] = await pickDocuments();
    if (!file) return;
    setChange({
      kind: 'new',
      uri: file.uri,
      mimeType: file.mimeType,
      mediaType: 'file',
      name: file.name || null,
    });
  };
  // Records the editor's result as a `new` change even if the photo was the message's own, since
  // the edited copy has another address. If the same address comes back, nothing was altered and
  // no change is recorded.
  const takeEdited = (uri: string) => {
    setInEditor(null);
    if (!picture || uri === picture) return;
    const name = change?.kind === 'new' ? change.name : message.media_name;
    setChange({ kind: 'new', mediaType: 'image', ...afterBake({ uri: picture, mimeType: '', name }, uri) });
  };
  const pick = () =>
    sheet.show({
      title: willHave ? 'Replace with' : 'Add to this message',
      actions: [
        { label: 'Photo or video', icon: 'image-outline', onPress: pickPhoto },
        { label: 'File', icon: 'document-outline', onPress: pickFile },
      ],
    });

  // The editor is mounted only while its address equals the current picture, so a picture that
  // changes underneath closes it. What removal writes depends on the stored message: one with an
  // attachment gets `remove`, one without goes back to null, which merely drops the new pick.
  return (
    <ComposerBar
      icon="pencil"
      picture={picture ? <Picture url={picture} alt="" style={styles.picture} /> : undefined}
      title="Editing message"
      text={editSummary(message, change)}
    >
      {!!picture && (
        <IconButton icon="color-wand-outline" label="Edit photo" onPress={() => setInEditor(picture)} />
      )}
      {!!picture && picture === inEditor && (
        <PhotoEditorModal uri={picture} onDone={takeEdited} onClose={() => setInEditor(null)} />
      )}
      <IconButton
        icon={willHave ? 'swap-horizontal' : 'attach'}
        label={willHave ? 'Replace photo or file' : 'Add a photo or file'}
        onPress={pick}
      />
      {willHave && (
        <IconButton
          icon="trash-outline"
          label="Remove the photo or file"
          color={palette.danger}
          onPress={() => setChange(hasAttachment(message) ? { kind: 'remove' } : null)}
        />
      )}
      {change?.kind === 'remove' && (
        <IconButton icon="arrow-undo" label="Keep the photo or file" onPress={() => setChange(null)} />
      )}
      <IconButton icon="close" label="Cancel editing" onPress={cancel} />
    </ComposerBar>
  );
}

const styles = StyleSheet.create({ picture: { width: 34, height: 34, borderRadius: 6 } });
