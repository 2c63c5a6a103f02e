/*
 * Sells profile boosts for coins. One load brings the packages on offer, the coin balance and the
 * end of the current boost, and the whole page is drawn from that answer. A purchase passes a
 * balance check and a confirmation before it is written, and the end it returns is put into the
 * loaded data, where the page and the purchase id both pick it up.
 */
import { useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { coinFailure, tellNotEnoughCoins, toastFailure } from '@/components/commerce/failures';
import { LoadedPage, PageBody } from '@/components/commerce/LoadedPage';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Hero } from '@/components/ui/display/Hero';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { toast } from '@/components/ui/Toast';
import { unwrap } from '@/lib/backend/result';
import { confirmAction } from '@/lib/feedback/dialogs';
import { coins } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { uuid } from '@/platform/random';
import { type BoostPackageRow, buyBoost, getMyBoostEnd, listBoostPackages } from '@/queries/commerce/boosts';
import { ensureWallet } from '@/queries/commerce/coins';

const formatEnd = (end: string) =>
  new Date(end).toLocaleString(undefined, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
  });

/**
 * The three reads run side by side, and if one rejects the whole load fails, so the page never
 * shows offers without a balance to check them against.
 */
async function readBoost(me: string) {
  const [packages, wallet, end] = await Promise.all([
    listBoostPackages(),
    ensureWallet(me),
    getMyBoostEnd(me),
  ]);
  return { packages, balance: wallet.balance, end };
}

export function BoostScreen() {
  // The user id is part of the load key, so another account gets its own load rather than the
  // balance and boost end of the one before.
  const me = useMyUserId() ?? '';
  const load = useLoad(['boost', me], () => readBoost(me));
  const { write, busy, isBusy } = useWrite();
  // Only the answer may have been lost: until the screen shows a new end, another try must not pay again.
  const purchaseId = useMemo(uuid, [load.data?.end]);

  // `balance` and `isBoosted` come from the render whose button was pressed, so the check and the
  // wording of the question match what was on screen.
  async function buy({ id, name, coin_price }: BoostPackageRow, balance: number, isBoosted: boolean) {
    const price = coins(coin_price);
    // Too few coins ends it before the question is asked. With 80 coins and a price of 100 nothing
    // is written; a balance of exactly 100 goes on.
    if (balance < coin_price)
      return tellNotEnoughCoins(`A ${name} boost costs ${price}. You have ${balance.toLocaleString()}.`);
    const isSure = await confirmAction({
      title: isBoosted ? 'Extend your boost?' : 'Boost your profile?',
      message: `${price} for ${name}${isBoosted ? ', added to your current boost' : ''}.`,
      action: 'Boost',
    });
    if (!isSure) return;
    // The package id as `key` ties the write to one offer: `isBusy(offer.id)` marks that card's
    // button, while `busy` disables the buttons of all the cards.
    const done = await write(
      coinFailure('for this boost', toastFailure),
      () => unwrap(buyBoost(id, purchaseId)),
      {
        key: id,
        reload: load,
      },
    );
    // Stopping here leaves the loaded end as it was, so after a failed try the next press sends
    // the same `purchaseId`. Once a new end is stored, the memo makes a fresh id and a further
    // boost counts as a purchase of its own.
    if (!done) return;
    // The read after it may have failed.
    load.change((held) => ({ ...held, end: done.value }));
    // Uses the end from the answer, since the `end` this handler was created with is still the one
    // from before the purchase.
    toast(`Boosted until ${formatEnd(done.value)}`, 'success');
  }

  return (
    <LoadedPage load={load} failure="Could not load the boosts">
      {({ packages, balance, end }) => (
        <PageBody>
          <Hero
            icon="rocket"
            title="Get seen by more people"
            subtitle="While boosted, your profile is featured on Explore, shows up first in people search and gets a Boosted tag."
          >
            <Pill
              icon={end ? 'flash' : 'flash-outline'}
              label={end ? `Boosted until ${formatEnd(end)}` : 'Not boosted right now'}
              style={styles.state}
            />
          </Hero>
          <Words kind="title" center>
            🪙 {coins(balance)}
          </Words>
          {!packages.length && (
            <Words kind="muted" center>
              Boosts aren't available right now.
            </Words>
          )}
          {packages.map((offer) => (
            <Card
              key={offer.id}
              actions={
                <Button
                  small
                  label={end ? 'Extend' : 'Boost'}
                  disabled={busy}
                  busy={isBusy(offer.id)}
                  onPress={() => buy(offer, balance, !!end)}
                />
              }
            >
              <Words kind="title">{offer.name}</Words>
              <Words kind="muted">{coins(offer.coin_price)}</Words>
            </Card>
          ))}
          <Words kind="caption" center>
            Boosts start right away (or right after your current boost) and can't be refunded.
          </Words>
        </PageBody>
      )}
    </LoadedPage>
  );
}

const styles = StyleSheet.create({ state: { justifyContent: 'center' } });
