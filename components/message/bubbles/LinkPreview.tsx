/*
 * Turns the first previewable address in a message into a card that opens it. `useLinkPreview`
 * yields either a result or a way to ask for one, and the returns follow that: nothing without an
 * address or while loading, a button to load by hand, nothing for an unusable result, and at last
 * a compact row or a large card. Preferences can hide previews altogether and choose between the
 * two layouts.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { memo, useContext, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { a11yHint } from '@/lib/look/a11y';
import { useTheme } from '@/lib/look/theme';
import { mediaWidth } from '@/lib/media/mediaWidth';
import { openLink } from '@/lib/navigation/links';
import { usePrefs } from '@/lib/settings/prefs';
import { hostOf } from '@/lib/text/hostOf';
import { firstPreviewableUrl, useLinkPreview } from '@/queries/message/linkPreviews';
import { HoldContext } from './CardRow';

/** Picture, site and title of the first address in a text. */
export const LinkPreview = memo(function LinkPreview({ text, isMine }: { text: string; isMine: boolean }) {
  const router = useRouter();
  const theme = useTheme();
  const prefs = usePrefs();
  const hold = useContext(HoldContext);
  // Once a picture has failed, the card keeps its texts and doesn't try the picture again while it
  // stays mounted.
  const [pictureFailed, setPictureFailed] = useState(false);
  // Null stands for "no preview", whether hidden by preference or because the text has no fitting
  // address.
  const url = prefs.hide_link_previews ? null : firstPreviewableUrl(text);
  const { preview, load, loading } = useLinkPreview(url, prefs.allow_external_link_unfurls !== false);
  // Has to stay below the hooks: React needs the same hooks in the same order on each render, even
  // when there is no address.
  if (!url) return null;

  const muted = isMine ? 'rgba(255,255,255,0.78)' : theme.textMuted;
  // Nothing has come yet. While it loads the button is gone, so it can't be pressed twice.
  if (!preview) {
    if (loading) return null;
    return (
      <Pressable
        style={styles.load}
        onPress={load}
        accessibilityRole="button"
        accessibilityLabel="Show link preview"
        accessibilityHint={a11yHint('Loads the title and picture of this link')}
      >
        <Ionicons name="link-outline" size={14} color={muted} />
        <Text style={[styles.loadText, { color: muted }]}>Show preview</Text>
      </Pressable>
    );
  }
  // Here an answer did come but can't be shown. Unlike a missing preview, it leaves no button
  // behind.
  if (!preview.ok || !preview.title) return null;

  // `||` also replaces an empty site name with the host.
  const site = preview.site_name || hostOf(url);
  const picture = pictureFailed ? null : preview.image_url;
  // If `mediaWidth()` were 262, the card would be 250 wide and its picture 250 * 0.52 = 130 high.
  const width = mediaWidth() - 12;
  const onOthers = theme.scheme === 'dark' ? 'rgba(255,255,255,0.06)' : 'rgba(17,24,39,0.05)';
  const look = {
    backgroundColor: isMine ? 'rgba(255,255,255,0.14)' : onOthers,
    borderLeftColor: isMine ? 'rgba(255,255,255,0.7)' : theme.purple,
  };
  const title = { color: isMine ? '#FFFFFF' : theme.text };
  // Shared by both layouts. `hold` keeps the long press of the message working on the card, and
  // `as const` keeps the role a literal type, since a plain string wouldn't fit the prop.
  const open = { ...hold, onPress: () => openLink(url, router), accessibilityRole: 'link' as const };

  // Only an explicit `false` picks the compact row. It has a `maxWidth` rather than a width, so a
  // short title makes a narrow card.
  if (prefs.show_link_previews_inline === false) {
    return (
      <Pressable
        {...open}
        accessibilityLabel={`${site}: ${preview.title}`}
        style={[styles.card, styles.row, look, { maxWidth: width }]}
      >
        {picture && (
          <Picture url={picture} alt="" style={styles.thumbnail} onError={() => setPictureFailed(true)} />
        )}
        <View style={styles.rowTexts}>
          <Text style={[styles.site, { color: muted }]} numberOfLines={1}>
            {site}
          </Text>
          <Text style={[styles.title, title]} numberOfLines={1}>
            {preview.title}
          </Text>
        </View>
      </Pressable>
    );
  }
  // The width is fixed here, because the picture's height is worked out from it.
  return (
    <Pressable
      {...open}
      accessibilityLabel={`${site}: ${preview.title}`}
      accessibilityHint={a11yHint('Opens the link')}
      style={[styles.card, look, { width }]}
    >
      {picture && (
        <Picture
          url={picture}
          alt=""
          style={{ width, height: Math.round(width * 0.52), backgroundColor: 'rgba(128,128,128,0.25)' }}
          onError={() => setPictureFailed(true)}
        />
      )}
      <View style={styles.texts}>
        <Text style={[styles.site, { color: muted }]} numberOfLines={1}>
          {site}
        </Text>
        <Text style={[styles.title, title]} numberOfLines={2}>
          {preview.title}
        </Text>
        {!!preview.description && (
          <Text style={[styles.description, { color: muted }]} numberOfLines={2}>
            {preview.description}
          </Text>
        )}
      </View>
    </Pressable>
  );
});

/**
 * `flexShrink` lets a long title give way beside the thumbnail and be cut off instead of running
 * out of the card.
 */
const styles = StyleSheet.create({
  load: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingVertical: 4 },
  loadText: { fontSize: 12.5, fontWeight: '600' },
  card: { borderRadius: 10, borderLeftWidth: 3, overflow: 'hidden', marginTop: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 6 },
  rowTexts: { flexShrink: 1 },
  thumbnail: { width: 40, height: 40, borderRadius: 6 },
  texts: { padding: 8 },
  site: { fontSize: 11.5, fontWeight: '700', textTransform: 'uppercase', letterSpacing: 0.3 },
  title: { fontSize: 14, fontWeight: '700', lineHeight: 18 },
  description: { fontSize: 12.5, lineHeight: 16, marginTop: 1 },
});
