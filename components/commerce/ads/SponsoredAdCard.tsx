import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { Picture } from '@/components/ui/pictures/Picture';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { radius, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import { personName } from '@/lib/user/personName';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { type AdRow, trackAdEvent } from '@/queries/commerce/ads';
import type { UserBrief } from '@/queries/people/people';

/** Ads whose view was counted, by whichever card, in this run of the app. */
const viewed = new Set<string>();

/** Somebody's ad as one row, marked as such. A tap leads to their shop, or to a chat with them. */
export function SponsoredAdCard(props: { ad: AdRow; owner: UserBrief | null; onDismiss?: () => void }) {
  const { ad, owner, onDismiss } = props;
  const router = useRouter();
  const theme = useTheme();
  const colors = useSurfaceColors();
  const [opening, setOpening] = useState(false);
  const name = personName(owner, 'Advertiser');

  useEffect(() => {
    if (viewed.has(ad.id)) return;
    viewed.add(ad.id);
    trackAdEvent(ad.id, 'impression');
  }, [ad.id]);

  const follow = async () => {
    trackAdEvent(ad.id, 'click');
    if (ad.cta_url) return openLink(ad.cta_url, router);
    setOpening(true);
    const { id, error } = await getOrCreateDM(ad.owner_id);
    setOpening(false);
    if (!id) return toast(friendlyError(error?.message) || 'Could not open chat', 'error');
    const params = { id, title: name, otherUserId: ad.owner_id };
    router.push({ pathname: '/(app)/chat/[id]', params } as never);
  };

  return (
    <View style={{ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: theme.divider }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Ad. ${ad.title}. ${name}`}
        disabled={opening}
        onPress={follow}
        style={styles.row}
      >
        {ad.image_url ? (
          <Picture url={ad.image_url} alt="" style={styles.picture} />
        ) : (
          <Avatar url={owner?.avatar_url} name={name} size={44} />
        )}
        <View style={styles.text}>
          <View style={styles.tags}>
            <Text style={[styles.badge, { color: colors.accent, backgroundColor: colors.tint }]}>Ad</Text>
            <Text numberOfLines={1} style={[styles.tag, { color: theme.textMuted }]}>
              SPONSORED · {ad.kind === 'service' ? 'SERVICE' : 'PRODUCT'}
            </Text>
          </View>
          <Text numberOfLines={1} style={[styles.title, { color: theme.text }]}>
            {ad.title}
          </Text>
          <Text numberOfLines={1} style={[styles.line, { color: theme.textMuted }]}>
            {ad.price_text ? `${ad.price_text} · ` : ''}
            {name}
          </Text>
        </View>
        <View style={[styles.action, { backgroundColor: colors.tint }]}>
          {opening ? (
            <ActivityIndicator size="small" color={colors.accent} />
          ) : (
            <Text style={[styles.actionText, { color: colors.accent }]}>
              {ad.cta_url ? 'View' : 'Message'}
            </Text>
          )}
        </View>
      </Pressable>
      {onDismiss && (
        <IconButton icon="close" label="Hide this ad" size={15} onPress={onDismiss} style={styles.close} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    paddingRight: space.xxl,
  },
  picture: { width: 44, height: 44, borderRadius: radius.s },
  text: { flex: 1, minWidth: 0, gap: 1 },
  tags: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  badge: {
    fontSize: 10,
    fontWeight: '700',
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: 4,
    overflow: 'hidden',
  },
  tag: { fontSize: 10, fontWeight: '600', letterSpacing: 0.4, flexShrink: 1 },
  title: { fontSize: 15, lineHeight: 20, fontWeight: '600' },
  line: { fontSize: 13, lineHeight: 17 },
  action: {
    minWidth: 62,
    height: 30,
    paddingHorizontal: space.m,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  actionText: { fontSize: 13, fontWeight: '700' },
  close: { position: 'absolute', top: 8, right: 10 },
});
