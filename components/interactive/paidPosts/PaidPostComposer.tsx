/*
 * Gathers a price, a preview, a text and an optional photo or video for a post that costs coins,
 * then sends it in two steps: the attachment goes up first, and the post is created with its url.
 * Both buttons go through `post`, which runs `send` only while `canPost` holds. A failure at
 * either step shows an alert and leaves the form as it was; a success calls `onClose(true)`. The
 * form is emptied when it opens, not when it closes.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Image } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { FormLabel, FormModal } from '@/components/ui/FormModal';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { TextField } from '@/components/ui/TextField';
import { useBusy } from '@/components/ui/useBusy';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { mediaPickQuality } from '@/lib/settings/prefs';
import { type PickedMedia, pickMedia } from '@/platform/mediaPicker';
import { createPaidPost, PAID_POST_MAX_PRICE } from '@/queries/interactive/paidPosts';
import { uploadChatMedia } from '@/queries/upload';

const PRICES = [10, 50, 100, 500].map((value) => ({ value, label: String(value) }));
/**
 * The price is kept as typed text, so the field can be empty in between; '50' also marks the chip
 * of that value.
 */
const EMPTY = { teaser: '', body: '', price: '50', media: null as PickedMedia | null };

interface PaidPostComposerProps {
  visible: boolean;
  conversationId: string;
  userId: string;
  /**
   * Gets `true` only after the post was created; closing the form by hand gives `false`.
   */
  onClose: (posted: boolean) => void;
}

/** The form for a post of a channel that is read for coins. */
export function PaidPostComposer({ visible, conversationId, userId, onClose }: PaidPostComposerProps) {
  const colors = useSurfaceColors();
  const [form, setForm] = useState(EMPTY);
  const [busy, whileBusy] = useBusy();
  const withId = useNewId();
  /** What is up already isn't sent up again with a second try. */
  const uploaded = useRef(new WeakMap<PickedMedia, string>()).current;
  const { teaser, body, media } = form;
  // The field lets through only digits, five at most, so '1,250' is kept as '1250'. An emptied one
  // parses to NaN and becomes 0, which `isPriceFine` turns down.
  const price = Number.parseInt(form.price, 10) || 0;
  const isPriceFine = price >= 1 && price <= PAID_POST_MAX_PRICE;
  // The locked part needs text or media, or there would be nothing to pay for; the preview may
  // stay empty. `busy` is part of the check, so a second press during a send does nothing.
  const canPost = isPriceFine && (!!body.trim() || !!media) && !busy;
  const change = (patch: Partial<typeof EMPTY>) => setForm((now) => ({ ...now, ...patch }));

  // Depends on `visible` alone, so a failed send keeps what was written and only the next opening
  // starts afresh.
  useEffect(() => {
    if (visible) setForm(EMPTY);
  }, [visible]);

  // When nothing comes back, `picked` is undefined and an earlier attachment stays.
  const pick = async () => {
    const [picked] = await pickMedia({ kind: 'any', quality: mediaPickQuality(), longestVideoSeconds: 60 });
    if (picked) change({ media: picked });
  };

  // If the upload worked but creating the post failed, `uploaded` still holds the url, and the
  // next try goes straight to `createPaidPost`.
  const send = async () => {
    if (media && !uploaded.has(media)) {
      // A missing url is the sign of failure, even if no error message came with it; the fallback
      // text covers that case.
      const { url, error } = await uploadChatMedia(userId, media.uri, media.mimeType);
      if (!url)
        return showAlert('Upload failed', friendlyError(error?.message || 'Could not upload the attachment'));
      uploaded.set(media, url);
    }
    // Without media both values are null. With media the map has an entry by now, as a failed
    // upload has already returned.
    const mediaUrl = media && uploaded.get(media);
    const mediaType = media && (media.isVideo ? 'video' : 'image');
    // One object serves twice: `withId` sees just what was typed, and the request gets the same
    // values plus the message id.
    const typed = { conversationId, teaser, body, mediaUrl, mediaType, price };
    const { error } = await withId(typed, (messageId) => createPaidPost({ ...typed, messageId }));
    if (error) return showAlert('Could not post', friendlyError(error.message));
    success();
    onClose(true);
  };
  const post = () => canPost && whileBusy(send);

  return (
    <FormModal
      visible={visible}
      title="Paid post"
      onClose={() => onClose(false)}
      closeLabel="Close"
      busy={busy}
      action={
        busy ? (
          <ActivityIndicator color={colors.accent} />
        ) : (
          <Pressable onPress={post} disabled={!canPost} hitSlop={touch(10)} accessibilityRole="button">
            <Text style={[styles.post, { color: colors.accent }, !canPost && styles.dimmed]}>Post</Text>
          </Pressable>
        )
      }
      footer={
        <Button
          label={`Post for ${isPriceFine ? price.toLocaleString() : '…'} coins`}
          onPress={post}
          busy={busy}
          disabled={!canPost && !busy}
        />
      }
    >
      <Text style={[type.body, { color: colors.muted }]}>
        Subscribers see the preview and pay coins to see the rest. The coins go to your wallet.
      </Text>

      <FormLabel text="Price in coins" />
      <View style={styles.prices}>
        <ChipChoice options={PRICES} value={price} onChange={(value) => change({ price: String(value) })} />
        <TextField
          value={form.price}
          onChangeText={(text) => change({ price: text.replace(/\D/g, '').slice(0, 5) })}
          keyboardType="number-pad"
          accessibilityLabel="Price in coins"
          style={styles.price}
        />
      </View>
      {!isPriceFine && (
        <Text accessibilityLiveRegion="polite" style={[type.small, { color: theme.danger }]}>
          {`Pick a price from 1 to ${PAID_POST_MAX_PRICE.toLocaleString()} coins.`}
        </Text>
      )}

      <FormLabel text="Preview (everyone sees this)" />
      <TextField
        value={teaser}
        onChangeText={(text) => change({ teaser: text })}
        placeholder="e.g. Behind the scenes from today’s shoot"
        maxLength={300}
      />

      <FormLabel text="Locked part" />
      <TextField
        multiline
        value={body}
        onChangeText={(text) => change({ body: text })}
        placeholder="What people get when they unlock"
        maxLength={4000}
      />
      {media ? (
        <View style={styles.media}>
          {media.isVideo ? (
            <View style={[styles.picture, styles.video]}>
              <Ionicons name="videocam" size={22} color={theme.white} />
            </View>
          ) : (
            <Image source={media.uri} contentFit="cover" style={styles.picture} />
          )}
          <Text style={[type.body, styles.fill, { color: colors.text }]}>
            {media.isVideo ? 'Video added' : 'Photo added'}
          </Text>
          <IconButton
            icon="close-circle"
            label="Remove attachment"
            size={23}
            color={colors.muted}
            onPress={() => change({ media: null })}
          />
        </View>
      ) : (
        <Pressable
          onPress={pick}
          accessibilityRole="button"
          style={[styles.add, { borderColor: colors.border }]}
        >
          <Ionicons name="image-outline" size={20} color={colors.accent} />
          <Text style={[type.body, { color: colors.accent }]}>Add a photo or video to the locked part</Text>
        </Pressable>
      )}
    </FormModal>
  );
}

/**
 * `price` grows beside the chips and moves to the next row when less than 90 is left for it.
 * `video` only adds to `picture`, which sets the size for both kinds of attachment.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  post: { ...type.row, fontWeight: '700' },
  dimmed: { opacity: 0.45 },
  prices: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.s,
    marginBottom: space.xs,
  },
  price: { flex: 1, minWidth: 90 },
  media: { flexDirection: 'row', alignItems: 'center', gap: space.m, marginTop: space.m },
  picture: { width: 56, height: 56, borderRadius: radius.s },
  video: { alignItems: 'center', justifyContent: 'center', backgroundColor: theme.dark },
  add: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: radius.m,
    paddingVertical: space.l,
    marginTop: space.m,
  },
});
