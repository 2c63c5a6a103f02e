/*
 * Lists the tiers the user pays or has paid for, each with a single button that fits its state.
 * readSubscriptions joins creator and tier name onto each subscription, stateOf turns a
 * subscription into a tone and a button, and the button leads to cancel, resume or the creator's
 * page. Both writes reload the list, so the button changes with the state that is read back.
 */
import { confirmCancel, subActive, subStatus } from '@/components/commerce/creators/tiers';
import { layout } from '@/components/commerce/layout';
import { openCreator } from '@/components/commerce/navigate';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { toast } from '@/components/ui/Toast';
import { coins } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import {
  cancelSubscription,
  getTiersByIds,
  listMySubscriptions,
  resumeSubscription,
} from '@/queries/commerce/creators';
import { getUsersByIds } from '@/queries/people/people';

/**
 * The subscriptions come first because they hold the ids for the other two lookups, which then run
 * side by side. Ids may repeat when several subscriptions share a creator.
 */
async function readSubscriptions(me: string) {
  const subs = await listMySubscriptions(me);
  const [people, tiers] = await Promise.all([
    getUsersByIds(subs.map((sub) => sub.creator_id)),
    getTiersByIds(subs.map((sub) => sub.tier_id)),
  ]);
  // Tolerates gaps: an unknown creator stays undefined, and an unknown tier is called "Tier", so
  // the row can still be shown and acted on.
  return subs.map((sub) => ({
    ...sub,
    creator: people[sub.creator_id],
    tierName: tiers[sub.tier_id]?.name ?? 'Tier',
  }));
}

type Subscription = Awaited<ReturnType<typeof readSubscriptions>>[number];

export function SubscriptionList({ me, onBrowse }: { me: string; onBrowse: () => void }) {
  const load = useLoad(['my subscriptions', me], () => readSubscriptions(me));
  const { write, isBusy } = useWrite();

  // Cancelling goes by creator id, while the subscription's own id is the busy key, which ties the
  // spinner to this one card.
  async function cancel(sub: Subscription) {
    if (!(await confirmCancel(sub))) return;
    const done = await write('Could not cancel', () => cancelSubscription(sub.creator_id), {
      key: sub.id,
      reload: load,
    });
    if (done) toast(`You won’t be charged again by ${personName(sub.creator)}`, 'success');
  }

  // Runs without a question, unlike cancel, as the button's label already says that nothing is
  // charged until renewal. It goes by tier id.
  async function resume(sub: Subscription) {
    const done = await write('Could not resume', () => resumeSubscription(sub.tier_id), {
      key: sub.id,
      reload: load,
    });
    if (done) toast(`Resumed · ${sub.tierName}`, 'success');
  }

  // The order of the checks matters. A cancelled subscription that has run out still has
  // cancelled_at set, so testing that first would offer to resume something already over. What is
  // left at the end is active and not cancelled.
  function stateOf(sub: Subscription) {
    if (!subActive(sub))
      return { tone: 'muted', label: 'Subscribe again', onPress: () => openCreator(sub.creator_id) } as const;
    if (sub.cancelled_at)
      return {
        tone: 'warning',
        label: 'Resume (no charge until renewal)',
        onPress: () => resume(sub),
      } as const;
    return {
      tone: 'success',
      kind: 'secondary',
      label: 'Cancel subscription',
      onPress: () => cancel(sub),
    } as const;
  }

  return (
    <LoadedList
      spaced
      load={load}
      failure="Could not load"
      empty={{
        icon: 'star-outline',
        title: 'No subscriptions',
        body: 'Subscribe to a creator’s tier from their page. You pay in coins each month.',
        action: 'Browse creators',
        onAction: onBrowse,
      }}
      row={(sub) => {
        // The tone colours the status text and is split off; the rest of the object holds just
        // button props and is spread onto the Button.
        const { tone, ...button } = stateOf(sub);
        return (
          <Card padded={false} footer={<Button {...button} busy={isBusy(sub.id)} style={layout.share} />}>
            <Row
              leading={<Avatar url={sub.creator?.avatar_url} name={personName(sub.creator)} size={40} />}
              title={personName(sub.creator)}
              subtitle={`${sub.tierName} · ${coins(sub.price_coins)} / month`}
              onPress={() => openCreator(sub.creator_id)}
            >
              <Words kind="muted" tone={tone}>
                {subStatus(sub)}
              </Words>
            </Row>
          </Card>
        );
      }}
    />
  );
}
