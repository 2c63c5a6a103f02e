/*
 * Draws the form for an invite link and turns the choices into one InviteLinkInput. The link
 * passed in only seeds the local state on the first render, so showing another link needs a fresh
 * mount. After that the chips and fields change that state, and nothing goes out until save hands
 * it to onSave. Expiry and usage limit each offer presets plus one extra choice: the present end
 * date, or a typed number.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip } from '@/components/ui/Chip';
import { Row } from '@/components/ui/Row';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { TextField } from '@/components/ui/TextField';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import { INVITE_LINK_NAME_MAX, type InviteLinkInput, type InviteLinkRow } from '@/queries/groups/invites';

const HOUR = 3_600_000;
/**
 * Marks the choice to leave the present expiry as it is. It can't collide with a real span, as
 * those are null or positive.
 */
const KEEP = -1;
/**
 * Times are milliseconds counted from saving, so 7 days is 168 * 3,600,000 = 604,800,000. Null
 * means no end.
 */
const SPANS: [label: string, time: number | null][] = [
  ['Never', null],
  ['1 hour', HOUR],
  ['1 day', 24 * HOUR],
  ['7 days', 168 * HOUR],
  ['30 days', 720 * HOUR],
];
const LIMITS = [null, 1, 10, 50, 100];
/**
 * The field lets six digits through, so a typed 999999 is lowered to 100,000 on saving.
 */
const HIGHEST_LIMIT = 100_000;

/** Makes a link, or changes one. `onSave` closes it once that has worked. */
export function LinkEditor(props: {
  link: InviteLinkRow | null;
  busy: boolean;
  onSave: (input: InviteLinkInput) => unknown;
  onClose: () => void;
}) {
  const { link, busy, onSave, onClose } = props;
  const colors = useSurfaceColors();
  const ends = link?.expires_at ?? null;
  const limit = link?.usage_limit ?? null;
  const [name, setName] = useState(link?.name ?? '');
  const [span, setSpan] = useState(ends ? KEEP : null);
  // A stored limit of 25 is no preset, so it starts in the text field and no chip is chosen; 10
  // chooses its chip and leaves the field empty. Null has to be in LIMITS, or a new link would
  // start with the text "null" in the field.
  const [chosenLimit, setChosenLimit] = useState(LIMITS.includes(limit) ? limit : null);
  const [otherLimit, setOtherLimit] = useState(LIMITS.includes(limit) ? '' : String(limit));
  const [approval, setApproval] = useState(link?.requires_approval ?? false);

  // A span is added to the time of saving, not of the tap on the chip, while KEEP sends the stored
  // end back unchanged. A typed number beats the chip, and a typed 0 becomes null, which is no
  // limit. The limit is sent even while approval hides its controls.
  const save = () =>
    onSave({
      name: name.trim() || null,
      expires_at: span === KEEP ? ends : span === null ? null : new Date(Date.now() + span).toISOString(),
      usage_limit: otherLimit ? Math.min(Number(otherLimit), HIGHEST_LIMIT) || null : chosenLimit,
      requires_approval: approval,
    });

  // The present end gets a chip of its own, so after trying another span one can still go back to
  // it.
  const spans: typeof SPANS = ends ? [[formatCalendarDate(new Date(ends)), KEEP], ...SPANS] : SPANS;
  return (
    <>
      <SheetTitle title={link ? 'Edit link' : 'New invite link'} />
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
        <TextField
          label="Name (only admins see it)"
          value={name}
          onChangeText={setName}
          maxLength={INVITE_LINK_NAME_MAX}
          placeholder="e.g. Instagram bio"
        />
        <Text style={[styles.label, { color: colors.subtle }]}>Expires after</Text>
        <View style={styles.chips} accessibilityRole="radiogroup">
          {spans.map(([label, time]) => (
            <Chip key={label} label={label} chosen={time === span} onPress={() => setSpan(time)} />
          ))}
        </View>
        <Row
          title="Request admin approval"
          subtitle="People who use this link send a request you approve in Join requests."
          on={approval}
          onChange={setApproval}
          style={styles.approval}
        />
        {!approval && (
          <>
            <Text style={[styles.label, { color: colors.subtle }]}>Number of uses</Text>
            <View style={styles.chips} accessibilityRole="radiogroup">
              {LIMITS.map((value) => (
                <Chip
                  key={value}
                  label={value === null ? 'No limit' : String(value)}
                  chosen={!otherLimit && value === chosenLimit}
                  onPress={() => {
                    setChosenLimit(value);
                    // Save prefers a typed number, so it has to be cleared for the tapped chip to
                    // count.
                    setOtherLimit('');
                  }}
                />
              ))}
              <TextField
                value={otherLimit}
                onChangeText={(text) => setOtherLimit(text.replace(/[^0-9]/g, '').slice(0, 6))}
                placeholder="Other"
                accessibilityLabel="Other number of uses"
                keyboardType="number-pad"
                style={styles.other}
              />
            </View>
          </>
        )}
        <View style={styles.buttons}>
          <Button kind="cancel" label="Cancel" disabled={busy} onPress={onClose} style={styles.half} />
          <Button label={link ? 'Save' : 'Create link'} busy={busy} onPress={save} style={styles.half} />
        </View>
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.l, gap: space.s },
  label: { ...type.small, fontWeight: '600', marginTop: space.s },
  chips: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s },
  other: { width: 96 },
  approval: { paddingHorizontal: 0 },
  buttons: { flexDirection: 'row', gap: space.s, marginTop: space.m },
  half: { flex: 1 },
});
