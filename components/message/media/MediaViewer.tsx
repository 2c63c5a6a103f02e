/*
 * Shows one photo or video over the whole screen under a bar with a close button, the title and
 * the state of saving. Saving goes through one function, whether the button or the preference for
 * automatic saving starts it. Protected media gets a lock in place of the button, is left out of
 * automatic saving and has screenshots blocked. Without a `uri` only a notice is shown.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useCallback, useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { IconButton } from '@/components/ui/IconButton';
import { useEscape } from '@/components/ui/useEscape';
import { useBlockScreenshots } from '@/lib/device/useBlockScreenshots';
import type { IconName } from '@/lib/look/icons';
import { type } from '@/lib/look/theme';
import { saveRemoteMediaToGallery } from '@/lib/media/saveMedia';
import { getPrefs } from '@/lib/settings/prefs';
import { ViewerVideo } from './ViewerVideo';
import { ZoomableImage } from './ZoomableImage';

interface MediaViewerProps {
  uri?: string;
  isVideo: boolean;
  title?: string;
  /** Neither to be saved nor to be captured. */
  isProtected: boolean;
  /** The second that a video begins at. */
  startAt: number | null;
  onClose: () => void;
}

/**
 * Goes from idle to saving, then to saved or failed. A failed save shows the download button
 * again, so it can be retried.
 */
type SaveState = 'idle' | 'saving' | 'saved' | 'failed';

/** One photo or video on the whole screen. */
export function MediaViewer({ uri, isVideo, title, isProtected, startAt, onClose }: MediaViewerProps) {
  const insets = useSafeAreaInsets();
  const [saving, setSaving] = useState<SaveState>('idle');
  // A ref, as it must outlast renders but needn't cause one.
  const savedByItself = useRef(false);
  useEscape(onClose);
  useBlockScreenshots(isProtected);

  // Both callers check `uri` first, so the empty string only satisfies the type. The callback
  // changes with `uri` and `isVideo`, which makes the effect below run again.
  const save = useCallback(async () => {
    setSaving('saving');
    const isSaved = await saveRemoteMediaToGallery(uri ?? '', isVideo ? 'video' : 'image');
    setSaving(isSaved ? 'saved' : 'failed');
  }, [uri, isVideo]);

  useEffect(() => {
    // The ref is looked at only after `uri`, so a `uri` that arrives late is still saved.
    if (!uri || isProtected || savedByItself.current || !getPrefs().auto_save_to_gallery) return;
    // Set before the save begins. Otherwise a rerun of the effect during the download would save a
    // second time. A failed automatic save isn't repeated either.
    savedByItself.current = true;
    save();
  }, [uri, isProtected, save]);

  // The right end of the bar shows the first that applies: lock, spinner, button, or nothing
  // without a `uri`. `ZoomableImage` can also close the viewer through `onDismiss`, while a video
  // closes by the button or Escape.
  return (
    <View style={styles.screen}>
      <View style={[styles.bar, { paddingTop: insets.top + 8 }]}>
        <BarButton icon="close" label="Close" onPress={onClose} />
        <Text style={styles.title} numberOfLines={1}>
          {title}
        </Text>
        {isProtected ? (
          <Ionicons
            name="lock-closed"
            size={20}
            color="#FFFFFF"
            accessibilityRole="image"
            accessibilityLabel="Saving is turned off"
            style={styles.lock}
          />
        ) : saving === 'saving' ? (
          <ActivityIndicator color="#FFFFFF" style={styles.button} />
        ) : (
          !!uri && (
            <BarButton
              icon={saving === 'saved' ? 'checkmark-done' : 'download-outline'}
              label="Save to gallery"
              onPress={save}
            />
          )
        )}
      </View>
      {!uri && <Text style={styles.gone}>This is no longer available.</Text>}
      {!!uri &&
        (isVideo ? (
          <ViewerVideo uri={uri} startAt={startAt} />
        ) : (
          <ZoomableImage uri={uri} onDismiss={onClose} />
        ))}
    </View>
  );
}

function BarButton({ icon, label, onPress }: { icon: IconName; label: string; onPress: () => void }) {
  return (
    <IconButton icon={icon} label={label} size={26} color="#FFFFFF" onPress={onPress} style={styles.button} />
  );
}

/**
 * Close button, lock and spinner are all 32 wide, so the title between them stays centred. The bar
 * comes before the media in the tree and needs its `zIndex` to stay on top of it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingBottom: 8,
    backgroundColor: 'rgba(0,0,0,0.5)',
    zIndex: 1,
  },
  title: { ...type.row, flex: 1, fontWeight: '600', textAlign: 'center', color: '#FFFFFF' },
  button: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
  gone: { ...type.body, margin: 'auto', color: '#FFFFFF' },
  lock: { width: 32, textAlign: 'center' },
});
