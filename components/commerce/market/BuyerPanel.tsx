/*
 * Shows a buyer's current offer on a listing and lets them message the seller, make an offer or
 * withdraw one. A single `sheet` state decides which form is open, so the two are never visible
 * together. An offer is stored first and then announced to the seller in chat. Making and
 * withdrawing offers both pass `load` on for reloading, because the offer card is derived from
 * `view` and not from local state.
 */
import { useState } from 'react';
import { toastFailure } from '@/components/commerce/failures';
import { trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import { formatPrice, listingLink, priceCharacters, readPrice } from '@/components/commerce/market/listings';
import type { ListingProps } from '@/components/commerce/market/readListing';
import { chatWith } from '@/components/commerce/navigate';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { unwrap } from '@/lib/backend/result';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import { makeOffer, setOfferStatus } from '@/queries/commerce/market';

/**
 * A status without an entry here is shown as 'Declined'. Withdrawn offers never reach this lookup,
 * since `myOffer` skips them.
 */
const OFFER_STATES: Record<string, string> = {
  pending: 'Waiting for the seller',
  accepted: 'Accepted — arrange payment and pickup in chat',
};

/** What somebody who likes an item can do: ask, offer, and take an offer back. */
export function BuyerPanel({ view, load }: ListingProps) {
  const { listing, me, offers, people } = view;
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  const [sheet, setSheet] = useState<'message' | 'offer' | null>(null);
  const [text, setText] = useState('');
  const [price, setPrice] = useState('');
  const [note, setNote] = useState('');
  const seller = personName(people[listing.seller_id]);
  const asking = formatPrice(listing.price, listing.currency);
  // Takes the first match, so with several offers by the same buyer the order of `offers` decides
  // which one is shown. A declined offer still counts and keeps its card.
  const myOffer = offers.find((offer) => offer.buyer_id === me && offer.status !== 'withdrawn');
  // Only a pending offer gets the withdraw button. It also changes the label of the offer button
  // to 'New offer'.
  const isWaiting = myOffer?.status === 'pending';
  const close = () => setSheet(null);

  // Each opening resets the message and the price, so edits abandoned in a closed sheet do not
  // come back. The note is left alone here: it survives closing and is cleared only once an offer
  // was sent.
  function open(which: 'message' | 'offer') {
    setText('Hi! Is this still available?');
    // Starts from the asking price, so sending the form unchanged offers exactly what the seller
    // asks.
    setPrice(String(listing.price));
    setSheet(which);
  }

  async function sendMessageToSeller() {
    // Title, price and link are joined on at sending time. The 500 characters allowed in the field
    // therefore limit only what the buyer types.
    const message = `${text.trim()}\n\n“${listing.title}” · ${asking}\n${listingLink(listing)}`;
    const send = () => withId(message, (id) => chatWith(me, listing.seller_id, seller, message, id));
    // The key lets `isBusy('message')` mark just this sheet's button as busy, while the offer uses
    // a key of its own. After a failure the sheet stays open with the text intact.
    if (await write('Could not send', send, { key: 'message' })) close();
  }

  async function sendOffer() {
    // The test is for a falsy value, so an offer of 0 is refused as well, although a listing
    // itself may be priced at 0.
    const offered = readPrice(price);
    if (!offered) return toastFailure('Enter the price you’d pay.');
    // Without a note the middle entry is an empty string. `filter(Boolean)` removes it before
    // joining, so the message has two lines and no gap between them.
    const lines = [
      `I’d like to offer ${formatPrice(offered, listing.currency)} for “${listing.title}”.`,
      note.trim(),
      listingLink(listing),
    ];
    // The order matters: the seller is messaged only after the offer was awaited and unwrapped. An
    // error from the message becomes `wasTold: false` instead of failing the whole write, which
    // would tell the buyer that the offer was not sent and invite a second one.
    const send = async () => {
      await unwrap(makeOffer(listing.id, offered, trimmedOrNull(note)));
      // The offer stands, whatever becomes of the message.
      return { wasTold: !(await messageUser(me, listing.seller_id, lines.filter(Boolean).join('\n'))).error };
    };
    const done = await write('Could not send the offer', send, { key: 'offer', reload: load });
    if (!done) return;
    close();
    // Reached only after success, so a failed attempt leaves both price and note in the open sheet
    // for another try.
    setNote('');
    toast(done.value.wasTold ? 'Offer sent — the seller got a message too' : 'Offer sent', 'success');
  }

  async function withdrawOffer(id: string) {
    // Nothing is removed locally. Once the reloaded offers carry the new status, `myOffer` skips
    // this one, and the card disappears or shows another offer by the same buyer that was not
    // withdrawn.
    const done = await write('Could not withdraw', () => setOfferStatus(id, 'withdrawn'), { reload: load });
    if (done) toast('Offer withdrawn', 'success');
  }

  return (
    <>
      {myOffer && (
        <Card
          footer={
            isWaiting && (
              <Button small kind="danger" label="Withdraw offer" onPress={() => withdrawOffer(myOffer.id)} />
            )
          }
        >
          <Words kind="title">Your offer: {formatPrice(myOffer.offer_price, listing.currency)}</Words>
          <Words kind="muted" tone={myOffer.status === 'accepted' ? 'success' : undefined}>
            {OFFER_STATES[myOffer.status] ?? 'Declined'}
          </Words>
        </Card>
      )}
      <Line>
        <Button label="Message seller" onPress={() => open('message')} style={layout.share} />
        <Button
          kind="secondary"
          label={isWaiting ? 'New offer' : 'Make an offer'}
          onPress={() => open('offer')}
          style={layout.share}
        />
      </Line>

      <FormSheet
        visible={sheet === 'message'}
        title={`Message ${seller}`}
        onClose={close}
        footer={
          <Button
            label="Send"
            disabled={!text.trim()}
            busy={isBusy('message')}
            onPress={sendMessageToSeller}
          />
        }
      >
        <Words kind="muted">A link to this item is added to your message.</Words>
        <TextField
          multiline
          autoFocus
          accessibilityLabel="Message"
          maxLength={500}
          value={text}
          onChangeText={setText}
        />
      </FormSheet>

      <FormSheet
        visible={sheet === 'offer'}
        title="Make an offer"
        onClose={close}
        footer={<Button label="Send offer" busy={isBusy('offer')} onPress={sendOffer} />}
      >
        <Words kind="muted">
          {`Asking ${asking}. ${seller} gets your offer as a message, and you pay them directly once you agree.`}
        </Words>
        <Line>
          <Words kind="title">{listing.currency}</Words>
          <TextField
            autoFocus
            placeholder="Your price"
            keyboardType="decimal-pad"
            maxLength={12}
            value={price}
            onChangeText={(typed) => setPrice(priceCharacters(typed))}
            style={layout.share}
          />
        </Line>
        <TextField
          multiline
          placeholder="Add a note (optional)"
          maxLength={300}
          value={note}
          onChangeText={setNote}
        />
      </FormSheet>
    </>
  );
}
