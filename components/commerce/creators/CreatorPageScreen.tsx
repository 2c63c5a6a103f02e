/*
 * Shows one creator's page, to its owner or to a visitor, with the tiers and the visitor's
 * subscription. readPage collects everything into one object, hasContent decides between the page
 * and an empty state, and Page draws it with a TierOffer per tier for visitors. Subscribing,
 * resuming and cancelling ask for confirmation, write, and then reload, so the balance and the
 * subscription state come from a fresh read and are not adjusted locally.
 */
import { router, Stack } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { TierCard } from '@/components/commerce/creators/TierCard';
import { confirmCancel, subActive, subEnd, subStatus } from '@/components/commerce/creators/tiers';
import { coinFailure, tellNotEnoughCoins } from '@/components/commerce/failures';
import { LoadedPage, PageBody } from '@/components/commerce/LoadedPage';
import { layout } from '@/components/commerce/layout';
import { chatWith } from '@/components/commerce/navigate';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { GradientHeader } from '@/components/ui/display/Hero';
import { Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon } from '@/components/ui/IconButton';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { toast } from '@/components/ui/Toast';
import { confirmAction } from '@/lib/feedback/dialogs';
import { radius, space, useTheme } from '@/lib/look/theme';
import { coins, countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { ensureWallet } from '@/queries/commerce/coins';
import {
  type CreatorTierRow,
  cancelSubscription,
  getCreatorProfile,
  getMySubscriptionTo,
  getSubscriberCount,
  listTiers,
  resumeSubscription,
  subscribeToTier,
  type TierSubscriptionRow,
} from '@/queries/commerce/creators';
import { getUsersByIds } from '@/queries/people/people';

/**
 * CreatorScreen accepts `mine` as its first tab.
 */
const MY_PAGE = '/creator?tab=mine';

/**
 * The reads are independent of each other and run together. The subscription lookup is skipped on
 * one's own page, where `null` takes its place.
 */
async function readPage(id: string, me: string) {
  const [people, profile, tiers, sub, subscribers, wallet] = await Promise.all([
    getUsersByIds([id]),
    getCreatorProfile(id),
    listTiers(id),
    id === me ? null : getMySubscriptionTo(id, me),
    getSubscriberCount(id),
    ensureWallet(me),
  ]);
  const person = people[id];
  // A subscription that is no longer active is treated as none, so the page offers its tier as a
  // new subscription and not as one to resume.
  const running = sub && subActive(sub) ? sub : null;
  return {
    id,
    me,
    person,
    name: personName(person, 'This creator'),
    profile,
    tiers,
    running,
    subscribers,
    balance: wallet.balance,
  };
}

interface PageProps {
  page: Awaited<ReturnType<typeof readPage>>;
  /**
   * Only `reload` is needed below, and asking for no more lets the load be passed on whatever its
   * data type is.
   */
  load: Pick<Load<unknown>, 'reload'>;
}

/**
 * A profile is always required. The owner then sees the page even without tiers, while a visitor
 * needs a tier to look at or a running subscription. The last case lets a subscriber still reach
 * the page, and its Cancel action, when no tiers are listed.
 */
const hasContent = ({ id, me, profile, tiers, running }: PageProps['page']) =>
  !!profile && (id === me || tiers.length > 0 || !!running);

export function CreatorPageScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  const load = useLoad(['creator page', id, me], () => readPage(id, me));
  // Gives nothing while the data is loading or when there is no page to show, so a link to an
  // empty page is not offered for copying.
  const headerRight = () =>
    load.data &&
    hasContent(load.data) && (
      <HeaderIcon icon="link-outline" label="Copy link" onPress={() => copyAppLink(`/creator/${id}`)} />
    );

  return (
    <>
      <Stack.Screen options={{ title: load.data?.name ?? 'Creator', headerRight }} />
      <LoadedPage load={load} failure="Could not load this page">
        {(page) => {
          // From here on there is no content, and the two empty states differ: a visitor is just
          // told so, while the owner gets a button to set the page up.
          if (hasContent(page)) return <Page page={page} load={load} />;
          if (id !== me) return <EmptyState icon="star-outline" title={`${page.name} has no creator page`} />;
          return (
            <EmptyState
              icon="star-outline"
              title="You haven’t set up a creator page"
              body="Add tiers priced in coins so people can subscribe."
              action="Set up my page"
              onAction={() => router.replace(MY_PAGE)}
            />
          );
        }}
      </LoadedPage>
    </>
  );
}

/**
 * Draws the page for both roles, with isMine switching the buttons, the hints and the kind of tier
 * card. The subscription notice depends on `running` alone, so it appears even if the subscribed
 * tier is not among those listed.
 */
function Page({ page, load }: PageProps) {
  const { id, me, person, name, profile, tiers, running } = page;
  const { surface } = useTheme();
  const { write } = useWrite();
  const isMine = id === me;

  async function cancel() {
    // `running` can be null by type, and the check also narrows it for confirmCancel. The
    // cancellation itself goes by creator id, not by tier or subscription id.
    if (!running || !(await confirmCancel(running))) return;
    if (await write('Could not cancel', () => cancelSubscription(id), { reload: load }))
      toast('Subscription cancelled', 'success');
  }

  return (
    <>
      <View style={styles.cover}>
        <Picture
          url={profile?.hero_url}
          alt=""
          fallback={<GradientHeader />}
          style={StyleSheet.absoluteFill}
        />
      </View>
      <View style={[styles.ring, { borderColor: surface }]}>
        <Avatar url={person?.avatar_url} name={name} size={76} />
      </View>
      <Words kind="large" center style={styles.name}>
        {name}
      </Words>
      <Words kind="muted" center>
        {!!person?.username && `@${person.username} · `}
        {countOf(page.subscribers, 'subscriber')}
      </Words>
      <PageBody>
        {!!profile?.about && <Words center>{profile.about}</Words>}
        {isMine ? (
          <Button kind="secondary" label="Edit my page" onPress={() => router.push(MY_PAGE)} />
        ) : (
          <Line>
            <Button
              kind="secondary"
              label="Message"
              onPress={() => write('Could not open the chat', () => chatWith(me, id, name))}
              style={layout.share}
            />
            <Button kind="secondary" label="Profile" onPress={() => openPerson(id)} style={layout.share} />
          </Line>
        )}
        {running && (
          <Notice
            icon="star"
            text={`You’re subscribed · ${subStatus(running)}`}
            action={running.cancelled_at ? undefined : 'Cancel'}
            onAction={cancel}
          />
        )}
        <SectionLabel style={layout.heading}>Tiers</SectionLabel>
        {!isMine && (
          <Words kind="muted">{`Paid in coins every 30 days. You have ${coins(page.balance)}.`}</Words>
        )}
        {!tiers.length && (
          <Words kind="muted">
            {isMine ? 'Add a tier from “Edit my page”.' : 'No tiers open right now.'}
          </Words>
        )}
        {tiers.map((tier) =>
          isMine ? (
            <TierCard key={tier.id} tier={tier} />
          ) : (
            <TierOffer key={tier.id} tier={tier} page={page} load={load} />
          ),
        )}
      </PageBody>
    </>
  );
}

/** A tier as a visitor sees it: to subscribe to, to switch to, or to resume. */
function TierOffer({ tier, page: { name, running, balance }, load }: PageProps & { tier: CreatorTierRow }) {
  const { write, busy } = useWrite();
  // Shared by subscribe and resume, so a failed resume is reported with the same wording.
  const failure = coinFailure('to subscribe', 'Could not subscribe');
  const price = coins(tier.monthly_price);

  async function subscribe() {
    // Compares with the balance from the last page load, before any question is asked. A price
    // equal to the balance passes: 50 with 50 goes on, 51 with 50 stops here. As the balance can
    // be out of date by then, the write can still fail.
    if (tier.monthly_price > balance)
      return tellNotEnoughCoins(`${tier.name} costs ${price} a month and you have ${coins(balance)}.`);
    const terms = `${price} now from your wallet, then every 30 days until you cancel.`;
    // Any running subscription makes this a switch, since a card for the tier already held does
    // not offer this button. Both questions state the price and the 30-day renewal, and a switch
    // adds that the rest of the current month is not refunded.
    const question = running
      ? {
          title: `Switch to ${tier.name}?`,
          message: `${terms} Your new month starts today; what’s left of your current one isn’t refunded.`,
        }
      : { title: `Subscribe to ${tier.name}?`, message: terms };
    if (!(await confirmAction({ ...question, action: 'Subscribe' }))) return;
    // Passes the whole tier, and with it the price the user has just agreed to.
    if (await write(failure, () => subscribeToTier(tier), { reload: load }))
      toast(`You’re subscribed to ${name}`, 'success');
    else load.reload(); // The price or the balance may have changed.
  }

  // Takes the subscription as an argument because its own price and end date go into the question.
  // The amount shown is `price_coins` of the subscription, which need not equal the tier's present
  // price.
  async function resume(sub: TierSubscriptionRow) {
    const message = `No charge now. It renews on ${subEnd(sub)} for ${coins(sub.price_coins)}.`;
    if (!(await confirmAction({ title: `Resume ${tier.name}?`, message, action: 'Resume' }))) return;
    if (await write(failure, () => resumeSubscription(tier.id), { reload: load }))
      toast('Subscription resumed', 'success');
  }

  // With no running subscription the left side is undefined and differs from the tier's id, so
  // this branch covers both newcomers and subscribers of another tier. Past it, `running` is known
  // to exist, which the code below relies on without checking again.
  if (running?.tier_id !== tier.id) {
    return (
      <TierCard tier={tier}>
        <Button
          icon="star"
          label={running ? 'Switch to this tier' : `Subscribe · ${price}`}
          busy={busy}
          onPress={subscribe}
          style={layout.share}
        />
      </TierCard>
    );
  }
  // This is the visitor's own tier. Once cancelled but still running it can be resumed; otherwise
  // it shows just its status, as cancelling is done from the notice at the top of the page.
  return (
    <TierCard tier={tier} highlight badge="Your tier">
      {running.cancelled_at ? (
        <Button icon="star" label="Resume" busy={busy} onPress={() => resume(running)} style={layout.share} />
      ) : (
        <Words kind="muted" center style={layout.share}>
          {subStatus(running)}
        </Words>
      )}
    </TierCard>
  );
}

/**
 * The ring is 84 high, the avatar's 76 plus a border of 4 on both sides. A top margin of -42 is
 * half of that, so it sits midway across the cover's lower edge. Its border takes the surface
 * colour in Page, which makes it look cut out of the cover.
 */
const styles = StyleSheet.create({
  cover: { height: 150 },
  name: { paddingHorizontal: space.l },
  ring: {
    alignSelf: 'center',
    marginTop: -42,
    marginBottom: space.s,
    borderWidth: 4,
    borderRadius: radius.full,
  },
});
