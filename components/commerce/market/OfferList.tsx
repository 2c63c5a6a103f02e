/*
 * Lists the offers on a listing for its seller, with who offered, how much and the means to
 * answer. Accepting and declining both ask for confirmation, then go through one shared write that
 * stores the status, messages the buyer and reloads the listing. Only a pending offer on an unsold
 * listing can be answered, while the chat button stays in every state.
 */
import { View } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { formatPrice, listingLink } from '@/components/commerce/market/listings';
import type { ListingProps } from '@/components/commerce/market/readListing';
import { chatWith, openChat } from '@/components/commerce/navigate';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { toast } from '@/components/ui/Toast';
import { unwrap } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import { type MarketOfferRow, setOfferStatus } from '@/queries/commerce/market';

/**
 * Worded from the seller's side. The keys are plain strings, so the compiler will not ask for an
 * entry when a new status comes up.
 */
const OFFER_STATES: Record<string, string> = {
  pending: 'Waiting for you',
  accepted: 'Accepted',
  declined: 'Declined',
  withdrawn: 'Withdrawn',
};

/** For the seller: all that was offered. */
export function OfferList({ view, load }: ListingProps) {
  if (!view.offers.length) return null;
  return (
    <>
      <SectionLabel style={layout.heading}>Offers</SectionLabel>
      {view.offers.map((offer) => (
        <OfferCard key={offer.id} offer={offer} view={view} load={load} />
      ))}
    </>
  );
}

function OfferCard({ offer, view: { listing, me, people }, load }: ListingProps & { offer: MarketOfferRow }) {
  const { write, isBusy } = useWrite();
  // The lookup may find nobody, hence the optional avatar below. The name is worked out once for
  // the card, the dialogs and the chat title.
  const buyer = people[offer.buyer_id];
  const name = personName(buyer);
  const price = formatPrice(offer.offer_price, listing.currency);

  /** The answer stands, whatever becomes of the message. It gives the chat when the buyer was told. */
  const answer = (status: 'accepted' | 'declined', text: string) =>
    write(
      'Could not update the offer',
      async () => {
        // Awaited before the message is sent, so the buyer hears of the answer after the status
        // write and not alongside it.
        await unwrap(setOfferStatus(offer.id, status));
        // An error here is turned into null instead of being thrown. That keeps a failed message
        // from making the whole write count as failed.
        const { id, error } = await messageUser(me, offer.buyer_id, `${text}\n${listingLink(listing)}`);
        return error ? null : id;
      },
      { key: 'answer', reload: load },
    );

  // Has three endings: the write failed, the offer was accepted but no message went out, or both
  // worked and the chat can be opened.
  async function accept() {
    const message = `We’ll message ${name} so you can arrange payment and hand-over. Mark the item as sold once it’s done.`;
    // Backing out of the dialog ends here, before anything is stored or sent.
    if (!(await confirmAction({ title: `Accept ${price}?`, message, action: 'Accept' }))) return;
    const done = await answer(
      'accepted',
      `I’ve accepted your offer of ${price} for “${listing.title}”. Let’s sort out payment and pickup here.`,
    );
    // No result means the status write did not go through. This must be told apart from a null
    // value inside the result, which still means accepted.
    if (!done) return;
    const chat = done.value;
    // Without a chat id there is nothing to open, and the alert's "got a message" would be untrue,
    // so a plain toast is shown.
    if (!chat) return toast('Offer accepted', 'success');
    showAlert('Offer accepted', `${name} got a message.`, [
      { text: 'Later', style: 'cancel' },
      { text: 'Open chat', onPress: () => openChat(chat, offer.buyer_id, name) },
    ]);
  }

  // Looks only at whether the write went through, not at the chat id inside, so the toast is the
  // same whether or not the buyer got the message.
  async function decline() {
    if (!(await confirmDestructive(`Decline ${price}?`, `We’ll let ${name} know in chat.`, 'Decline')))
      return;
    // `answer` gives a wrapper object on success, which is truthy even when the chat id in it is
    // null.
    if (await answer('declined', `Sorry, I can’t accept ${price} for “${listing.title}”.`))
      toast('Offer declined', 'success');
  }

  // Accept and Decline share the key 'answer', so while either one runs the first shows as busy
  // and the second is disabled. That prevents two opposite answers from being sent at once.
  const buttons = offer.status === 'pending' && !listing.sold_at && (
    <>
      <Button small label="Accept" busy={isBusy('answer')} onPress={accept} style={layout.share} />
      <Button
        small
        kind="secondary"
        label="Decline"
        disabled={isBusy('answer')}
        onPress={decline}
        style={layout.share}
      />
    </>
  );
  return (
    <Card footer={buttons}>
      <Line gap="m">
        <Avatar url={buyer?.avatar_url} name={name} size={36} />
        <View style={layout.share}>
          <Words kind="title">{`${price} · ${name}`}</Words>
          <Words kind="muted">{`${formatInboxTime(offer.created_at)} · ${OFFER_STATES[offer.status]}`}</Words>
        </View>
        <IconButton
          icon="chatbubble-outline"
          label={`Message ${name}`}
          onPress={() => write('Could not open the chat', () => chatWith(me, offer.buyer_id, name))}
        />
      </Line>
      {!!offer.message && <Words>{offer.message}</Words>}
    </Card>
  );
}
