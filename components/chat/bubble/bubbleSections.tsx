/*
 * Draws two sections of a message bubble from the same part props: where the message came from,
 * and what it contains. The `parts` record, worked out beforehand by `bubbleParts`, decides
 * between the paid, checklist and plain forms, while the message itself decides on the poll, the
 * quote and the forward notes. Text and time arrive as finished nodes, so the body merely places
 * them. The hold handlers go to the quote as props and to everything in the body through
 * `HoldContext`.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useChatNav } from '@/components/chat/chatNav';
import { ChecklistBubble } from '@/components/interactive/checklists/ChecklistBubble';
import { PaidPostBubble } from '@/components/interactive/paidPosts/PaidPostBubble';
import { PollBubble } from '@/components/interactive/polls/PollBubble';
import { HoldContext } from '@/components/message/bubbles/CardRow';
import { LinkPreview } from '@/components/message/bubbles/LinkPreview';
import { IncomingTranslation } from '@/components/message/text/IncomingTranslation';
import { BubbleCard } from './BubbleCard';
import { textSizeOf } from './BubbleText';
import { type BubblePartProps, isPhotoOrVideo, pollOf, showsForwardCount } from './bubbleProps';
import { ForwardNote } from './ForwardNote';
import { Quote } from './Quote';

/** Where a message comes from: that it was forwarded, and what it answers. */
export function BubbleOrigin(props: BubblePartProps) {
  const { message, isMine, hold } = props;
  // Outside a chat this is null, and the quote then gets no `onPress` but can still be held.
  const nav = useChatNav();
  // The two forward notes exclude each other, because `showsForwardCount` is false for a message
  // that was itself forwarded.
  return (
    <>
      {message.is_forwarded && (
        <ForwardNote
          text={message.forwarded_from ? 'Forwarded from ' : 'Forwarded'}
          name={message.forwarded_from}
          isMine={isMine}
        />
      )}
      {showsForwardCount(props) && (
        <ForwardNote text={`Forwarded ${message.forward_count}×`} isMine={isMine} />
      )}
      {message.reply_to && (
        <Quote
          target={message.reply_to}
          isMine={isMine}
          onPress={nav ? () => nav.jumpTo(message.reply_to!.id) : undefined}
          {...hold}
        />
      )}
    </>
  );
}

/** The card, poll or list of a message and its text, with what follows from that. `time` ends the text's last line. */
export function BubbleBody(props: BubblePartProps & { text: ReactNode; time: ReactNode }) {
  const { message, isMine, me, parts, hold, text, time } = props;
  const { media } = parts;
  // Content can be null, for instance beside a photo; the children below are given an empty string
  // instead.
  const content = message.content ?? '';
  const poll = pollOf(message);
  // A paid post takes over the text, which goes in just as its fallback, and it gets neither link
  // preview nor translation. For other text, photos and videos skip the preview, and translation
  // is offered for incoming messages alone.
  return (
    <HoldContext value={hold}>
      <BubbleCard message={message} kind={media} isMine={isMine} isProtected={props.protectedMedia} />
      {poll && <PollBubble poll={poll} currentUserId={me} isMine={isMine} />}
      {media === 'checklist' && (
        <ChecklistBubble messageId={message.id} content={content} isMine={isMine} currentUserId={me} />
      )}
      {parts.paid ? (
        <PaidPostBubble
          conversationId={message.conversation_id}
          isProtected={props.protectedMedia}
          messageId={message.id}
          content={content}
          isMine={isMine}
          fallback={text}
        />
      ) : time ? (
        // The time belongs to the last line of the text, whatever follows below.
        <View>
          {text}
          {time}
        </View>
      ) : (
        text
      )}
      {parts.text && !parts.paid && (
        <View style={styles.extras}>
          {!isPhotoOrVideo(media) && <LinkPreview text={content} isMine={isMine} />}
          {!isMine && (
            <IncomingTranslation
              messageId={message.id}
              text={content}
              fontSize={textSizeOf(props).fontSize}
            />
          )}
        </View>
      )}
    </HoldContext>
  );
}

const styles = StyleSheet.create({
  extras: { paddingHorizontal: 6 },
});
