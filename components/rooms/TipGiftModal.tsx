/*
 * Lets someone pick an amount of coins or a gift, add a note and send it to one recipient from a
 * conversation or a stream. The outer component holds the sheet, and the inner one holds the
 * choices and works out from them one price, which drives the button label, the check that sending
 * is allowed and the request. The catalogue only shows gifts and reports the one pressed. Success
 * gives a haptic, a toast and a closed sheet, while a failed write leaves the sheet open with the
 * choices intact.
 */
import { useMemo, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { coinFailure } from '@/components/commerce/failures';
import { ChipChoice } from '@/components/ui/Chip';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad, useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { success } from '@/lib/feedback/haptics';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { coins } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { uuid } from '@/platform/random';
import { ensureWallet } from '@/queries/commerce/coins';
import { type Gift, listGifts, MAX_TIP, sendGift, sendTip } from '@/queries/rooms/gifts';

interface Props {
  onClose: () => void;
  recipientId: string;
  recipientName: string;
  /** Where it is sent from: one of these. */
  conversationId?: string;
  streamId?: string;
  initialTab: 'tip' | 'gift';
}

const TABS = [
  { key: 'tip', label: 'Tip' },
  { key: 'gift', label: 'Gift' },
] as const;
/**
 * Values are strings because the chips and the text field edit the same string state.
 */
const AMOUNTS = ['5', '10', '25', '50', '100'].map((value) => ({ value, label: value }));

/** Sends coins, or a gift that costs some, to the sender of a message or the host of a stream. */
export function TipGiftModal({ visible, ...props }: Props & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={props.onClose}>
      <Giving {...props} />
    </Sheet>
  );
}

/**
 * The rest object `to` keeps `recipientId` with `conversationId` or `streamId`, and goes into the
 * request as it is.
 */
function Giving({ onClose, recipientName, initialTab, ...to }: Props) {
  const me = useMyUserId() ?? '';
  // Undefined until the wallet has loaded. The subtitle is a single space until then, so its line
  // doesn't appear late and push the form down.
  const wallet = useLoadOnce(['wallet'], () => ensureWallet(me)).data;
  const [tab, setTab] = useState(initialTab);
  const [amount, setAmount] = useState('10');
  const [gift, setGift] = useState<Gift | null>(null);
  const [note, setNote] = useState('');
  const { write, busy } = useWrite();
  // A gift picked earlier stays in state when the tab changes, but counts only on the gift tab.
  // Otherwise a tip would go out as that gift.
  const chosen = tab === 'gift' ? gift : null;
  // On the tip tab "25" gives 25 and an emptied field gives 0. On the gift tab it is the gift's
  // price, or 0 before one is picked. At 0 the label is plain "Send" and the button is off, so
  // `send` can't take the tip branch from the gift tab without a gift.
  const price = tab === 'gift' ? (gift?.price_coins ?? 0) : Number(amount);
  // Another try at the same thing is the same sending; another choice is a new one.
  // Not `useNewId`, whose ids name their maker: everybody who sees the gift on a profile reads this one.
  const id = useMemo(uuid, [chosen, price]);

  // Stops when the write reports failure. The id then stays the same for the next press, as long
  // as the gift and price do.
  const send = async () => {
    const sending = { ...to, id, note };
    const failure = coinFailure(`for this ${tab}`, `Could not send the ${tab}`);
    // `chosen` decides the request: a gift goes by its id, without a price from here, and a tip
    // carries the amount.
    if (!(await write(failure, () => (chosen ? sendGift(sending, chosen.id) : sendTip(sending, price)))))
      return;
    success();
    toast(`${chosen?.name ?? coins(price)} sent to ${recipientName}`, 'success');
    onClose();
  };
  return (
    <SheetBody
      title={`Send to ${recipientName}`}
      subtitle={wallet ? `You have ${coins(wallet.balance)}` : ' '}
      onClose={onClose}
      onSave={send}
      saveLabel={price ? `Send ${chosen ? `${chosen.name} · ` : ''}${coins(price)}` : 'Send'}
      canSave={price >= 1 && price <= MAX_TIP}
      busy={busy}
    >
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'gift' ? (
        <Catalogue chosen={gift} onChoose={setGift} />
      ) : (
        <>
          <ChipChoice options={AMOUNTS} value={amount} onChange={setAmount} />
          <TextField
            label="Coins"
            keyboardType="number-pad"
            maxLength={6}
            value={amount}
            error={price > MAX_TIP ? `A tip is at most ${coins(MAX_TIP)}.` : null}
            onChangeText={(text) => setAmount(text.replace(/\D/g, ''))}
          />
        </>
      )}
      <TextField
        label="Note"
        placeholder="Say something (optional)"
        hint={to.streamId ? 'Everybody in the stream sees it.' : undefined}
        maxLength={140}
        value={note}
        onChangeText={setNote}
      />
    </SheetBody>
  );
}

/**
 * Keeps no choice of its own. The parent holds it, so it outlives this component being unmounted
 * by a switch to the tip tab and back.
 */
function Catalogue({ chosen, onChoose }: { chosen: Gift | null; onChoose: (gift: Gift) => void }) {
  const colors = useSurfaceColors();
  const catalogue = useLoad(['gifts'], listGifts);
  return (
    <Loaded load={catalogue} failure="Could not load the gifts">
      {(gifts) => (
        <View accessibilityRole="radiogroup" style={styles.grid}>
          {gifts.map((gift) => (
            <Pressable
              key={gift.id}
              accessibilityRole="radio"
              accessibilityLabel={`${gift.name}, ${coins(gift.price_coins)}`}
              aria-checked={gift.id === chosen?.id}
              onPress={() => onChoose(gift)}
              style={[
                styles.gift,
                gift.id === chosen?.id && { backgroundColor: colors.tint, borderColor: colors.accent },
              ]}
            >
              <Text style={styles.icon}>{gift.icon}</Text>
              <Words numberOfLines={1}>{gift.name}</Words>
              <Words kind="caption">{coins(gift.price_coins)}</Words>
            </Pressable>
          ))}
        </View>
      )}
    </Loaded>
  );
}

/**
 * Four gifts fit a row at 25% each. Each has a transparent border from the start, so choosing one
 * only changes colours and doesn't shift its content.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  gift: {
    width: '25%',
    alignItems: 'center',
    paddingVertical: space.s,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: 'transparent',
  },
  icon: { fontSize: 32, lineHeight: 42 },
});
