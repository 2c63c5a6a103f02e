/*
 * Draws a silent, looping preview in a box of fixed size. `VideoBubble` sets the box, and
 * `Preview` decides whether there is a player: from the first time the message is on screen, and
 * only while the chat is focused. Before that a play icon stands on black.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useChatFocused, useIsOnScreen } from '@/lib/look/onScreen';
import { ownMedia } from '@/lib/media/ownMedia';
import { Video, type VideoHandle } from '@/platform/video';

interface VideoBubbleProps {
  uri: string;
  width: number;
  height: number;
  messageId: string;
}

/** A video inside a message: a silent preview, which plays while its message can be seen. */
export function VideoBubble({ uri, width, height, messageId }: VideoBubbleProps) {
  // The key gives a new address a fresh `Preview`, so `wasSeen` does not carry over from another
  // video.
  return (
    <View style={[styles.box, { width, height }]}>
      <Preview key={uri} uri={uri} messageId={messageId} />
    </View>
  );
}

function Preview({ uri, messageId }: { uri: string; messageId: string }) {
  const video = useRef<VideoHandle>(null);
  const isOnScreen = useIsOnScreen(messageId);
  const isFocused = useChatFocused();
  const [wasSeen, setSeen] = useState(isOnScreen);
  // Set during render, so React renders again at once; the check on `wasSeen` prevents a loop. It
  // is not set back: scrolling away pauses the player but keeps it.
  if (isOnScreen && !wasSeen) setSeen(true);

  // The handle is null while no player is mounted; one mounted later starts through `autoPlay`.
  useEffect(() => {
    if (isOnScreen) video.current?.play();
    else video.current?.pause();
  }, [isOnScreen]);

  return (
    <>
      {/* Away from the chat the player goes: a phone has few decoders. */}
      {wasSeen && isFocused && (
        <Video
          ref={video}
          uri={ownMedia(uri)}
          autoPlay={isOnScreen}
          loop
          muted
          fit="cover"
          style={StyleSheet.absoluteFill}
        />
      )}
      {wasSeen ? (
        <View style={styles.muted}>
          <Ionicons name="volume-mute" size={13} color="#FFFFFF" />
        </View>
      ) : (
        <Ionicons name="play-circle" size={48} color="#FFFFFF" />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000', overflow: 'hidden' },
  muted: {
    position: 'absolute',
    left: 6,
    bottom: 6,
    borderRadius: 10,
    padding: 4,
    backgroundColor: 'rgba(0,0,0,0.5)',
    pointerEvents: 'none',
  },
});
