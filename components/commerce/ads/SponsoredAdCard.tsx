/*
 * Shows a sponsored ad as a full card or a compact row, and reports its views and taps. Both
 * shapes get their name, link and actions from `useAd`, so counting works the same way in each. A
 * view is reported once per ad while the same user stays, through a set shared by all cards. A tap
 * leads to the ad's link or to a chat with the advertiser, except that the owner's message button
 * opens their own ads.
 */
import { router, useIsFocused } from 'expo-router';
import { useEffect } from 'react';
import { ActivityIndicator, Linking, Pressable, StyleSheet, Text, View } from 'react-native';
import { kindLabel } from '@/components/commerce/ads/adFacts';
import { toastFailure } from '@/components/commerce/failures';
import { layout } from '@/components/commerce/layout';
import { chatWith } from '@/components/commerce/navigate';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { inAppPath, openLink } from '@/lib/navigation/links';
import { isWebLink } from '@/lib/navigation/webLinks';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { onUserChange } from '@/lib/user/userStore';
import { type AdRow, trackAdEvent } from '@/queries/commerce/ads';
import type { UserBrief } from '@/queries/people/people';

/** Ads whose view was counted, by whichever card, in this run of the app. */
const viewed = new Set<string>();
// Another user's views count afresh. Without this, ads seen by the previous account would go
// uncounted for the next one.
onUserChange(() => viewed.clear());

interface AdProps {
  ad: AdRow;
  owner: UserBrief | null | undefined;
}

/** Counts the view, and gives what can be done with an ad. Its owner is never counted. */
function useAd({ ad, owner }: AdProps) {
  const me = useMyUserId() ?? '';
  const { write, busy } = useWrite();
  // Decides both the counting and where `message` leads.
  const isMine = me === ad.owner_id;
  // The inbox also lies beneath a screen that a link has opened: nobody pays for a view there.
  const isShown = useIsFocused();
  const name = personName(owner, 'Advertiser');
  // An address that is not a web link is treated as none, so the ad falls back to messaging and
  // never tries to open it.
  const link = ad.cta_url && isWebLink(ad.cta_url) ? ad.cta_url : null;

  // Runs on mount and again when the screen gains focus, so an ad mounted beneath another screen
  // is counted once that screen is gone. It looks at focus and not at scroll position: a card that
  // is mounted further down a focused list counts too.
  useEffect(() => {
    if (isMine || !isShown || viewed.has(ad.id)) return;
    // Entered before the report is sent, so a second card with the same ad finds it there and
    // stays silent.
    viewed.add(ad.id);
    trackAdEvent(ad.id, 'impression');
  }, [ad.id, isMine, isShown]);

  // The owner goes to their ads, and nothing is counted. For others the click is reported first
  // and the chat opened after, so a tap counts even if the chat then fails. `write` supplies the
  // busy state that both shapes show as `isOpening`.
  function message() {
    if (isMine) return router.push('/(app)/ads');
    trackAdEvent(ad.id, 'click');
    write(toastFailure, () => chatWith(me, ad.owner_id, name));
  }

  function visit(address: string) {
    // Owners can try their own link without adding a click.
    if (!isMine) trackAdEvent(ad.id, 'click');
    // A link that belongs to the app is opened through its router and stays inside; others are
    // handed to the system, which can refuse, hence the message.
    if (inAppPath(address)) openLink(address, router);
    else Linking.openURL(address).catch(() => toastFailure('Could not open link'));
  }

  // `visit` is `null` without a usable link, and callers test it to choose between visiting and
  // messaging.
  return { name, isMine, isOpening: busy, message, visit: link ? () => visit(link) : null };
}

/** Somebody's ad, marked as such: a card, or with `compact` one row. */
export function SponsoredAdCard({
  compact,
  ...props
}: AdProps & { compact?: boolean; onDismiss?: () => void }) {
  // `onDismiss` has an effect in the compact row, which draws the close button for it; the full
  // card has none.
  return compact ? <AdLine {...props} /> : <FullAd {...props} />;
}

function FullAd({ ad, owner }: AdProps) {
  // The full card offers both actions side by side, with Visit shown just for an ad that has a
  // link. A tap on the owner opens their profile and is not counted as a click.
  const { name, isMine, isOpening, message, visit } = useAd({ ad, owner });
  const footer = (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={name}
        onPress={() => openPerson(ad.owner_id)}
        style={styles.owner}
      >
        <Avatar url={owner?.avatar_url} name={name} size={28} />
        <Words kind="muted" numberOfLines={1} style={layout.share}>
          {name}
        </Words>
      </Pressable>
      {visit && <Button small kind="secondary" icon="open-outline" label="Visit" onPress={visit} />}
      <Button
        small
        icon={isMine ? 'stats-chart-outline' : 'chatbubble-outline'}
        label={isMine ? 'Stats' : 'Message'}
        busy={isOpening}
        onPress={message}
      />
    </>
  );
  return (
    <Card cover={!!ad.image_url && <Picture url={ad.image_url} alt="" style={layout.wide} />} footer={footer}>
      <Line>
        <AdMark text="SPONSORED" />
        <Pill label={kindLabel(ad)} tone="muted" />
        <Words kind="title" tone="accent" numberOfLines={1} style={styles.price}>
          {ad.price_text}
        </Words>
      </Line>
      <Words kind="title">{ad.title}</Words>
      {!!ad.body && (
        <Words kind="muted" numberOfLines={4}>
          {ad.body}
        </Words>
      )}
    </Card>
  );
}

/** A tap leads to the shop, or to a chat with the advertiser. */
function AdLine({ ad, owner, onDismiss }: AdProps & { onDismiss?: () => void }) {
  const colors = useSurfaceColors();
  // The whole row is one button with one action: the link if there is one, otherwise the chat. It
  // is disabled while the chat opens, so a second tap cannot start another. The close button lies
  // beside that button and not inside it, so hiding the ad does not also open it.
  const { name, isOpening, message, visit } = useAd({ ad, owner });
  return (
    <View style={{ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: colors.border }}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Ad. ${ad.title}. ${name}`}
        disabled={isOpening}
        onPress={visit ?? message}
        style={styles.row}
      >
        <Picture
          url={ad.image_url}
          alt=""
          fallback={<Avatar url={owner?.avatar_url} name={name} size={44} />}
          style={styles.picture}
        />
        <View style={layout.share}>
          <AdMark text={`SPONSORED · ${kindLabel(ad).toUpperCase()}`} />
          <Words kind="title" numberOfLines={1}>
            {ad.title}
          </Words>
          <Words kind="muted" numberOfLines={1}>
            {ad.price_text ? `${ad.price_text} · ${name}` : name}
          </Words>
        </View>
        {isOpening ? (
          <ActivityIndicator size="small" color={colors.accent} />
        ) : (
          <Pill label={visit ? 'View' : 'Message'} />
        )}
      </Pressable>
      {onDismiss && (
        <IconButton icon="close" label="Hide this ad" size={15} onPress={onDismiss} style={styles.close} />
      )}
    </View>
  );
}

/**
 * The "Ad" badge never shrinks, while the text next to it may be cut short, so a long label cannot
 * push the badge out of a narrow row.
 */
function AdMark({ text }: { text: string }) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.mark}>
      <Text style={[styles.badge, { color: colors.accent, backgroundColor: colors.tint }]}>Ad</Text>
      <Text numberOfLines={1} style={[styles.tag, { color: colors.muted }]}>
        {text}
      </Text>
    </View>
  );
}

/**
 * The row's wide right padding leaves space for the close button, which is positioned over the top
 * right corner and takes no room in the layout itself.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingLeft: space.l,
    paddingVertical: 10,
    paddingRight: space.xxl,
  },
  picture: { width: 44, height: 44, borderRadius: radius.s },
  mark: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  badge: {
    flexShrink: 0,
    fontSize: 10,
    fontWeight: '700',
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: 4,
    overflow: 'hidden',
  },
  tag: { fontSize: 10, fontWeight: '600', letterSpacing: 0.4, flexShrink: 1 },
  close: { position: 'absolute', top: 8, right: 10 },
  price: { flex: 1, textAlign: 'right' },
  owner: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s },
});
