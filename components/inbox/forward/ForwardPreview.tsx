/*
 * Shows a card with the comment, the first few messages and notes about the rest, following the
 * same choices that the forward is sent with. It keeps no state: items, switches and comment come
 * in as props, so each change in the parent shows at once. Each message is built from up to four
 * parts: its origin, a picture, a line for the attachment and its words.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { type ForwardItem, hasCaption } from '@/components/inbox/forward/forward';
import { Picture } from '@/components/ui/pictures/Picture';
import { holdsWords, messageLine } from '@/lib/chat/messageLine';
import { theme as palette, radius, space, useTheme } from '@/lib/look/theme';

/**
 * Limits the bubbles, not the forward: with 5 items, 3 are drawn and the last line says "and 2
 * more".
 */
const MOST = 3;

/** Stands for what is attached. A photo shows itself, and a caption has a line of its own. */
const mediaLine = ({ mediaType, mediaName }: ForwardItem) =>
  messageLine(
    { content: null, media_url: null, media_type: mediaType, media_name: mediaName },
    { detail: true },
  );

/** What is going to be sent, as it will look. */
export function ForwardPreview(props: {
  items: ForwardItem[];
  /**
   * How many of the requested messages are not in items; at 0 the note about them is left out.
   */
  refused: number;
  /**
   * Comes in as typed. It is trimmed here, as it is before sending, so spaces alone give no
   * bubble.
   */
  comment: string;
  hideSender: boolean;
  hideCaptions: boolean;
}) {
  const { items, refused, comment, hideSender, hideCaptions } = props;
  const theme = useTheme();
  const muted = { color: theme.textMuted };
  return (
    <View style={[styles.card, { backgroundColor: theme.surfaceMuted }]}>
      <Text style={[styles.title, { color: theme.text }]}>
        Forwarding {items.length === 1 ? '1 message' : `${items.length} messages`}
      </Text>
      {!!comment.trim() && (
        <View style={[styles.bubble, styles.mine, { backgroundColor: theme.purple }]}>
          <Text style={[styles.text, { color: palette.white }]} numberOfLines={3}>
            {comment.trim()}
          </Text>
        </View>
      )}
      {items.slice(0, MOST).map((item, position) => {
        // Hiding captions empties only the words of an image, video or file. A plain text message
        // keeps its content, because there the words are the message itself.
        const text = hideCaptions && hasCaption(item) ? '' : item.content;
        // Content is printed only if its media type passes this check; otherwise the picture or
        // the attachment line has to stand for the item.
        const isText = holdsWords(item.mediaType);
        const line = mediaLine(item);
        // An item handed over by its fields may have no sourceId, so its place in the list serves
        // as the key.
        return (
          <View
            key={item.sourceId ?? position}
            style={[styles.bubble, { backgroundColor: theme.surfaceElevated }]}
          >
            {!hideSender && (
              <View style={styles.origin}>
                <Ionicons name="arrow-redo-outline" size={12} color={theme.textMuted} />
                <Text style={[styles.small, muted]} numberOfLines={1}>
                  {item.originalSender ? `Forwarded from ${item.originalSender}` : 'Forwarded'}
                </Text>
              </View>
            )}
            {item.mediaType === 'image' && item.mediaUrl && (
              <Picture url={item.mediaUrl} alt="" style={styles.picture} />
            )}
            {!!line && <Text style={[styles.text, { color: theme.text }]}>{line}</Text>}
            {isText && !!text.trim() && (
              <Text style={[styles.text, { color: theme.text }]} numberOfLines={3}>
                {text}
              </Text>
            )}
          </View>
        );
      })}
      {items.length > MOST && <Text style={[styles.small, muted]}>and {items.length - MOST} more</Text>}
      {refused > 0 && (
        <Text style={[styles.small, muted]}>
          {refused === 1 ? '1 message' : `${refused} messages`} can’t be forwarded (polls, view-once,
          protected or system messages).
        </Text>
      )}
    </View>
  );
}

/**
 * The style mine must come after bubble in the style array, because its alignSelf overrides the
 * one that puts bubbles on the left.
 */
const styles = StyleSheet.create({
  card: { borderRadius: radius.m, padding: space.m, gap: space.s },
  title: { fontSize: 14, fontWeight: '700' },
  bubble: { alignSelf: 'flex-start', maxWidth: '90%', borderRadius: radius.m, padding: 10, gap: 4 },
  mine: { alignSelf: 'flex-end' },
  origin: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  small: { fontSize: 12.5, flexShrink: 1 },
  picture: { width: 180, height: 120, borderRadius: radius.s },
  text: { fontSize: 15, lineHeight: 20 },
});
