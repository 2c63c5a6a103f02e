/*
 * Lets a person write an ad and spend ad budget, counted in people reached, on showing it. The
 * screen first loads the ad settings and the budget, and the form is drawn from both. Reach,
 * shortfall and the prices shown are worked out again on each render from those terms and the
 * chosen number. Submitting checks the fields, asks for confirmation and then writes; if the
 * server finds the budget too small, the terms are loaded again.
 */
import { useState } from 'react';
import { Linking, StyleSheet } from 'react-native';
import { isOnDomain, kindIcon, reachChoices, shopLink, usdFor } from '@/components/commerce/ads/adFacts';
import { toastFailure } from '@/components/commerce/failures';
import { layout } from '@/components/commerce/layout';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { CoverPicker } from '@/components/ui/pictures/CoverPicker';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import { pasteText } from '@/platform/clipboard';
import {
  type AdSettings,
  createReachAd,
  getAdReachBalance,
  getAdSettings,
  isNotEnoughBudget,
  type ReachAdInput,
} from '@/queries/commerce/ads';

const KINDS = [
  { value: 'product', label: 'Product', icon: kindIcon('product') },
  { value: 'service', label: 'Service', icon: kindIcon('service') },
] as const;

/**
 * Settings and budget are needed together, since prices and the shortfall use both. If one read
 * fails, the form does not open.
 */
async function readTerms(me: string) {
  const [settings, budget] = await Promise.all([getAdSettings(), getAdReachBalance(me)]);
  return { settings, budget };
}

export function CreateAdScreen() {
  const me = useMyUserId() ?? '';
  // Keyed by user because the budget is personal. Its `reload` goes down to the form as `onStale`.
  const terms = useLoad(['ad terms', me], () => readTerms(me));
  return (
    <Screen scroll>
      <Loaded load={terms} failure="Could not load your ad budget">
        {(data) => <AdForm {...data} onStale={terms.reload} />}
      </Loaded>
    </Screen>
  );
}

function AdForm({
  settings,
  budget,
  onStale,
}: {
  settings: AdSettings;
  budget: number;
  onStale: () => unknown;
}) {
  const { write, busy } = useWrite();
  // Supplies the id under which the ad is created; see the write in `submit`.
  const withId = useNewId();
  const [kind, setKind] = useState<ReachAdInput['kind']>('product');
  const [photo, setPhoto] = useState<string | null>(null);
  // Set by the cover picker. The submit button is off meanwhile, otherwise the ad could go out
  // before its photo has a URL.
  const [isUploading, setUploading] = useState(false);
  const [title, setTitle] = useState('');
  const [body, setBody] = useState('');
  const [price, setPrice] = useState('');
  const [linkText, setLinkText] = useState('');
  // What was tapped, which may lie below the minimum. Use `reach` for anything shown or sent.
  const [chosenReach, setReach] = useState(1000);
  // Raised to the minimum on each render, so it also follows settings that are loaded again. With
  // a minimum of 2,000 the initial 1,000 becomes 2,000.
  const reach = Math.max(chosenReach, settings.min_reach);
  const people = reach.toLocaleString();
  // People missing from the budget, never below zero: a reach of 5,000 with a budget of 3,200
  // leaves 1,800, and with a budget of 6,000 it leaves 0. Zero doubles as "enough" in the
  // conditions below.
  const shortfall = Math.max(reach - budget, 0);

  // Handed to `write` to report a failed creation. The form has already compared reach and budget
  // by then, so a refusal for lack of budget means that the loaded figure is out of date, and it
  // is fetched again. Other messages are shown as they come.
  function tellRefusal(message: string) {
    if (!isNotEnoughBudget(message)) return toastFailure(message);
    toastFailure('Not enough ad budget');
    onStale();
  }

  // The order goes from cheap to final: title, link, budget, confirmation, write. Each step that
  // fails returns early, so nothing is sent and what was typed stays in the fields.
  async function submit() {
    const link = shopLink(linkText);
    // Falsy when the shop rule is off or no domain is set; the link's domain is then not checked.
    const domain = settings.require_shop_domain && settings.shop_domain;
    // Counted after trimming, so "  ab " has two characters and is refused.
    if (title.trim().length < 3) return toastFailure('Give your ad a title (at least 3 characters).');
    if (link && domain && !isOnDomain(link, domain))
      return toastFailure(`Paste your Kavendo shop link (${domain}).`);
    // The button stays pressable when the budget falls short and just looks subdued, so that a tap
    // can explain here what is missing.
    if (shortfall) {
      return showAlert(
        'Top up your ad budget',
        `Reaching ${people} people needs ${shortfall.toLocaleString()} more people of budget (≈ ${usdFor(shortfall, settings)}).`,
      );
    }
    const message = `Reach ${people} people (${usdFor(reach, settings)} of your budget). It starts once approved and runs until ${people} different people have seen it. Not approved or stopped early? The unused reach comes back.`;
    if (!(await confirmAction({ title: 'Submit ad?', message, action: 'Submit' }))) return;
    // Optional fields left blank become `undefined` and not empty strings, so that "not given" has
    // one form in the request.
    const ad = {
      kind,
      title: title.trim(),
      reach,
      body: body.trim() || undefined,
      imageUrl: photo ?? undefined,
      priceText: price.trim() || undefined,
      ctaUrl: link || undefined,
    };
    // The same object goes to `withId` and into the request, so the id belongs to exactly the
    // content that is sent. A falsy result means that the write did not go through; the person
    // then stays on the form and sees no success message.
    if (!(await write(tellRefusal, () => withId(ad, (id) => createReachAd({ id, ...ad }))))) return;
    toast('Ad submitted — we’ll review it shortly', 'success');
    leave('/(app)/ads');
  }

  return (
    <Column gap="l" style={layout.form}>
      <ChipChoice label="WHAT ARE YOU PROMOTING?" options={KINDS} value={kind} onChange={setKind} />
      <CoverPicker
        onUploading={setUploading}
        label="PHOTO (OPTIONAL)"
        icon="image-outline"
        value={photo}
        onChange={setPhoto}
      />
      <TextField
        label="TITLE"
        placeholder={kind === 'service' ? 'e.g. Home plumbing repairs' : 'e.g. Handmade leather sandals'}
        maxLength={80}
        value={title}
        onChangeText={setTitle}
      />
      <TextField
        multiline
        label="DESCRIPTION"
        placeholder="What makes it great? Where are you based?"
        maxLength={500}
        value={body}
        onChangeText={setBody}
      />
      <TextField
        label="PRICE"
        placeholder="e.g. $25 or From $10"
        maxLength={40}
        value={price}
        onChangeText={setPrice}
      />
      <ShopLinkField settings={settings} value={linkText} onChange={setLinkText} />
      <ReachChoice settings={settings} budget={budget} reach={reach} onChange={setReach} />
      <Notice
        icon="wallet-outline"
        tone={shortfall ? 'warning' : 'accent'}
        title={`Ad budget: ${budget.toLocaleString()} people${budget ? ` (≈ ${usdFor(budget, settings)})` : ''}`}
        text={
          shortfall
            ? `${shortfall.toLocaleString()} more people needed (≈ ${usdFor(shortfall, settings)})`
            : 'Enough for this ad.'
        }
      />
      <Button
        kind={shortfall ? 'cancel' : 'primary'}
        label={`Submit ad · reach ${people} people`}
        disabled={isUploading}
        busy={busy}
        onPress={submit}
      />
      <Words kind="caption" center>
        Ads are reviewed before they go live and are always labelled “Ad”. Unused reach is refunded to your
        budget.
      </Words>
    </Column>
  );
}

function ShopLinkField({
  settings,
  value,
  onChange,
}: {
  settings: AdSettings;
  value: string;
  onChange: (text: string) => void;
}) {
  const signUp = settings.shop_signup_url;
  // The bare host for the labels: the scheme is removed, then everything from the first slash,
  // question mark or hash. It is undefined without a sign-up address, and the texts below leave it
  // out then.
  const host = signUp?.replace(/^https?:\/\//i, '').split(/[/?#]/)[0];

  async function paste() {
    const text = (await pasteText()).trim();
    // Cut to 300 to match the field's `maxLength`, which limits typing and not a value set from
    // code. A clipboard with nothing but spaces counts as empty and leaves the field as it was.
    if (text) onChange(text.slice(0, 300));
    else toast('Copy your shop link first');
  }

  // `false` without a sign-up address, which React renders as nothing.
  const register = !!signUp && (
    <Button
      small
      kind="secondary"
      icon="open-outline"
      label={`Register on ${host}`}
      onPress={() => Linking.openURL(signUp).catch(() => toastFailure('Could not open Kavendo'))}
    />
  );
  return (
    <Column gap="s">
      <Line style={styles.link}>
        <TextField
          label={settings.require_shop_domain ? 'SHOP LINK' : 'SHOP LINK (OPTIONAL)'}
          placeholder="Your Kavendo shop link"
          keyboardType="url"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={300}
          value={value}
          onChangeText={onChange}
          style={layout.share}
        />
        <Button kind="secondary" icon="clipboard-outline" label="Paste" onPress={paste} />
      </Line>
      <Notice
        icon="storefront-outline"
        tone="muted"
        title="No online shop yet? Use Kavendo"
        text={[
          `1. Register free on Kavendo${host ? ` (${host})` : ''} and set up your shop`,
          '2. Copy your shop link',
          '3. Paste it here — buyers can order straight from your ad',
        ].join('\n')}
      />
      {register}
      <Words kind="caption">People can always message you from the ad too.</Words>
    </Column>
  );
}

function ReachChoice(props: {
  settings: AdSettings;
  budget: number;
  reach: number;
  onChange: (reach: number) => void;
}) {
  const { settings, budget, reach, onChange } = props;
  const choices = reachChoices(settings.min_reach);
  const options = choices.map((value) => ({
    value,
    label: `${value.toLocaleString()} · ${usdFor(value, settings)}`,
  }));
  // Offers the whole budget as one more choice when it is above the minimum and not listed
  // already. With a minimum of 1,000 and a budget of 3,700 that no choice matches, it adds a chip
  // for 3,700, which leaves a shortfall of 0. The `includes` test prevents two chips with the same
  // value.
  if (budget > settings.min_reach && !choices.includes(budget))
    options.push({ value: budget, label: `All ${budget.toLocaleString()} · my budget` });
  return (
    <Column gap="s">
      <ChipChoice
        label="HOW MANY PEOPLE SHOULD SEE IT?"
        options={options}
        value={reach}
        onChange={onChange}
      />
      <Words kind="caption">
        {`${usdFor(1000, settings)} per 1,000 people. Each person counts once — the ad runs until ${reach.toLocaleString()} different people have seen it.`}
      </Words>
    </Column>
  );
}

const styles = StyleSheet.create({ link: { alignItems: 'flex-end' } });
