/*
 * Shows the user's balance and takes a top-up in a sheet. The amount, method and phone are state
 * of the screen; `startTopUp` checks them and hands an order to `useTopUp`, which starts the
 * payment, opens its page and polls until it is settled. A paid outcome comes back through the
 * callback given to `useTopUp`, which clears the amount and reads the balance again. Apart from
 * that, a second load settles payments left open earlier and reloads the balance if one of them
 * was paid.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { toastFailure } from '@/components/commerce/failures';
import { layout } from '@/components/commerce/layout';
import { formatMoney } from '@/components/commerce/wallet/money';
import { PAYNOW_METHODS, type PaymentMethod, useTopUp } from '@/components/commerce/wallet/useTopUp';
import { Button } from '@/components/ui/Button';
import { Chip, ChipChoice, ChipRow } from '@/components/ui/Chip';
import { Hero } from '@/components/ui/display/Hero';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { theme } from '@/lib/look/theme';
import { usePageTips } from '@/lib/tips/pageTips';
import { useMyUserId } from '@/lib/user/session';
import { getWallet, settleOpenPayments } from '@/queries/commerce/wallet';

/**
 * Strings rather than numbers, because a chip and the text field below it share `amountText`: a
 * tap on 20 puts "20" in the field, where it can still be edited.
 */
const PRESETS = ['1', '2', '5', '10', '20', '50'].map((value) => ({ value, label: value }));

export function WalletScreen() {
  usePageTips('wallet');
  // Goes into both load keys as well as into the calls, so the balance and the open payments are
  // kept per user.
  const me = useMyUserId() ?? '';
  const load = useLoad(['money wallet', me], () => getWallet(me));
  const wallet = load.data;
  // Beside the balance, which must not wait for the gateway. When it fails, the next visit asks again.
  useLoad(['open payments', me], async () => (await settleOpenPayments(me)).anyPaid && load.reload());
  const [isOpen, setOpen] = useState(false);
  const [amountText, setAmountText] = useState('');
  // Holds the entry of `PAYNOW_METHODS` itself, not its `value`. The chips find the chosen one by
  // identity, and `mobile` and `label` are read from it, so a copy of an entry would leave no chip
  // marked.
  const [method, setMethod] = useState<PaymentMethod>(PAYNOW_METHODS[0]);
  const [phone, setPhone] = useState('');

  // `wasWaiting` is false when a poll still under way finds the payment paid after its wait had
  // ended, for instance because the sheet was closed. The sheet is then left as it is, since it
  // may have been opened again for another payment. The toast and the reload come in both cases.
  const topUp = useTopUp((wasWaiting) => {
    if (wasWaiting) setOpen(false);
    setAmountText('');
    toast('Payment received — wallet topped up!', 'success');
    // The new balance is read again, not worked out from the amount that was typed.
    load.reload();
  });

  // Ends the polling and clears the status, but doesn't call the payment off: a poll already sent
  // can still report it paid, and `settleOpenPayments` asks about open ones on a later visit. The
  // typed amount and phone number stay.
  function close() {
    topUp.stop();
    setOpen(false);
  }

  function startTopUp() {
    const amount = Number.parseFloat(amountText);
    // Written as a negated `>` so that NaN is refused too. An empty field parses to NaN, and a
    // test for `amount <= 0` would be false for it and let it through.
    if (!(amount > 0)) return toastFailure('Enter a valid amount');
    // A card needs no number and its field is hidden, so a blank `phone` must not stop it. A
    // number typed before switching to the card does no harm, as `start` reads it for mobile
    // methods alone.
    if (method.mobile && !phone.trim()) return toastFailure(`Enter your ${method.label} number`);
    // While no wallet is loaded the currency is undefined, and `start` in `useTopUp` falls back to
    // US dollars.
    return topUp.pay({ amount, method, phone: phone.trim(), currency: wallet?.currency });
  }

  return (
    <Screen scroll>
      <Column style={layout.form}>
        <Hero label="Balance" title={wallet ? formatMoney(wallet) : '—'}>
          <Button
            icon="add-circle-outline"
            label="Top up"
            color={theme.white}
            onPress={() => setOpen(true)}
            style={styles.topUp}
          />
        </Hero>
        {load.error && (
          <Notice
            tone="warning"
            text="Could not load your balance"
            action="Try again"
            onAction={load.reload}
          />
        )}
        <Words kind="muted" center>
          Top up with EcoCash, InnBucks or OneMoney via Paynow, or by card.
        </Words>
        <Notice text="Your balance can’t be spent or paid out yet. Subscriptions, tips and boosts are paid in coins." />
      </Column>

      <Sheet visible={isOpen} sticky={topUp.busy} onClose={close}>
        <SheetBody
          title="Top up wallet"
          onClose={close}
          footer={<Button label="Pay" busy={topUp.busy} busyLabel="Processing…" onPress={startTopUp} />}
        >
          <ChipChoice options={PRESETS} value={amountText} onChange={setAmountText} />
          <TextField
            placeholder="Amount"
            keyboardType="decimal-pad"
            value={amountText}
            onChangeText={setAmountText}
          />
          <ChipRow label="Payment method">
            {PAYNOW_METHODS.map((option) => (
              <Chip
                key={option.value}
                label={option.label}
                chosen={option === method}
                onPress={() => setMethod(option)}
              />
            ))}
          </ChipRow>
          {method.mobile && (
            <TextField
              placeholder={`${method.label} number (e.g. 0771234567)`}
              keyboardType="phone-pad"
              value={phone}
              onChangeText={setPhone}
            />
          )}
          {!!topUp.status && (
            <Line>
              {topUp.busy && <ActivityIndicator />}
              <Words aria-live="polite" style={layout.share}>
                {topUp.status}
              </Words>
            </Line>
          )}
          {topUp.reopenPage && (
            <Button
              small
              kind="secondary"
              icon="open-outline"
              label="Open the payment page"
              onPress={topUp.reopenPage}
            />
          )}
        </SheetBody>
      </Sheet>
    </Screen>
  );
}

const styles = StyleSheet.create({ topUp: { alignSelf: 'center' } });
