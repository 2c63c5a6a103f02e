/*
 * Shows a channel post that costs coins: badge and preview first, then either the locked box with
 * its price or the opened content. `load` asks for the view by message id and keeps it in the
 * module-wide `known` map, so a card that is mounted again draws at once without asking. The price
 * button leads through `confirm` to `unlock`, which on success drops the kept view and loads
 * again, because the view alone decides what the card shows. `Unlocked` then draws the media by
 * its type, and the text.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { AudioBubble } from '@/components/message/bubbles/AudioBubble';
import { FileBubble } from '@/components/message/bubbles/FileBubble';
import { VideoBubble } from '@/components/message/bubbles/VideoBubble';
import { Picture } from '@/components/ui/pictures/Picture';
import { useBusy } from '@/components/ui/useBusy';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction } from '@/lib/feedback/dialogs';
import { success, warning } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { type CardColors, useCardColors } from '@/lib/look/cardColors';
import { space, type } from '@/lib/look/theme';
import { viewerRoute } from '@/lib/media/viewerRoute';
import { coins } from '@/lib/text/amounts';
import { lookUp } from '@/lib/text/lookUp';
import { onUserChange } from '@/lib/user/userStore';
import { isInsufficientCoins } from '@/queries/commerce/coins';
import { getPaidPost, type PaidPostView, paidPostTeaser, unlockPost } from '@/queries/interactive/paidPosts';

/** What the backend said, for cards that come back into sight. */
const known = new Map<string, PaidPostView>();
// Views say what one user has unlocked, so they mustn't carry over to the next one. Registered
// once, when the module loads.
onUserChange(() => known.clear());

/**
 * Only `paid` is filled in: the card returns `fallback` on it before any other field is read. It
 * isn't put into `known`, so the next mount asks again.
 */
const NOT_PAID = { paid: false } as PaidPostView;

/**
 * Types without an entry, such as 'image' or none at all, are called 'a photo' by the locked box.
 */
const INSIDE: Record<string, string> = { video: 'a video', file: 'a file', audio: 'a voice note' };

interface PostProps {
  messageId: string;
  conversationId?: string;
  isMine: boolean;
  /** The channel keeps others' media to itself. */
  isProtected?: boolean;
}

/** A post that is read for coins, in its message. */
export function PaidPostBubble(
  props: PostProps & {
    content: string;
    /** For a text that only begins like a paid post. */
    fallback: ReactNode;
  },
) {
  const { messageId, content, isMine, fallback } = props;
  const colors = useCardColors(isMine);
  const [view, setView] = useState(() => known.get(messageId) ?? null);
  const [failed, setFailed] = useState(false);
  const [busy, whileBusy] = useBusy();

  // A failed read sets only `failed` and leaves `view` alone, so the retry line shows just when
  // there is no view to draw. An empty result means that the text isn't a paid post, which
  // `NOT_PAID` records.
  const load = useCallback(async () => {
    setFailed(false);
    try {
      const found = await getPaidPost(messageId);
      if (found) known.set(messageId, found);
      setView(found ?? NOT_PAID);
    } catch {
      setFailed(true);
    }
  }, [messageId]);

  // With another `messageId` the old post's view has to go first, or its content would stand in
  // the new message until the answer arrives.
  useEffect(() => {
    const held = known.get(messageId);
    setView(held ?? null);
    if (!held) load();
  }, [messageId, load]);

  // Stays below the hooks above: a return before them would change their number between renders,
  // which React doesn't allow.
  if (view && !view.paid) return fallback;

  // The price the reader agreed to goes along with the request. Success and unexpected errors both
  // drop the kept view and read again; too few coins leaves it in place, so the button can be
  // pressed again later.
  const unlock = async (price: number) => {
    const { error } = await unlockPost(messageId, price);
    if (!error) {
      success();
      known.delete(messageId);
      // It is paid for: should this read fail, the card must not ask for coins again.
      setView(null);
      // Returned, so that the work given to `whileBusy` lasts until the new read has ended.
      return load();
    }
    if (isInsufficientCoins(error)) {
      warning();
      return showAlert('Not enough coins', `You need ${coins(price)} to unlock this post.`);
    }
    showAlert('Could not unlock', friendlyError(error.message));
    // Unlike after a success, the view stays on screen during the new read, so the locked box
    // doesn't give way to a spinner.
    known.delete(messageId);
    load();
  };
  // Busy starts only after a yes, so the button doesn't spin while the question is open.
  const confirm = async (price: number) => {
    const isSure = await confirmAction({
      title: 'Unlock this post?',
      message: `It costs ${coins(price)}. The coins go to the channel.`,
      action: `Unlock for ${price.toLocaleString()}`,
    });
    if (isSure) whileBusy(() => unlock(price));
  };

  // Taken from the message itself, so the preview is there before the view has loaded and also
  // when loading fails.
  const teaser = paidPostTeaser(content);
  return (
    <View style={styles.card}>
      <View style={styles.badge}>
        <Ionicons name="lock-closed" size={13} color={colors.accent} />
        <Text style={[styles.badgeText, { color: colors.accent }]}>
          {view ? `Paid post · ${coins(view.price)}` : 'Paid post'}
        </Text>
      </View>
      {!!teaser && <Text style={[type.body, { color: colors.text }]}>{teaser}</Text>}
      {!view &&
        (failed ? (
          <Pressable onPress={load} hitSlop={touch(6)} accessibilityRole="button">
            <Text style={[type.small, { color: colors.muted }]}>
              Couldn’t load this post. Tap to try again.
            </Text>
          </Pressable>
        ) : (
          <ActivityIndicator color={colors.accent} style={styles.spinner} />
        ))}
      {view?.unlocked && <Unlocked {...props} view={view} colors={colors} />}
      {view && !view.unlocked && (
        <View style={[styles.locked, { backgroundColor: colors.fill }]}>
          <Ionicons name="lock-closed" size={24} color={colors.muted} />
          <Text style={[type.small, { color: colors.text }]}>
            {view.has_media
              ? `Includes ${lookUp(INSIDE, view.media_type) ?? 'a photo'}`
              : 'Unlock to read the full post'}
          </Text>
          <Pressable
            onPress={() => confirm(view.price)}
            disabled={busy}
            accessibilityRole="button"
            aria-busy={busy}
            style={[styles.unlock, { borderColor: colors.accent }, busy && styles.dimmed]}
          >
            {busy ? (
              <ActivityIndicator size="small" color={colors.accent} />
            ) : (
              <Ionicons name="lock-open-outline" size={16} color={colors.accent} />
            )}
            <Text style={[styles.unlockText, { color: colors.accent }]}>
              {`Unlock for ${view.price.toLocaleString()}`}
            </Text>
          </Pressable>
        </View>
      )}
    </View>
  );
}

/**
 * Drawn only for a view with `unlocked` set. Media needs a url and one of four types; the text
 * stands on its own, and can't be selected in a protected channel.
 */
function Unlocked(props: PostProps & { view: PaidPostView; colors: CardColors }) {
  const { messageId, conversationId: chat, view, colors, isMine, isProtected = false } = props;
  const router = useRouter();
  const { media_url: url, media_type: kind, body, unlocks } = view;
  // Reached only from the photo and the video, both behind a check for `url` and `kind`, so
  // neither fallback value comes into play.
  const open = () =>
    router.push(
      viewerRoute({ chat, uri: url ?? '', type: kind || 'image', title: 'Paid post' }, isProtected),
    );
  return (
    <View style={[styles.open, { borderTopColor: colors.fill }]}>
      {url && kind === 'image' && (
        <Pressable onPress={open} accessibilityRole="imagebutton" accessibilityLabel="Photo">
          <Picture url={url} alt="" style={styles.photo} />
          {/* The picture itself is never touched, so that nothing offers to save it. */}
          {isProtected && <View style={StyleSheet.absoluteFill} />}
        </Pressable>
      )}
      {url && kind === 'video' && (
        <Pressable onPress={open} accessibilityRole="button" accessibilityLabel="Video" style={styles.video}>
          <VideoBubble uri={url} messageId={messageId} width={246} height={180} />
        </Pressable>
      )}
      {url && kind === 'audio' && <AudioBubble uri={url} messageId={messageId} isMine={isMine} />}
      {url && kind === 'file' && (
        <FileBubble url={url} name={view.media_name} isMine={isMine} locked={isProtected} />
      )}
      {!!body && (
        <Text selectable={!isProtected} style={[type.body, { color: colors.text }]}>
          {body}
        </Text>
      )}
      <Text style={[type.caption, { color: colors.muted }]}>
        {view.mine
          ? `Unlocked by ${unlocks.toLocaleString()} ${unlocks === 1 ? 'person' : 'people'}`
          : 'Unlocked'}
      </Text>
    </View>
  );
}

/**
 * `overflow: 'hidden'` on `video` clips the player to the rounded corners; `maxWidth` on `card`
 * lets it shrink where there is less room than 270.
 */
const styles = StyleSheet.create({
  card: { width: 270, maxWidth: '100%', paddingHorizontal: space.m, paddingTop: 10, gap: 6 },
  badge: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  badgeText: { ...type.caption, fontWeight: '700' },
  spinner: { alignSelf: 'flex-start' },
  locked: { alignItems: 'center', gap: space.s, borderRadius: 12, padding: space.l },
  unlock: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderWidth: 1,
    borderRadius: 18,
    paddingHorizontal: space.l,
    paddingVertical: 7,
  },
  unlockText: { ...type.body, fontWeight: '700' },
  dimmed: { opacity: 0.5 },
  open: { borderTopWidth: 1, paddingTop: space.s, gap: space.s },
  video: { borderRadius: 10, overflow: 'hidden' },
  photo: { width: '100%', aspectRatio: 1, borderRadius: 10 },
});
