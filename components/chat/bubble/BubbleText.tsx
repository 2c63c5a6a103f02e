/*
 * Renders the words of a message in one of three ways, tried in order: a styled look, large emoji,
 * then ordinary text. They share the message's content, and the first and last also a base style
 * that depends on text size, owner and what stands above. Only ordinary text gets the trailing
 * spacer, and the links into the chat's navigation.
 */
import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { useChatNav } from '@/components/chat/chatNav';
import { TEXT_SIZES } from '@/components/message/bubbles/bubbleLayout';
import { JumboEmoji } from '@/components/message/emoji/JumboEmoji';
import { StyledText } from '@/components/message/styledText/StyledText';
import { MessageText } from '@/components/message/text/MessageText';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { readTextLook, readTextStyle } from '@/lib/text/textStyles';
import { type BubblePartProps, isPhotoOrVideo, type MessageBubbleProps } from './bubbleProps';

/**
 * A missing size and one that the table doesn't know both end up as medium.
 */
export const textSizeOf = ({ textSize }: MessageBubbleProps) =>
  TEXT_SIZES[textSize ?? ''] ?? TEXT_SIZES.medium!;

/** The words of a message: in their style, as large emoji, or plain. `trailing` keeps room for the time. */
export function BubbleText(props: BubblePartProps & { isUnderName: boolean; trailing?: ReactElement }) {
  const { message, isMine, parts, isUnderName, trailing } = props;
  const theme = useTheme();
  const nav = useChatNav();
  const content = message.content ?? '';
  // A time in the text seeks the video that is talked about.
  const video =
    message.reply_to?.media_type === 'video' ? message.reply_to : parts.media === 'video' && message;

  // Order matters, as later entries win: the top padding is 7 by itself, 6 below a photo or video,
  // and 2 under the sender's name.
  const baseStyle = [
    styles.text,
    textSizeOf(props),
    { color: isMine ? palette.white : theme.text },
    isPhotoOrVideo(parts.media) && { paddingTop: 6 },
    isUnderName && { paddingTop: 2 },
  ];

  // The look is spread last, so a value it carries replaces a prop of the same name above.
  if (parts.look) {
    return (
      <StyledText
        text={content}
        styleId={readTextStyle(message.client_metadata) ?? ''}
        messageId={message.id}
        isMine={isMine}
        baseStyle={baseStyle}
        {...readTextLook(message.client_metadata)}
      />
    );
  }
  // Bare emoji have no coloured bubble around them, so the text padding is left out.
  if (parts.jumbo) {
    return (
      <View style={parts.meta !== 'bare' && styles.text}>
        <JumboEmoji text={content} count={parts.jumbo} messageId={message.id} />
      </View>
    );
  }
  // Outside a chat's navigation, nav is empty and hashtags, times and dates get no handlers. Times
  // also need a video, either the one answered or the message's own.
  return (
    <MessageText
      content={content}
      isMine={isMine}
      formatMarkdown={props.formatMarkdown}
      onHashtag={nav?.searchHashtag}
      onTimestamp={nav && video ? (seconds) => nav.openVideoAt(video, seconds) : undefined}
      dates={
        nav ? { base: message.created_at, messageId: message.id, noExport: props.protectedMedia } : undefined
      }
      baseStyle={baseStyle}
      trailing={trailing}
    />
  );
}

const styles = StyleSheet.create({
  text: { paddingHorizontal: 12, paddingTop: 7, paddingBottom: 8 },
});
