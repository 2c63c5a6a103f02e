/*
 * Draws the answered message as a small block inside a bubble: a coloured edge, a thumbnail where
 * permitted, the author and a one-line summary. Colours depend on whose bubble it sits in, not on
 * who wrote the quoted message.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { senderColor } from '@/components/chat/bubble/senderColor';
import { Picture } from '@/components/ui/pictures/Picture';
import { messageLine } from '@/lib/chat/messageLine';
import { a11yHint } from '@/lib/look/a11y';
import { theme as palette, type, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { ReplyTarget } from '@/queries/chat/messages';

/** The message that a bubble answers. */
export function Quote(props: {
  target: ReplyTarget;
  isMine: boolean;
  /**
   * Without it the quote still shows but leads nowhere, and the accessibility hint is left out.
   */
  onPress?: () => void;
  /**
   * The quote catches touches before the bubble does, so it needs the hold handler itself.
   */
  onLongPress: () => void;
  delayLongPress: number;
}) {
  const { target, isMine, ...presses } = props;
  const theme = useTheme();
  const { media_type: kind, media_url: url, users } = target;
  // The background below appends 1F to this colour as its alpha, 31 of 255 or about 12%. That
  // works for six-digit hex, so senderColor has to return that form.
  const accent = isMine ? palette.white : senderColor(target.sender_id, theme.scheme === 'dark');
  // While it isn't known whether a picture is to be seen once, none shows.
  const picture = target.view_once === false && (kind ?? 'image') === 'image' ? url : null;
  // A target without a media type still counts as an image here, so its URL, if it has one, is
  // shown once view_once is known to be false.
  return (
    <Pressable
      {...presses}
      accessibilityHint={presses.onPress && a11yHint('Shows the message this replies to')}
      style={[
        styles.quote,
        { borderLeftColor: accent, backgroundColor: isMine ? 'rgba(255,255,255,0.16)' : `${accent}1F` },
      ]}
    >
      {picture && <Picture url={picture} alt="" style={styles.thumbnail} />}
      <View style={styles.texts}>
        <Text style={[styles.name, { color: accent }]} numberOfLines={1}>
          {personName(users)}
        </Text>
        <Text style={[type.small, { color: isMine ? palette.white : theme.text }]} numberOfLines={1}>
          {messageLine(target)}
        </Text>
      </View>
    </Pressable>
  );
}

/**
 * The texts may shrink, so a long name or line is cut off beside the thumbnail instead of pushing
 * past the block.
 */
const styles = StyleSheet.create({
  quote: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    borderLeftWidth: 3,
    borderRadius: 8,
    margin: 6,
    marginBottom: 0,
    paddingHorizontal: 8,
    paddingVertical: 5,
  },
  texts: { flexShrink: 1 },
  name: { ...type.small, fontWeight: '700' },
  thumbnail: { width: 34, height: 34, borderRadius: 5 },
});
