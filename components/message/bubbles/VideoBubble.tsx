import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { resumeVideo } from '@/components/message/media/resumeVideo';
import { useChatFocused, useIsOnScreen } from '@/lib/look/onScreen';
import { ownMedia } from '@/lib/media/ownMedia';
import { Video, type VideoHandle } from '@/platform/video';

interface VideoBubbleProps {
  uri: string;
  width?: number;
  height?: number;
  /** With it the video is a silent preview, which plays while its message can be seen. */
  messageId?: string;
}

/** A video inside a message: a preview, or a small player of its own. */
export function VideoBubble({ uri, width = 220, height = 160, messageId }: VideoBubbleProps) {
  return (
    <View style={[styles.box, { width, height }]}>
      {messageId ? <Preview key={uri} uri={uri} messageId={messageId} /> : <Player key={uri} uri={uri} />}
    </View>
  );
}

function Preview({ uri, messageId }: { uri: string; messageId: string }) {
  const video = useRef<VideoHandle>(null);
  const isOnScreen = useIsOnScreen(messageId);
  const isFocused = useChatFocused();
  const [wasSeen, setSeen] = useState(isOnScreen);
  if (isOnScreen && !wasSeen) setSeen(true);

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

function Player({ uri }: { uri: string }) {
  const video = useRef<VideoHandle>(null);
  const resume = useRef<ReturnType<typeof resumeVideo>>(undefined);
  useEffect(() => {
    resume.current = resumeVideo({ uri, seek: (seconds) => video.current?.seek(seconds) });
    return () => resume.current?.close();
  }, [uri]);
  return (
    <Video
      ref={video}
      uri={ownMedia(uri)}
      controls
      fit="cover"
      style={StyleSheet.absoluteFill}
      onStatus={(status) => resume.current?.onStatus(status)}
      onEnd={() => resume.current?.onEnd()}
    />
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
