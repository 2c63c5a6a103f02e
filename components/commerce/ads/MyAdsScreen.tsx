/*
 * Lists a person's own ads with their status and figures, and lets them pause, resume, withdraw or
 * stop each one. The screen owns the load and the writes, while the cards just report taps. Each
 * change goes through `run`, which marks that one ad as busy and has the list read again. Two
 * sorts of ad occur: those with a reach goal, measured in people, and those without one, described
 * by days and coins.
 */
import { router } from 'expo-router';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { adStatus, isAdExpired, kindIcon, kindLabel } from '@/components/commerce/ads/adFacts';
import { toastFailure } from '@/components/commerce/failures';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { Screen } from '@/components/ui/Screen';
import { toast } from '@/components/ui/Toast';
import { confirmAction } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { coins, countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { type AdRow, listMyAds, setAdPaused, withdrawAd } from '@/queries/commerce/ads';

const NO_ADS: EmptyWords = {
  icon: 'megaphone-outline',
  title: 'Promote what you sell',
  body: "Ads for your products or services appear on Explore and at the top of everyone's chat list.",
};

export function MyAdsScreen() {
  const me = useMyUserId() ?? '';
  const ads = useLoad(['my ads', me], () => listMyAds(me));
  // Busy is asked per ad id, so a write on one card leaves the buttons of the others usable.
  const { write, isBusy } = useWrite();

  /** A refusal means that the ad has moved on, so the list is read again either way. */
  async function run(ad: AdRow, work: () => PromiseLike<unknown>, success: string) {
    // `key` is what `isBusy` looks up for the card. `write` is given the list for its own reload,
    // and the `else` branch covers a write that failed.
    if (await write(toastFailure, work, { key: ad.id, reload: ads })) toast(success, 'success');
    else ads.reload();
  }

  async function withdraw(ad: AdRow) {
    const isPending = ad.status === 'pending';
    // Reach that was paid for and not delivered: a goal of 1,000 with 350 reached gives 650.
    // Delivery beyond the goal gives 0 and not a negative refund. `null` marks an ad without a
    // goal, whose coins come back instead; the card offers withdrawal for such an ad just while it
    // is pending, which is what the "won't be reviewed" text relies on.
    const unused = ad.reach_goal === null ? null : Math.max(ad.reach_goal - ad.reach_delivered, 0);
    const isSure = await confirmAction({
      title: isPending ? 'Withdraw ad?' : 'Stop this ad?',
      message:
        unused === null
          ? `It won't be reviewed and your ${coins(ad.coins_spent)} come back.`
          : `${unused.toLocaleString()} people of unused reach go back to your ad budget.`,
      action: isPending ? 'Withdraw' : 'Stop',
      cancel: 'Keep it',
      destructive: true,
    });
    // The work is passed as a function, so `withdrawAd` is not called until `write` runs it, and
    // never when the person keeps the ad.
    if (isSure)
      await run(
        ad,
        () => withdrawAd(ad.id),
        unused === null ? 'Ad withdrawn — coins refunded' : 'Stopped — unused reach refunded',
      );
  }

  // `paused` is the state wanted, not the present one.
  const pause = (ad: AdRow, paused: boolean) =>
    run(ad, () => setAdPaused(ad.id, paused), paused ? 'Ad paused' : 'Ad resumed');

  return (
    <Screen>
      <LoadedList
        spaced
        load={ads}
        failure="Could not load your ads"
        empty={NO_ADS}
        header={
          <Button
            icon="add"
            label="Create an ad"
            onPress={() => router.push('/(app)/ad-create')}
            style={styles.create}
          />
        }
        row={(ad) => (
          <MyAd
            ad={ad}
            busy={isBusy(ad.id)}
            onWithdraw={() => withdraw(ad)}
            onPause={(paused) => pause(ad, paused)}
          />
        )}
      />
    </Screen>
  );
}

function MyAd(props: {
  ad: AdRow;
  busy: boolean;
  onWithdraw: () => void;
  onPause: (paused: boolean) => void;
}) {
  const { ad, busy, onWithdraw, onPause } = props;
  const { reach_goal: goal, reach_delivered: reached, status } = ad;
  const isPending = status === 'pending';
  // An ad can still have the status 'active' or 'paused' after it has expired. The extra test
  // takes the buttons away from it.
  const isUnderWay = (status === 'active' || status === 'paused') && !isAdExpired(ad);
  // An ad without a goal is sized by its days and its price in coins, one with a goal by the
  // people it should reach.
  const size =
    goal === null ? `${ad.duration_days} days · ${coins(ad.coins_spent)}` : `${goal.toLocaleString()} people`;

  // Which buttons appear depends on status and goal. Pending: withdraw only. Under way with a
  // goal: stop, and pause or resume. Under way without a goal: pause or resume only, as there is
  // no unused reach to give back. In all other cases this is `false` and the card gets no buttons.
  const buttons = (isPending || isUnderWay) && (
    <>
      {busy && <ActivityIndicator />}
      {(isPending || goal !== null) && (
        <Button
          small
          kind="danger"
          label={isPending ? 'Withdraw & refund' : 'Stop & refund unused'}
          disabled={busy}
          onPress={onWithdraw}
        />
      )}
      {isUnderWay && (
        <Button
          small
          kind="secondary"
          label={status === 'paused' ? 'Resume' : 'Pause'}
          disabled={busy}
          onPress={() => onPause(status !== 'paused')}
        />
      )}
    </>
  );
  // The figures appear once the ad has a start time. The bar divides by the goal, so it is left
  // out without one, and it never falls below 2% after the first person: 1 of 5,000 would be
  // 0.0002 and is drawn as 0.02.
  return (
    <Card footer={buttons}>
      <Line gap="m">
        <Cover url={ad.image_url} icon={kindIcon(ad.kind)} size={60} />
        <Column gap="xs" grow>
          <Words kind="title" numberOfLines={1}>
            {ad.title}
          </Words>
          <Words kind="muted">{`${kindLabel(ad)} · ${size}`}</Words>
          <Pill {...adStatus(ad)} />
        </Column>
      </Line>
      {status === 'rejected' && !!ad.reject_reason && (
        <Words kind="muted" tone="danger">
          Reason: {ad.reject_reason}
        </Words>
      )}
      {!!ad.starts_at && (
        <Column gap="xs" style={styles.figures}>
          {goal !== null && (
            <>
              {/* A single person still shows. */}
              <ProgressBar value={reached ? Math.max(reached / goal, 0.02) : 0} />
              <Words kind="muted">{`${reached.toLocaleString()} of ${goal.toLocaleString()} people reached`}</Words>
            </>
          )}
          <Words kind="muted">{`${countOf(ad.impressions, 'view')} · ${countOf(ad.clicks, 'tap')}`}</Words>
        </Column>
      )}
    </Card>
  );
}

/**
 * The margin sets the create button, which is the list's header, apart from the first ad.
 */
const styles = StyleSheet.create({
  create: { marginBottom: space.l },
  figures: { marginTop: space.xs },
});
