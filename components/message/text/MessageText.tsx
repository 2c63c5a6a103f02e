/*
 * Turns the content of one message into a single paragraph in which links, mentions, hashtags,
 * video times and dates can be tapped. A long text is first folded to its beginning, then parsed
 * into tokens, and `draw` makes an element or emoji nodes of each token. Taps lead to the router,
 * to a jump within the open chat, to a menu or to the caller's handlers. Parsing is memoised on
 * plain values, so a redraw with the same text doesn't repeat it.
 */
import { useRouter } from 'expo-router';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { LONGEST_SHOWN } from '@/components/message/bubbles/bubbleLayout';
import { affordableStyle, emojiNodes } from '@/components/message/emoji/emojiNodes';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { getOpenChat } from '@/lib/chat/chatEvents';
import { jumpInOpenChat } from '@/lib/chat/chatJump';
import { lineStart } from '@/lib/chat/messageLine';
import { showAlert } from '@/lib/feedback/alerts';
import { a11yHint } from '@/lib/look/a11y';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { inAppPath, openLink, openOutside, parseMessageLink } from '@/lib/navigation/links';
import { useEmojiStyle } from '@/lib/settings/emojiStyle';
import { parseRichText, type RichTextToken } from '@/lib/text/richText';
import { copyText } from '@/platform/clipboard';
import { findUserIdByUsername } from '@/queries/people/people';
import { offerDateActions } from './dateActions';
import { LinkText } from './LinkText';

type MessageTextProps = {
  content: string;
  isMine: boolean;
  baseStyle?: StyleProp<TextStyle>;
  /** Off: marks stay hidden and their inside shows without styling. */
  formatMarkdown?: boolean;
  /**
   * Without this handler the parser is told not to look for hashtags, and the same goes for
   * `onTimestamp` and video times.
   */
  onHashtag?: (tag: string) => void;
  onTimestamp?: (seconds: number) => void;
  /** `base` is the time of sending; `noExport` in chats that protect their content. */
  dates?: { base: string; messageId?: string; noExport?: boolean };
  /** Drawn at the very end of the paragraph. */
  trailing?: ReactNode;
};

/** Each is an element of its own, and thousands freeze the chat: such a text shows as it was typed. */
const MOST_TOKENS = 1000;

/**
 * Leads from a token type to the name of its style; `as const` lets TypeScript check that `styles`
 * has each of them.
 */
const MARKS = { bold: 'bold', italic: 'italic', underline: 'underline', strike: 'strike' } as const;

/** The text of one message, its links, names and dates working. */
export const MessageText = memo(function MessageText(props: MessageTextProps) {
  const {
    content,
    isMine,
    baseStyle,
    formatMarkdown = true,
    onHashtag,
    onTimestamp,
    dates,
    trailing,
  } = props;
  const router = useRouter();
  const theme = useTheme();
  const dark = theme.scheme === 'dark';
  // The parser only needs to know whether there is a handler. As a boolean it keeps the tokens
  // when the caller passes a new function on each render.
  const hashtags = !!onHashtag;
  const timestamps = !!onTimestamp;
  // The text itself and no flag: a list hands this row on to other messages.
  const [unfolded, unfold] = useState<string>();
  // When the row gets another message, or the text is edited, `unfolded` no longer equals
  // `content` and the long text is folded again without any reset.
  const isFolded = content.length > LONGEST_SHOWN && unfolded !== content;
  const shown = isFolded ? `${lineStart(content, LONGEST_SHOWN)} … ` : content;
  // Depends on `dates?.base` and not on `dates`, which may be a new object each time. Only the
  // shown part is parsed, so a folded text costs no more than its beginning.
  const tokens = useMemo((): RichTextToken[] => {
    const parsed = parseRichText(shown, { hashtags, timestamps, dateBase: dates?.base });
    // Exactly 1000 tokens are still drawn one by one. Above that a single text token holds
    // everything, and links and marks don't work in it.
    return parsed.length > MOST_TOKENS ? [{ type: 'text', value: shown }] : parsed;
  }, [shown, hashtags, timestamps, dates?.base]);
  const chosenEmoji = useEmojiStyle();
  // Judged by the shown part, so unfolding a text can change the emoji style.
  const emojiStyle = useMemo(() => affordableStyle(shown, chosenEmoji), [shown, chosenEmoji]);
  const fontSize = StyleSheet.flatten(baseStyle)?.fontSize ?? 15;
  const linkColor = isMine ? palette.white : dark ? theme.purpleLight : theme.purple;

  // A link to a message of the open chat jumps there without navigation. If the jump returns
  // false, or the link leads elsewhere, openLink takes over.
  const openAddress = (url: string) => {
    const message = parseMessageLink(url);
    const isHere = message && message.conversationId === getOpenChat();
    if (isHere && jumpInOpenChat(message.conversationId, message.messageId)) return;
    openLink(url, router);
  };

  // The long press menu names the address in its title. The first entry depends on whether the app
  // has a path for it; the others are the same for all links.
  const showLinkMenu = (url: string) =>
    showAlert(url, undefined, [
      inAppPath(url)
        ? { text: 'Open', onPress: () => openAddress(url) }
        : { text: 'Open in browser', onPress: () => openOutside(url) },
      { text: 'Copy', onPress: () => copyText(url) },
      { text: 'Share', onPress: () => shareOrCopy(url) },
      { text: 'Cancel', style: 'cancel' },
    ]);

  const openPerson = async (mention: string) => {
    const name = mention.replace(/^@/, '').toLowerCase();
    const id = name === 'all' ? null : await findUserIdByUsername(name);
    if (id) router.push({ pathname: '/(app)/user/[id]', params: { id } });
  };

  // The place in the list serves as key, since tokens have no id and the same word may occur
  // twice. It also starts the keys of the emoji nodes.
  const draw = (token: RichTextToken, key: number) => {
    // A function, so that the emoji nodes are built only in the branches that use them.
    const words = () => emojiNodes(token.value, { style: emojiStyle, fontSize, keyPrefix: `${key}-` });
    switch (token.type) {
      case 'text':
        return words();
      case 'bold':
      case 'italic':
      case 'underline':
      case 'strike':
        return formatMarkdown ? (
          <Text key={key} style={styles[MARKS[token.type]]}>
            {words()}
          </Text>
        ) : (
          words()
        );
      // Formatted code shows its characters as they are, without emoji nodes. With formatting off
      // it is drawn like any other text.
      case 'code':
        return formatMarkdown ? (
          <Text key={key} style={[styles.code, codeColors(isMine, dark, theme.text)]}>
            {token.value}
          </Text>
        ) : (
          words()
        );
      case 'mention':
        return (
          <Text
            key={key}
            accessibilityRole="link"
            style={[
              styles.bold,
              { color: linkColor },
              isMine && styles.underline,
              token.value.toLowerCase() === '@all' && styles.everyone,
            ]}
            onPress={() => openPerson(token.value)}
          >
            {token.value}
          </Text>
        );
      // The text on show is `value`, while tap and menu work with `url`, which may differ from it.
      case 'link':
        return (
          <LinkText
            key={key}
            style={[styles.underline, { color: linkColor }]}
            onPress={() => openAddress(token.url)}
            onLongPress={() => showLinkMenu(token.url)}
          >
            {token.value}
          </LinkText>
        );
      case 'hashtag':
        return (
          <Text
            key={key}
            accessibilityRole="button"
            accessibilityHint={a11yHint('Search this chat for the tag')}
            style={[styles.hashtag, { color: linkColor }]}
            onPress={() => onHashtag?.(token.value)}
          >
            {token.value}
          </Text>
        );
      case 'timestamp':
        return (
          <Text
            key={key}
            accessibilityRole="button"
            accessibilityHint={a11yHint('Play the video from here')}
            style={[styles.underline, { color: linkColor }]}
            onPress={() => onTimestamp?.(token.seconds)}
          >
            {token.value}
          </Text>
        );
      // Hands over the whole content and not just the date or the folded part, so a reminder can
      // tell what it is about.
      case 'date':
        return (
          <Text
            key={key}
            accessibilityRole="button"
            accessibilityHint={a11yHint('Set a reminder or add it to your calendar')}
            style={[styles.date, { textDecorationColor: linkColor }]}
            onPress={() =>
              offerDateActions({
                at: token.at,
                allDay: token.allDay,
                text: content,
                messageId: dates?.messageId,
                noExport: dates?.noExport,
              })
            }
          >
            {token.value}
          </Text>
        );
    }
  };

  // Everything sits inside one Text, so links and the trailing node wrap with the words like parts
  // of one paragraph.
  return (
    <Text style={baseStyle}>
      {tokens.map(draw)}
      {isFolded && (
        <Text
          accessibilityRole="button"
          style={[styles.bold, { color: linkColor }]}
          onPress={() => unfold(content)}
        >
          Show all
        </Text>
      )}
      {trailing}
    </Text>
  );
});

/**
 * My own bubble comes first because its colours don't depend on the scheme. In the light scheme
 * the text colour passed in is not used.
 */
function codeColors(isMine: boolean, dark: boolean, text: string) {
  if (isMine) return { color: palette.white, backgroundColor: 'rgba(255,255,255,0.2)' };
  return dark
    ? { color: text, backgroundColor: 'rgba(255,255,255,0.12)' }
    : { color: '#1F2937', backgroundColor: '#E5E7EB' };
}

/**
 * `bold`, `italic`, `underline` and `strike` are reached through MARKS and must keep the names it
 * gives.
 */
const styles = StyleSheet.create({
  bold: { fontWeight: '700' },
  italic: { fontStyle: 'italic' },
  underline: { textDecorationLine: 'underline' },
  strike: { textDecorationLine: 'line-through' },
  code: { fontFamily: 'monospace', fontSize: 13, borderRadius: 4 },
  everyone: { backgroundColor: 'rgba(20,184,166,0.2)' },
  hashtag: { fontWeight: '600' },
  date: { textDecorationLine: 'underline', textDecorationStyle: 'dotted' },
});
