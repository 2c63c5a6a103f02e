/*
 * Draws the chat bubble for one pending upload, with the local file as its picture. While the
 * upload runs, a strip shows its progress and a cancel button; once failed is set, a veil with the
 * reason and two choices takes the strip's place. The bubble holds no state of its own: its
 * buttons call into the uploads module with the entry's id, and what changes has to come back
 * through the upload prop.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Image } from 'expo-image';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { useChatStore } from '@/components/chat/open/chatStore';
import { IconButton } from '@/components/ui/IconButton';
import { touch } from '@/lib/look/a11y';
import { theme } from '@/lib/look/theme';
import { mediaWidth } from '@/lib/media/mediaWidth';
import { cancelUpload, type PendingUpload, retryUpload } from './uploads';

/** A photo or video of mine that is on its way, or didn't get through. */
export function PendingUploadBubble({ upload }: { upload: PendingUpload }) {
  // Needed for a retry, which has to know the chat it sends into. Giving up goes by the id alone.
  const chat = useChatStore();
  const { id, asset, caption, failed } = upload;
  // Progress is a share from 0 to 1, so 0.456 gives '46%'. The same string is both the text and
  // the width of the bar, and 'as const' keeps its type a number followed by a percent sign, which
  // the width style asks for where a plain string wouldn't compile.
  const percent = `${Math.round(upload.progress * 100)}%` as const;
  // The picture is a square of this width, cropped to fill it, so the bubble has its full height
  // before the image has loaded.
  const width = mediaWidth();
  return (
    <View style={styles.line}>
      <View style={[styles.bubble, { width }]}>
        <View style={{ width, height: width }}>
          <Image source={asset.uri} contentFit="cover" style={StyleSheet.absoluteFill} />
          {asset.isVideo && (
            <Ionicons
              name="videocam"
              size={18}
              color={theme.white}
              style={styles.kind}
              accessibilityLabel="Video"
            />
          )}
          {failed ? (
            <View style={styles.veil} accessibilityLiveRegion="polite">
              <Ionicons name="alert-circle" size={28} color={theme.white} />
              <Text style={styles.failure}>Upload failed</Text>
              {!!upload.reason && <Text style={styles.reason}>{upload.reason}</Text>}
              <View style={styles.choices}>
                <Choice label="Retry" onPress={() => retryUpload(chat, id)} />
                <Choice label="Dismiss" onPress={() => cancelUpload(id)} />
              </View>
            </View>
          ) : (
            <>
              <View style={styles.strip}>
                <ActivityIndicator size="small" color={theme.white} />
                <Text style={styles.percent}>{percent}</Text>
                <IconButton
                  icon="close"
                  label="Cancel upload"
                  size={18}
                  color={theme.white}
                  onPress={() => cancelUpload(id)}
                  style={styles.cancel}
                />
              </View>
              <View style={[styles.bar, { width: percent }]} />
            </>
          )}
        </View>
        {!!caption && <Text style={styles.caption}>{caption}</Text>}
      </View>
    </View>
  );
}

/**
 * One of the two buttons on the veil. Dismiss ends in the same cancelUpload as the cross on the
 * strip, so a failed upload and a running one are given up in the same way.
 */
function Choice({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} hitSlop={touch(6)} accessibilityRole="button" style={styles.choice}>
      <Text style={styles.choiceText}>{label}</Text>
    </Pressable>
  );
}

/**
 * The kind icon, veil, strip and bar are laid over the picture and don't change its square, and
 * the bubble's hidden overflow cuts them to its round corners. The bar comes after the strip in
 * the tree, so it is drawn over the strip's lowest 4 points. The auto margin pushes the cancel
 * button to the right edge.
 */
const styles = StyleSheet.create({
  line: { alignItems: 'flex-end', paddingHorizontal: 6, marginBottom: 8 },
  bubble: { borderRadius: 16, overflow: 'hidden', backgroundColor: theme.purple },
  kind: { position: 'absolute', top: 10, left: 10 },
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  failure: { color: theme.white, fontSize: 15, fontWeight: '600' },
  reason: { color: theme.white, fontSize: 13, textAlign: 'center', paddingHorizontal: 12 },
  choices: { flexDirection: 'row', gap: 8, marginTop: 6 },
  choice: {
    backgroundColor: 'rgba(255,255,255,0.2)',
    borderRadius: 16,
    paddingHorizontal: 14,
    paddingVertical: 7,
  },
  choiceText: { color: theme.white, fontSize: 14, fontWeight: '600' },
  strip: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 10,
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  percent: { color: theme.white, fontSize: 13, fontWeight: '600' },
  cancel: { marginLeft: 'auto' },
  bar: { position: 'absolute', left: 0, bottom: 0, height: 4, backgroundColor: theme.white },
  caption: { color: theme.white, fontSize: 15, lineHeight: 21, paddingHorizontal: 12, paddingVertical: 8 },
});
