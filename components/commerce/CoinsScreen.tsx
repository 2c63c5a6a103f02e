/*
 * Shows a person's coin balance, lifetime totals and latest transactions on one page. A single
 * load brings the wallet and the transactions together; the wallet feeds the header and the
 * transactions feed the list under it. Each row turns its kind into words and an icon, and takes
 * its sign and colour from the amount.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { Hero } from '@/components/ui/display/Hero';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { useTone } from '@/components/ui/display/tones';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { type CoinTransactionRow, ensureWallet, listTransactions } from '@/queries/commerce/coins';

/**
 * Label and icon for each known kind of transaction. A kind that is missing here still gets a row,
 * through the fallback in `Transaction`, but with its raw name as the label.
 */
const KINDS: Record<string, [label: string, icon: IconName]> = {
  purchase: ['Purchased', 'cart'],
  gift_sent: ['Sent gift', 'gift'],
  gift_received: ['Received gift', 'gift-outline'],
  tip_sent: ['Sent tip', 'arrow-up-circle'],
  tip_received: ['Received tip', 'arrow-down-circle'],
  unlock: ['Unlocked post', 'lock-open'],
  subscription_paid: ['Subscribed', 'star'],
  subscription_received: ['Subscriber', 'star-outline'],
  payout: ['Payout', 'cash'],
  refund: ['Refund', 'refresh'],
  admin_grant: ['Bonus', 'sparkles'],
  boost: ['Profile boost', 'rocket'],
  ad: ['Ad', 'megaphone'],
};

/**
 * The two reads run side by side and succeed or fail as one: if either rejects, the page shows its
 * failure and not half of the figures.
 */
async function readCoins(me: string) {
  // At most 30 transactions are asked for, so the list is a recent extract and its amounts need
  // not add up to the balance.
  const [wallet, transactions] = await Promise.all([ensureWallet(me), listTransactions(me, 30)]);
  return { wallet, transactions };
}

export function CoinsScreen() {
  const me = useMyUserId() ?? '';
  // The user's id is part of the key, which keeps one account's coins apart from another's.
  const load = useLoad(['coins', me], () => readCoins(me));
  const wallet = load.data?.wallet;

  // Built before the answer is there, so each figure must cope without a wallet. The balance is a
  // dash until then, while a real balance of 0 shows as "0", because `??` replaces just null and
  // undefined. The totals wait for the wallet.
  const header = (
    <View style={styles.head}>
      <Hero label="🪙 BALANCE" title={wallet?.balance.toLocaleString() ?? '—'}>
        {wallet && (
          <Line>
            <Total label="EARNED" amount={wallet.lifetime_earned} />
            <Total label="SPENT" amount={wallet.lifetime_spent} />
          </Line>
        )}
      </Hero>
      <SectionLabel>RECENT ACTIVITY</SectionLabel>
    </View>
  );
  return (
    <Screen>
      <LoadedList
        load={load}
        rows={({ transactions }) => transactions}
        failure="Could not load your coins"
        empty={{ icon: 'cash-outline', title: 'No transactions yet' }}
        header={header}
        row={(transaction) => <Transaction {...transaction} />}
      />
    </Screen>
  );
}

const Total = ({ label, amount }: { label: string; amount: number }) => (
  <View style={layout.share}>
    <Words kind="title" center style={styles.onHero}>
      {amount.toLocaleString()}
    </Words>
    <Words kind="caption" center style={styles.onHero}>
      {label}
    </Words>
  </View>
);

function Transaction({ kind, delta, note, created_at }: CoinTransactionRow) {
  const [label, icon] = KINDS[kind] ?? [kind, 'ellipse-outline'];
  // Only a gain is green and gets a plus sign in front. A delta of 50 reads "+50"; one of -50
  // brings its own minus and reads "-50"; zero counts with the spending here and has no sign.
  const tone = delta > 0 ? 'success' : 'accent';
  const { color, ground } = useTone(tone);
  return (
    <Row
      oneLine
      leading={
        <View style={[styles.badge, { backgroundColor: ground }]}>
          <Ionicons name={icon} size={19} color={color} />
        </View>
      }
      title={note ? `${label} · ${note}` : label}
      subtitle={formatInboxTime(created_at)}
      accessory={<Words kind="title" tone={tone}>{`${delta > 0 ? '+' : ''}${delta.toLocaleString()}`}</Words>}
    />
  );
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: space.l, paddingTop: space.l },
  onHero: { color: theme.white },
  badge: { width: 38, height: 38, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
