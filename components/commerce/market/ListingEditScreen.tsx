/*
 * The form for posting an item or editing one's own. With an id the listing is read first and
 * handed to the form, otherwise the form starts empty. Saving has two stages: the photos are
 * uploaded, then the listing is written with the addresses that came back. A failure in either
 * stage stops there and leaves the form as it is, and success leads to the listing's page.
 */
import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { EditorOf } from '@/components/commerce/EditorOf';
import { toastFailure } from '@/components/commerce/failures';
import { trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import {
  CONDITIONS,
  CURRENCIES,
  priceCharacters,
  readAskingPrice,
} from '@/components/commerce/market/listings';
import { PhotoStrip } from '@/components/commerce/market/PhotoStrip';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { type PickedPhoto, uploadPhotos } from '@/components/ui/pictures/photos';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import {
  createListing,
  getListing,
  type ListingRow,
  listCategories,
  updateListing,
} from '@/queries/commerce/market';

/**
 * Gives a stored address the same shape as a freshly picked photo, so the strip and the upload can
 * handle both in one list. The type is a fixed value and is not read from the picture.
 */
const storedPhoto = (uri: string): PickedPhoto => ({ uri, mimeType: 'image/jpeg' });

/** Puts something on the market, or with an `id` changes what is there. */
export function ListingEditScreen({ id }: { id?: string }) {
  const me = useMyUserId() ?? '';
  // A listing of another seller becomes null, just like one that was not found, so the form is not
  // filled with somebody else's item.
  const readMine = (id: string) =>
    getListing(id).then((listing) => (listing?.seller_id === me ? listing : null));
  return (
    <>
      <Stack.Screen options={{ title: id ? 'Edit listing' : 'Sell something' }} />
      {id ? (
        <EditorOf what="item" read={() => readMine(id)} home="/market">
          {(listing) => <ListingForm me={me} listing={listing} />}
        </EditorOf>
      ) : (
        <Screen scroll>
          <ListingForm me={me} />
        </Screen>
      )}
    </>
  );
}

/**
 * Whether `listing` is given decides between updating and creating. Its values seed the state on
 * the first render only, so later changes to the prop do not overwrite what was typed.
 */
function ListingForm({ me, listing }: { me: string; listing?: ListingRow }) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  // Categories are optional for saving. If they fail to load and none are at hand, a notice with a
  // retry takes the place of the chips, and the rest of the form keeps working.
  const categories = useLoad(['market categories'], listCategories);
  const [photos, setPhotos] = useState<PickedPhoto[]>(listing?.image_urls.map(storedPhoto) ?? []);
  const [title, setTitle] = useState(listing?.title ?? '');
  // `??` keeps a price of 0, so a free item opens with '0' in the field, while a new listing opens
  // with an empty one.
  const [priceText, setPriceText] = useState(String(listing?.price ?? ''));
  const [currency, setCurrency] = useState(listing?.currency ?? 'USD');
  // Null stands for no choice. Pressing the selected chip again sets it back to null, and
  // `condition` works the same way.
  const [category, setCategory] = useState(listing?.category_id ?? null);
  const [condition, setCondition] = useState(listing?.condition ?? null);
  const [location, setLocation] = useState(listing?.location ?? '');
  const [description, setDescription] = useState(listing?.description ?? '');
  // Worked out anew on each render. Null means that the text is no usable price, while 0 is valid,
  // so the checks compare with null and must not test for truthiness.
  const price = readAskingPrice(priceText);
  // Counted after trimming, as the title is stored: ' ab ' has two characters and does not pass.
  const hasTitle = title.trim().length >= 3;

  async function save() {
    // The button is already disabled in this case. The check also narrows the type, so `price` is
    // a number in the fields below.
    if (price === null) return;
    // This has to come first because the listing stores the addresses that the upload returns. If
    // it fails, no listing is written.
    const uploaded = await write(toastFailure, () => uploadPhotos(me, photos));
    if (!uploaded) return;
    // Should the listing be refused, the next try doesn't send them again.
    setPhotos(uploaded.value.urls.map(storedPhoto));
    // The addresses come from the upload result and not from `photos`, because the state set just
    // above is visible only from the next render on.
    const fields = {
      title: title.trim(),
      description: trimmedOrNull(description),
      price,
      currency,
      category_id: category,
      condition,
      location: trimmedOrNull(location),
      image_urls: uploaded.value.urls,
    };
    if (listing) {
      if (!(await write('Could not save', () => updateListing(listing.id, fields)))) return;
      toast('Listing updated', 'success');
      return leave(`/market/${listing.id}`);
    }
    const posted = await write('Could not post', () => withId(fields, (id) => createListing(me, fields, id)));
    if (!posted) return;
    toast('Your item is on the market', 'success');
    // Replaces the form in the navigation history, so going back from the new listing does not
    // return to a filled-in form that could post the item again.
    router.replace(`/market/${posted.value.id}`);
  }

  return (
    <Column gap="l" style={layout.form}>
      <PhotoStrip photos={photos} onChange={setPhotos} />
      <TextField
        label="Title"
        placeholder="What are you selling?"
        hint={title && !hasTitle ? 'Give it a title (at least 3 characters).' : undefined}
        maxLength={80}
        value={title}
        onChangeText={setTitle}
      />
      <Column gap="s">
        <TextField
          label="Price"
          placeholder="0"
          error={priceText && price === null ? 'Enter a price (0 if it’s free).' : null}
          keyboardType="decimal-pad"
          maxLength={12}
          value={priceText}
          onChangeText={(typed) => setPriceText(priceCharacters(typed))}
        />
        <ChipChoice
          options={CURRENCIES.map((value) => ({ value, label: value }))}
          value={currency}
          onChange={setCurrency}
        />
        <Words kind="caption">You and the buyer agree on payment and hand-over in chat.</Words>
      </Column>
      {categories.error && !categories.data ? (
        <Notice
          tone="warning"
          text="Could not load the categories"
          action="Try again"
          onAction={categories.reload}
        />
      ) : (
        <ChipChoice
          label="Category"
          options={(categories.data ?? []).map(({ id, name }) => ({ value: id, label: name }))}
          value={category}
          onChange={(id) => setCategory(id === category ? null : id)}
        />
      )}
      <ChipChoice
        label="Condition"
        options={CONDITIONS}
        value={condition}
        onChange={(key) => setCondition(key === condition ? null : key)}
      />
      <TextField
        label="Location (optional)"
        placeholder="e.g. Harare, Avondale"
        maxLength={80}
        value={location}
        onChangeText={setLocation}
      />
      <TextField
        multiline
        label="Description (optional)"
        placeholder="Size, colour, age, what’s included…"
        maxLength={2000}
        value={description}
        onChangeText={setDescription}
      />
      <Button
        icon={listing ? 'checkmark' : 'pricetag-outline'}
        label={listing ? 'Save changes' : 'Post listing'}
        disabled={!hasTitle || price === null}
        busy={busy}
        onPress={save}
      />
    </Column>
  );
}
