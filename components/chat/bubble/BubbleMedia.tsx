/*
 * Draws the photo or video of a message at a width shared with the bubble around it. A view-once
 * message takes a detour that first loads an address for its media; others use their stored URL
 * directly. Both paths end in one frame, which shows either a placeholder to tap or the picture or
 * player itself.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { VideoBubble } from '@/components/message/bubbles/VideoBubble';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { Picture } from '@/components/ui/pictures/Picture';
import { shouldAutoLoadMedia } from '@/lib/backend/networkType';
import { type, useTheme } from '@/lib/look/theme';
import { mediaWidth } from '@/lib/media/mediaWidth';
import type { MessageRow } from '@/queries/chat/messages';
import { ownViewOnceAddress } from '@/queries/chat/viewOnce';

/** The bubble shows a little around a picture. */
const EDGE = 3;

/** A long name or caption doesn't make the bubble wider than its picture. */
export const visualWidth = () => mediaWidth() + 2 * EDGE;

interface VisualProps {
  message: MessageRow;
  kind: 'photo' | 'video';
  /** The corners of the bubble around it. */
  radius: number;
  /** The chat keeps others' media to itself. */
  isProtected?: boolean;
  onOpen: () => void;
  onLongPress: () => void;
  /**
   * These two come from the bubble's own hold settings. The picture takes its touches itself, so
   * without them a long press on it would do nothing.
   */
  delayLongPress: number;
}

/** The photo or video of a bubble. With little data it waits for a tap. */
export function BubbleVisual(props: VisualProps) {
  const { view_once, media_url } = props.message;
  // Two components, so that the hook that loads an address runs for view-once messages and not for
  // the others.
  return view_once ? <OwnViewOnce {...props} /> : <Visual {...props} url={media_url ?? ''} />;
}

function OwnViewOnce(props: VisualProps) {
  // Here media_url serves as a name to look up, not as something to display. Until the address
  // arrives, Visual gets an empty URL.
  const name = props.message.media_url ?? '';
  const address = useLoadOnce(['view-once', name], () => ownViewOnceAddress(name));
  return <Visual {...props} url={address.data ?? ''} />;
}

function Visual({ message, url, kind, radius, isProtected, onOpen, ...hold }: VisualProps & { url: string }) {
  const theme = useTheme();
  // Passed as a function, so it is asked once, on mount. A later change of network doesn't hide
  // what is shown already.
  const [mayLoad, setMayLoad] = useState(shouldAutoLoadMedia);
  const width = mediaWidth();
  // The inner corner is the bubble's less the edge, so the curves run parallel: 18 gives 15, while
  // 5 stops at 4.
  const frame = [styles.frame, { borderRadius: Math.max(4, radius - EDGE) }];
  // The first tap just loads; opening takes another. With a width of 200 the placeholder is 132
  // high, then a photo takes 200 and a video 146.
  if (!mayLoad) {
    return (
      <Pressable
        {...hold}
        onPress={() => setMayLoad(true)}
        accessibilityRole="button"
        style={[frame, styles.unloaded, { width, height: width * 0.66, backgroundColor: theme.divider }]}
      >
        <Ionicons name="download-outline" size={24} color={theme.textMuted} />
        <Text style={[type.small, { color: theme.textMuted }]}>{`Tap to load ${kind}`}</Text>
      </Pressable>
    );
  }
  return (
    <Pressable
      {...hold}
      onPress={onOpen}
      accessibilityRole="button"
      accessibilityLabel={message.alt_text || (kind === 'video' ? 'Video' : 'Photo')}
      style={frame}
    >
      {kind === 'photo' ? (
        <Picture url={url} alt="" style={{ width, height: width, backgroundColor: theme.divider }} />
      ) : (
        <VideoBubble uri={url} messageId={message.id} width={width} height={Math.round(width * 0.73)} />
      )}
      {/* Nothing to hold or to drag away. */}
      {isProtected && <View style={StyleSheet.absoluteFill} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  frame: { margin: EDGE, overflow: 'hidden' },
  unloaded: { alignItems: 'center', justifyContent: 'center', gap: 6 },
});
