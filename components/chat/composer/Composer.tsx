/*
 * Assembles the bottom area of a chat and decides which of its forms is shown: an empty strip
 * while the rights are unknown, a notice when writing is refused, the recorder, or the input row.
 * Drafts, edits and rights live in the chat store; the recording and held flags are local, since
 * they concern this area alone. An effect opens a composer session for the store, which the input
 * row uses to type, send and schedule. Attachments are opened through a ref from the row's
 * buttons.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Attachments, type AttachmentsHandle } from '@/components/chat/attachments/Attachments';
import { sendFile } from '@/components/chat/attachments/sendFile';
import {
  type ChatState,
  isGroupLike,
  mayWrite,
  useChat,
  useChatStore,
} from '@/components/chat/open/chatStore';
import type { ChatSession } from '@/components/chat/open/openChat';
import { ComposerStylePreview } from '@/components/message/styledText/ComposerStylePreview';
import type { IconName } from '@/lib/look/icons';
import { type, useTheme } from '@/lib/look/theme';
import { ComposerBanners } from './ComposerBanners';
import { ComposerRow } from './ComposerRow';
import { EditMediaBar } from './EditMediaBar';
import { MentionPopover } from './MentionPopover';
import { type ComposerSession, openComposer } from './openComposer';
import { ReplyBar } from './ReplyBar';
import { SavedReplyPopover } from './SavedReplyPopover';
import { VoiceRecorder } from './VoiceRecorder';

/** Why there is nothing to write in; `null` while there is. */
function refusalOf(chat: ChatState): string | null {
  // Null also covers the time before the rights are known, so null alone does not mean that
  // writing is allowed; `canType` checks `composerKnown` as well.
  if (!chat.composerKnown || mayWrite(chat)) return null;
  // The order matters: a deleted partner is named before the general reason, and the last line,
  // with the chat's title, is left for direct chats.
  if (chat.partnerIsGone) return 'This account no longer exists';
  if (chat.isChannel) return 'Only admins can post in this channel';
  if (isGroupLike(chat)) return 'Only admins can post in this group';
  return `${chat.title} isn’t accepting messages`;
}

/** The bottom of a chat: where messages are written, with all that stands above the field. */
export function Composer({ session }: { session: ChatSession | null }) {
  const chat = useChatStore();
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const attachments = useRef<AttachmentsHandle>(null);
  // Null until the effect below has run, so the row has to cope with a missing session.
  const [composer, setComposer] = useState<ComposerSession | null>(null);
  const [recording, setRecording] = useState(false);
  const [held, setHeld] = useState(false);
  const refusal = useChat(refusalOf);
  const known = useChat((state) => state.composerKnown);
  const isEditing = useChat((state) => !!state.editing);

  // The session may arrive or change after the composer is opened. Through this ref, the typing
  // callback reaches the newest one without the effect closing and reopening the composer.
  const live = useRef(session);
  live.current = session;
  useEffect(() => {
    const opened = openComposer(chat, (text) => live.current?.noteTyping(text));
    setComposer(opened);
    return () => opened.close();
  }, [chat]);

  // An edit needs the field.
  useEffect(() => {
    if (isEditing) setRecording(false);
  }, [isEditing]);

  // Guards everything that writes. While the rights are unknown, a blank strip with the notice's
  // minimum height stands in, which limits the jump when the field appears.
  const canType = known && !refusal;
  return (
    <View
      style={[
        styles.area,
        { backgroundColor: theme.surface, borderTopColor: theme.divider, paddingBottom: insets.bottom },
      ]}
    >
      {canType && (isEditing ? <EditMediaBar /> : <ReplyBar />)}
      {canType && !recording && (
        <>
          <MentionPopover />
          <SavedReplyPopover />
        </>
      )}
      <ComposerBanners />
      {!known && <View style={styles.notice} />}
      {refusal && <Notice icon={refusalIcon(chat.getState())} text={refusal} />}
      {canType && recording && (
        <VoiceRecorder
          held={held}
          onCancel={() => setRecording(false)}
          onSend={(note) => {
            // The recorder closes at once and does not wait for the file to be sent.
            setRecording(false);
            // A voice message carries its length as its content: a note of 12 seconds is sent with
            // "12".
            const content = String(note.seconds);
            sendFile(chat, note, { content, media_type: 'audio' }, 'Could not send your voice message.');
          }}
        />
      )}
      {canType && (!recording || held) && (
        // A button that is held has to stay, unseen, to notice being let go.
        <View style={recording && styles.unseen}>
          {!isEditing && <Preview />}
          <ComposerRow
            composer={composer}
            onAttach={() => attachments.current?.open()}
            onCamera={() => attachments.current?.openCamera()}
            onRecord={() => setRecording(true)}
            onHold={(isHeld) => {
              // Holding sets both flags, so the recorder opens while the row stays mounted but
              // invisible. Letting go clears `held` alone: the recorder learns of it through its
              // prop, and the row is then removed. A tap on the microphone starts recording with
              // `held` false, so the row goes at once.
              setHeld(isHeld);
              if (isHeld) setRecording(true);
            }}
          />
        </View>
      )}
      {canType && <Attachments ref={attachments} onSent={() => session?.refetchLatest()} />}
    </View>
  );
}

/** By itself, so that typing draws nothing else again. */
function Preview() {
  // Subscribes to the text here and not in `Composer`, which would otherwise render on every
  // keystroke.
  const chat = useChatStore();
  const text = useChat((state) => state.text);
  const styleId = useChat((state) => state.textStyle);
  const clear = () => chat.setState({ textStyle: null });
  return <ComposerStylePreview text={text} styleId={styleId} onClear={clear} />;
}

const refusalIcon = (chat: ChatState): IconName =>
  chat.isChannel ? 'megaphone-outline' : 'lock-closed-outline';

function Notice({ icon, text }: { icon: IconName; text: string }) {
  const { textMuted } = useTheme();
  return (
    <View style={styles.notice}>
      <Ionicons name={icon} size={17} color={textMuted} />
      <Text style={[styles.noticeText, { color: textMuted }]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { borderTopWidth: StyleSheet.hairlineWidth },
  unseen: { position: 'absolute', left: 0, right: 0, opacity: 0 },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 56,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  noticeText: { ...type.body, flexShrink: 1, textAlign: 'center' },
});
