/*
 * The page of a single market item. One load supplies the `view` that the header buttons, gallery,
 * details and panels all draw from, and the parts that change something get `load` too, so that
 * they can refresh or adjust it. Who is looking decides the panels: the seller gets management
 * tools and the list of offers, others get the buyer's panel. While nothing is loaded the header
 * has a plain title and no buttons.
 */
import { router, Stack } from 'expo-router';
import { toastFailure } from '@/components/commerce/failures';
import { LoadedPage, PageBody } from '@/components/commerce/LoadedPage';
import { BuyerPanel } from '@/components/commerce/market/BuyerPanel';
import { ListingGallery } from '@/components/commerce/market/ListingGallery';
import { conditionLabel, formatPrice, sellerLine } from '@/components/commerce/market/listings';
import { OfferList } from '@/components/commerce/market/OfferList';
import { Reviews } from '@/components/commerce/market/Reviews';
import { type ListingProps, type ListingView, readListing } from '@/components/commerce/market/readListing';
import { SellerPanel } from '@/components/commerce/market/SellerPanel';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { toast } from '@/components/ui/Toast';
import type { IconName } from '@/lib/look/icons';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { saveListing, unsaveListing } from '@/queries/commerce/market';

const GONE: EmptyWords = {
  icon: 'pricetag-outline',
  title: 'This item isn’t available',
  body: 'The seller removed it or hid it from the market.',
};

export function ListingScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // The key holds `me` as well as the id because the view depends on the viewer, for example in
  // `isMine` and `isSaved`. Without it, a result loaded for one account could be shown to another.
  const load = useLoad(['listing', id, me], () => readListing(id, me));
  const shown = load.data;
  const headerRight = () => shown && <HeaderButtons view={shown} load={load} />;

  // Sellers keep their panel and offers even when the listing is inactive. For others an inactive
  // listing can still be drawn, but without the means to message or make an offer. Reviews appear
  // in both cases.
  return (
    <>
      <Stack.Screen options={{ title: shown?.listing.title ?? 'Item', headerRight }} />
      <LoadedPage load={load} failure="Could not load this item" missing={GONE}>
        {(view) => (
          <>
            <ListingGallery listing={view.listing} />
            <PageBody>
              <Details view={view} />
              <Seller view={view} />
              {view.isMine && <SellerPanel view={view} load={load} />}
              {view.isMine && <OfferList view={view} load={load} />}
              {!view.isMine && view.listing.is_active && <BuyerPanel view={view} load={load} />}
              <Reviews view={view} load={load} />
            </PageBody>
          </>
        )}
      </LoadedPage>
    </>
  );
}

function HeaderButtons({ view: { listing, me, isMine, isSaved }, load }: ListingProps) {
  const { write } = useWrite();

  // `isSaved` is the value from the render in which the button was pressed. It picks the request
  // and later the toast, so both describe the same press even though the view has changed in the
  // meantime.
  async function toggleSave() {
    const done = await write(toastFailure, () => (isSaved ? unsaveListing : saveListing)(me, listing.id), {
      inTurn: true,
      // Flips the flag in the loaded view without waiting for the backend. The screen passes that
      // view back to the header, so the heart changes at once. `view &&` leaves an absent view as
      // it is.
      atOnce: () => load.change((view) => view && { ...view, isSaved: !isSaved }),
    });
    if (done) toast(isSaved ? 'Removed from saved' : 'Saved', 'success');
  }

  return (
    <HeaderIcons>
      <HeaderIcon
        icon="link-outline"
        label="Copy link"
        onPress={() => copyAppLink(`/market/${listing.id}`)}
      />
      {isMine ? (
        <HeaderIcon
          icon="create-outline"
          label="Edit listing"
          onPress={() => router.push(`/market/edit?id=${listing.id}`)}
        />
      ) : (
        <HeaderIcon
          icon={isSaved ? 'heart' : 'heart-outline'}
          label={isSaved ? 'Remove from saved' : 'Save'}
          onPress={toggleSave}
        />
      )}
    </HeaderIcons>
  );
}

function Details({ view: { listing, category } }: { view: ListingView }) {
  // Entries with an empty or missing label are left out when drawn, so optional facts need no
  // checks here. The icon doubles as the key, which means that each fact needs a different one.
  const facts: [IconName, string | null | undefined][] = [
    ['sparkles-outline', conditionLabel(listing.condition)],
    ['grid-outline', category],
    ['location-outline', listing.location],
    ['time-outline', `Posted ${formatInboxTime(listing.created_at)}`],
  ];
  return (
    <Column gap="s">
      <Words kind="large">{formatPrice(listing.price, listing.currency)}</Words>
      <Words kind="title">{listing.title}</Words>
      <Line wrap>
        {facts.map(([icon, label]) => !!label && <Pill key={icon} icon={icon} label={label} tone="muted" />)}
      </Line>
      {!!listing.description && <Words selectable>{listing.description}</Words>}
    </Column>
  );
}

function Seller({ view: { listing, people, isMine, stats } }: { view: ListingView }) {
  // The seller may be missing from `people`, hence the optional access to the picture below. For
  // one's own listing the row reads 'You', while the accessibility label still carries the name.
  const seller = people[listing.seller_id];
  const name = personName(seller);
  return (
    <Card padded={false}>
      <Row
        leading={<Avatar url={seller?.avatar_url} name={name} size={44} />}
        title={isMine ? 'You' : name}
        subtitle={sellerLine(stats)}
        accessibilityLabel={`Seller ${name}`}
        onPress={() => openPerson(listing.seller_id)}
      />
    </Card>
  );
}
