/*
 * Shows a person's gifts in a strip with the total above it, and lets the owner pin them. A press
 * asks for confirmation, writes the opposite pin state and hands the load to `write` as what to
 * reload. Visitors get the same tiles as images that can't be pressed.
 */
import { Pressable, StyleSheet, Text } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { listProfileGifts, MAX_PINNED_GIFTS, type ProfileGift, pinProfileGift } from '@/queries/rooms/gifts';
import { Strip } from './Strip';
import { CornerBadge } from './tiles';

/** What somebody was given. Nothing for who has no gifts, or while they can't be read. */
export function ProfileGifts({ userId, isOwner }: { userId: string; isOwner: boolean }) {
  const colors = useSurfaceColors();
  const load = useLoad(['profile-gifts', userId], () => listProfileGifts(userId));
  const { write } = useWrite();
  // Undefined data and a total of zero both end here. The hooks stand above this return because
  // React needs them called in the same order on each render.
  if (!load.data?.total) return null;
  const { total, gifts } = load.data;

  async function togglePin({ id, name, note, pinned }: ProfileGift) {
    // Only pinning is held to the limit, so a pinned gift can still be unpinned when it is
    // reached. The test comes before the question, so nobody confirms a pin that is then turned
    // down.
    if (!pinned && gifts.filter((gift) => gift.pinned).length >= MAX_PINNED_GIFTS)
      return showAlert('Pinned gifts', `You can pin up to ${MAX_PINNED_GIFTS} gifts. Unpin one first.`);
    const action = pinned ? 'Unpin from profile' : 'Pin to profile';
    // The key is the gift's own id, so writes for two gifts go under different keys. A no to the
    // question leaves the pin as it was.
    if (await confirmAction({ title: name || 'Gift', message: note ?? undefined, action }))
      await write('Could not update', () => pinProfileGift(id, !pinned), { key: id, reload: load });
  }

  return (
    <>
      <SectionLabel>{`Gifts · ${total.toLocaleString()}`}</SectionLabel>
      <Column gap="s">
        {isOwner && <Words kind="muted">Tap a gift to pin it to the top (up to {MAX_PINNED_GIFTS}).</Words>}
        <Strip>
          {gifts.map((gift) => (
            <Pressable
              key={gift.id}
              role={isOwner ? 'button' : 'img'}
              accessibilityLabel={`${gift.name || 'Gift'}${gift.pinned ? ', pinned' : ''}`}
              disabled={!isOwner}
              onPress={() => togglePin(gift)}
              style={[
                styles.gift,
                { backgroundColor: colors.card, borderColor: gift.pinned ? colors.accent : colors.border },
              ]}
            >
              <Text style={styles.icon}>{gift.icon || '🎁'}</Text>
              <Words kind="caption" numberOfLines={1}>
                {gift.name || 'Gift'}
              </Words>
              {gift.pinned && <CornerBadge icon="pin" color={colors.button} style={styles.pin} />}
            </Pressable>
          ))}
        </Strip>
      </Column>
    </>
  );
}

const styles = StyleSheet.create({
  gift: { width: 84, alignItems: 'center', padding: space.s, borderWidth: 1, borderRadius: radius.m },
  icon: { fontSize: 34, lineHeight: 44 },
  pin: { top: 4, right: 4 },
});
