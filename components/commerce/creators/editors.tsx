/*
 * Two sheet forms, one for a creator's page and one for a tier, each serving both setup and later
 * editing depending on whether a row was passed in. The fields are copied from that row into local
 * state, so typing changes nothing stored until `save` runs. Both saves follow the same path:
 * write, stop with the sheet still open if that failed, otherwise close, show a toast and tell the
 * caller.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { readBenefits } from '@/components/commerce/creators/tiers';
import { toastFailure } from '@/components/commerce/failures';
import { digitsOnly, trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import {
  type CreatorProfileRow,
  type CreatorTierRow,
  createTier,
  saveCreatorProfile,
  updateTier,
} from '@/queries/commerce/creators';

interface EditorProps {
  me: string;
  onClose: () => void;
  /**
   * Called last, after a successful write. The result is not awaited, so a promise returned here
   * runs on its own and does not hold up the sheet.
   */
  onSaved: () => unknown;
}

/**
 * A null `profile` means there is no page yet. That changes only the title and the toast, since
 * both cases are saved through the same call.
 */
export function PageEditor({
  me,
  profile,
  onClose,
  onSaved,
}: EditorProps & { profile: CreatorProfileRow | null }) {
  const { write, busy } = useWrite();
  // The initial value is read on the first render only. Passing another `profile` to an editor
  // that is already mounted would not refill its fields.
  const [cover, setCover] = useState(profile?.hero_url ?? null);
  // Reported by the cover picker. Save is disabled meanwhile, because a save during the upload
  // could store the cover that was held before it.
  const [isUploading, setUploading] = useState(false);
  const [about, setAbout] = useState(profile?.about ?? '');

  async function save() {
    // A falsy result means the write failed. Returning before `onClose` keeps the sheet open with
    // the typed text in it. An `about` of nothing but spaces is stored as null.
    if (
      !(await write('Could not save', () =>
        saveCreatorProfile(me, { about: trimmedOrNull(about), hero_url: cover }),
      ))
    )
      return;
    onClose();
    toast(profile ? 'Creator page updated' : 'Your creator page is ready — add a tier next', 'success');
    onSaved();
  }

  return (
    <SheetBody
      title={profile ? 'Edit creator page' : 'Set up your creator page'}
      onClose={onClose}
      footer={<Button icon="checkmark" label="Save" disabled={isUploading} busy={busy} onPress={save} />}
    >
      <CoverPicker
        onUploading={setUploading}
        value={cover}
        onChange={setCover}
        icon="star-outline"
        aspect={[3, 1]}
      />
      <TextField
        multiline
        placeholder="What do you make, and what do subscribers get?"
        maxLength={2000}
        value={about}
        onChangeText={setAbout}
      />
    </SheetBody>
  );
}

export function TierEditor({ me, tier, onClose, onSaved }: EditorProps & { tier?: CreatorTierRow }) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [name, setName] = useState(tier?.name ?? '');
  // Kept as text so that the field can be empty: a new tier gives '', a price of 25 gives '25'.
  // The field strips everything but digits and takes at most seven characters, so a typed price is
  // a whole number from 0 to 9999999.
  const [price, setPrice] = useState(String(tier?.monthly_price ?? ''));
  const [description, setDescription] = useState(tier?.description ?? '');
  // The list is edited as one text with a line for each benefit: ['A', 'B'] becomes 'A\nB', and
  // `readBenefits` splits it again on saving. Blank lines are dropped there and only the first ten
  // benefits are kept.
  const [benefits, setBenefits] = useState(tier?.benefits.join('\n') ?? '');

  async function save() {
    const fields = {
      name: name.trim(),
      description: trimmedOrNull(description),
      monthly_price: Number(price),
      benefits: readBenefits(benefits),
    };
    // The button is disabled only for an empty price, and '0' is a non-empty string, so a price of
    // zero gets this far and is refused here before anything is written.
    if (fields.monthly_price < 1) return toastFailure('Set a monthly price of at least 1 coin.');
    // An existing tier is addressed by its own id, while a new one is created under the id that
    // `withId` hands to the callback. Wrapping this in a function leaves it to `write` to start
    // the request.
    const store = async () =>
      tier ? updateTier(tier.id, fields) : withId(fields, (id) => createTier(me, fields, id));
    if (!(await write('Could not save the tier', store))) return;
    onClose();
    toast(tier ? 'Tier updated' : 'Tier added', 'success');
    onSaved();
  }

  return (
    <SheetBody
      title={tier ? 'Edit tier' : 'New tier'}
      onClose={onClose}
      footer={
        <Button
          icon="checkmark"
          label={tier ? 'Save tier' : 'Add tier'}
          disabled={!name.trim() || !price}
          busy={busy}
          onPress={save}
        />
      }
    >
      <Line>
        <TextField
          autoFocus={!tier}
          placeholder="Name, e.g. Supporter"
          maxLength={40}
          value={name}
          onChangeText={setName}
          style={layout.share}
        />
        <TextField
          placeholder="Coins / month"
          keyboardType="number-pad"
          maxLength={7}
          value={price}
          onChangeText={(typed) => setPrice(digitsOnly(typed))}
          style={styles.price}
        />
      </Line>
      <TextField
        multiline
        placeholder="Short description (optional)"
        maxLength={500}
        value={description}
        onChangeText={setDescription}
      />
      <TextField
        multiline
        accessibilityLabel="What subscribers get"
        placeholder={'What subscribers get — one per line\ne.g. Early access to new songs'}
        value={benefits}
        onChangeText={setBenefits}
      />
      {tier && (
        <Words kind="muted">
          A new price applies to new subscribers. Current ones keep the price they joined at.
        </Words>
      )}
    </SheetBody>
  );
}

const styles = StyleSheet.create({ price: { width: 140 } });
