/*
 * Gives the seller the actions on their listing: mark it as sold, put it back on sale, hide or
 * show it, and delete it. Whether sold_at is set decides which of them are offered. Marking as
 * sold opens a sheet where the buyer is chosen among those with a standing offer. The changes of
 * state reload the listing, so the panel redraws from what was stored, while deleting leaves the
 * screen.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { buyerOptions, formatPrice, listingLink } from '@/components/commerce/market/listings';
import type { ListingProps } from '@/components/commerce/market/readListing';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { toast } from '@/components/ui/Toast';
import { unwrap } from '@/lib/backend/result';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import { deleteListing, markListingSold, relistListing, setListingHidden } from '@/queries/commerce/market';

/** What the seller can do with their listing. */
export function SellerPanel({ view, load }: ListingProps) {
  // For the seller, `sale` tells who bought the item. It can be missing on a sold listing, so the
  // notice below has a second text without a name or price.
  const { listing, sale, people } = view;
  const { write, isBusy } = useWrite();
  const [isSelling, setSelling] = useState(false);

  // Shares the key 'state' with toggleHidden. Their buttons are never on screen together, as one
  // needs sold_at to be set and the other needs it unset.
  async function relist() {
    const done = await write('Could not relist', () => relistListing(listing.id), {
      key: 'state',
      reload: load,
    });
    if (done) toast('Back on sale', 'success');
  }

  async function toggleHidden() {
    // The wish is the opposite of the present state: an active listing is to be hidden, a hidden
    // one shown. It is held in a constant so that the write and the toast speak of the same
    // direction.
    const hide = listing.is_active;
    const done = await write('Could not update', () => setListingHidden(listing.id, hide), {
      key: 'state',
      reload: load,
    });
    if (done) toast(hide ? 'Hidden from the market' : 'Back on the market', 'success');
  }

  // Asks first, and stops there if the seller backs out.
  async function confirmDelete() {
    if (
      !(await confirmDestructive(
        'Delete this listing?',
        'It disappears for everyone, including saved items and reviews.',
      ))
    )
      return;
    // No reload is passed to this write, since after a success there is no listing left to read.
    // After a failure it is read again by hand, so the panel shows what really stands.
    if (!(await write('Could not delete', () => deleteListing(listing.id), { key: 'delete' })))
      return load.reload();
    toast('Listing deleted', 'success');
    // Runs only after a successful delete, because this screen would otherwise stay open on a
    // listing that is gone.
    leave('/market');
  }

  return (
    <Column gap="s">
      {listing.sold_at ? (
        <>
          <Notice
            tone="success"
            text={
              sale
                ? `Sold to ${personName(people[sale.buyer_id])} for ${formatPrice(sale.total, sale.currency)}.`
                : 'Marked as sold.'
            }
          />
          <Button kind="secondary" label="Put back on sale" busy={isBusy('state')} onPress={relist} />
        </>
      ) : (
        <Line>
          <Button label="Mark as sold" onPress={() => setSelling(true)} style={layout.share} />
          <Button
            kind="secondary"
            label={listing.is_active ? 'Hide' : 'Show'}
            busy={isBusy('state')}
            onPress={toggleHidden}
            style={layout.share}
          />
        </Line>
      )}
      <Button kind="danger" label="Delete listing" busy={isBusy('delete')} onPress={confirmDelete} />
      <Sheet visible={isSelling} onClose={() => setSelling(false)}>
        <SoldForm view={view} load={load} onClose={() => setSelling(false)} />
      </Sheet>
    </Column>
  );
}

/**
 * The choice of buyer is a user id, or null for "Someone else". Null is therefore a valid answer
 * and not a missing one, and the button needs no check before it is pressed.
 */
function SoldForm({
  view: { listing, me, offers, people },
  load,
  onClose,
}: ListingProps & { onClose: () => void }) {
  // Holds each buyer at most once, so buyer_id can be both the key of a row and the value that is
  // chosen.
  const options = buyerOptions(offers);
  const { write, busy } = useWrite();
  // Starts on the first accepted offer in the list, or on "Someone else" if none was accepted:
  // with Clara pending and Ben accepted, Ben is chosen. This is only the starting value, so it
  // does not follow offers that change while the form is mounted.
  const [buyer, setBuyer] = useState(options.find((offer) => offer.status === 'accepted')?.buyer_id ?? null);

  async function confirmSold() {
    // Sale and message run inside one write, so the button stays busy until both are over.
    const sell = async () => {
      // Comes before the thanks, as the message invites the buyer to review, and the review form
      // is offered only to someone with a purchase.
      await unwrap(markListingSold(listing.id, buyer));
      // The link leads to the listing's own screen, where the buyer finds that form.
      const thanks = `Thanks for buying “${listing.title}”! You can leave a review here:\n${listingLink(listing)}`;
      // The sale stands, whatever becomes of the message.
      if (buyer) await messageUser(me, buyer, thanks);
    };
    // On failure the sheet stays open with the chosen buyer kept, so the seller can press again.
    if (!(await write('Could not mark as sold', sell, { reload: load }))) return;
    onClose();
    toast('Marked as sold', 'success');
  }

  return (
    <SheetBody
      title="Who bought it?"
      onClose={onClose}
      footer={<Button label="Mark as sold" busy={busy} onPress={confirmSold} />}
    >
      <Words kind="muted">
        Pick the buyer so they can leave you a review. Other waiting offers are declined.
      </Words>
      <View>
        {options.map(({ buyer_id, offer_price, status }) => (
          <Row
            key={buyer_id}
            leading={
              <Avatar url={people[buyer_id]?.avatar_url} name={personName(people[buyer_id])} size={36} />
            }
            title={personName(people[buyer_id])}
            subtitle={`Offered ${formatPrice(offer_price, listing.currency)}${status === 'accepted' ? ' · accepted' : ''}`}
            chosen={buyer === buyer_id}
            onPress={() => setBuyer(buyer_id)}
            style={layout.flush}
          />
        ))}
        <Row
          icon="person-outline"
          title="Someone else"
          subtitle="Sold outside the app, or to someone who didn’t make an offer"
          chosen={buyer === null}
          onPress={() => setBuyer(null)}
          style={layout.flush}
        />
      </View>
    </SheetBody>
  );
}
