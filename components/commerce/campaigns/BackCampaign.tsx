/*
 * Lets somebody give coins to a campaign from a button and a sheet. The presets and the text field
 * share one piece of state, the typed amount, from which the number, the selected chip and the
 * button's label are derived. Opening the sheet notes the giver's own gift in the backers list,
 * and that note together with the amount decides which id a gift is sent under.
 */
import { useState } from 'react';
import type { CampaignProps } from '@/components/commerce/campaigns/readCampaign';
import { coinFailure, tellNotEnoughCoins } from '@/components/commerce/failures';
import { digitsOnly, trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { coins } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { backCampaign } from '@/queries/commerce/campaigns';

/**
 * The labels are grouped for the reader's locale, while the values stay plain numbers so that they
 * can be compared with the typed amount.
 */
const PRESETS = [10, 50, 100, 500].map((value) => ({ value, label: value.toLocaleString() }));

/** The button that backs a campaign, and its sheet. What was typed there stays when it closes. */
export function BackCampaign({ view: { campaign, backers, balance, me, people }, load }: CampaignProps) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [isOpen, setOpen] = useState(false);
  // Kept as text so that the field can be empty while somebody types. A preset writes its number
  // here too: tapping 100 stores "100".
  const [amountText, setAmountText] = useState('50');
  const [message, setMessage] = useState('');
  const [anonymous, setAnonymous] = useState(false);
  // An empty field gives 0, which disables the button and shortens its label to "Give". The field
  // takes digits only and at most seven of them, so the amount is a whole number up to 9,999,999.
  const amount = Number(amountText);
  // Only the answer may have been lost: the same amount is a further gift only for who has seen the last one listed.
  const [lastGiftSeen, setLastGiftSeen] = useState<string>();

  // The gift is noted on opening and not on every render, so a list that reloads under an open
  // sheet doesn't change the id's key between two tries. It is undefined for somebody with no gift
  // in the list.
  function open() {
    setLastGiftSeen(backers.find(({ backer_id }) => backer_id === me)?.id);
    setOpen(true);
  }

  async function give() {
    if (amount > balance)
      return tellNotEnoughCoins(`You have ${coins(balance)}, which isn’t enough to back this campaign.`);
    // The key holds the amount and the gift seen, but not the message or the choice to hide the
    // name. Rewording the message after a failed try therefore leaves the key as it was, while
    // going from 50 to 100 coins changes it.
    const done = await write(
      coinFailure('to back this campaign', 'Could not back the campaign'),
      () =>
        withId([amount, lastGiftSeen], (id) =>
          backCampaign(campaign.id, amount, trimmedOrNull(message), anonymous, id),
        ),
      { reload: load },
    );
    // After a failure the sheet stays open with everything typed, ready for another try. After a
    // gift only the message is cleared; the amount and the choice to hide the name carry over to
    // the next one.
    if (!done) return;
    setOpen(false);
    setMessage('');
    toast(`Thank you! You gave ${coins(amount)}.`, 'success');
  }

  return (
    <>
      <Button icon="heart" label="Back this campaign" onPress={open} />
      <FormSheet
        visible={isOpen}
        title="Back this campaign"
        onClose={() => setOpen(false)}
        footer={
          <Button
            icon="heart"
            label={amount ? `Give ${coins(amount)}` : 'Give'}
            disabled={!amount}
            busy={busy}
            onPress={give}
          />
        }
      >
        <Words kind="muted">{`You have ${coins(balance)}. Coins go straight to ${personName(people[campaign.organizer_id])}.`}</Words>
        <ChipChoice options={PRESETS} value={amount} onChange={(preset) => setAmountText(String(preset))} />
        <TextField
          placeholder="Other amount"
          keyboardType="number-pad"
          maxLength={7}
          value={amountText}
          onChangeText={(typed) => setAmountText(digitsOnly(typed))}
        />
        <TextField
          multiline
          placeholder="Words of support (optional)"
          maxLength={300}
          value={message}
          onChangeText={setMessage}
        />
        <Row
          title="Hide my name"
          subtitle="Others see “Anonymous”. The organizer still sees it’s you."
          on={anonymous}
          onChange={setAnonymous}
          style={layout.flush}
        />
      </FormSheet>
    </>
  );
}
