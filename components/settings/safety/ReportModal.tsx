/*
 * Shows a sheet in which the user picks a reason, may add details and sends a report. The choice
 * and the text are local state; the target, the reporter and the excerpt come from the caller.
 * Success clears the form, closes the sheet and then shows a thank-you, while failure leaves
 * everything as typed for another try.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip } from '@/components/ui/Chip';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { REPORT_CATEGORIES, type ReportTarget, submitReport } from '@/queries/settings/safety';

interface ReportModalProps {
  visible: boolean;
  /**
   * Runs after a successful report and when the user dismisses the sheet. Visibility belongs to
   * the caller, who has to set `visible` to false in response.
   */
  onClose: () => void;
  reporterId: string;
  target: ReportTarget;
  /** What is reported, in the title: "message". */
  targetLabel: string;
  /** Goes along with the report. */
  excerpt?: string;
}

/** Tells the team about a person, a message or a chat. */
export function ReportModal(props: ReportModalProps) {
  const { visible, onClose, reporterId, target, targetLabel, excerpt } = props;
  const colors = useSurfaceColors();
  // Null means no reason picked yet, which keeps the submit button disabled.
  const [category, setCategory] = useState<string | null>(null);
  const [details, setDetails] = useState('');
  const { write, busy: sending } = useWrite();
  const withId = useNewId();

  async function submit() {
    // The disabled button already covers this case; the check also narrows `category` to a string
    // for the call below.
    if (!category) return;
    // Details are trimmed, and blank text is sent as null: "  " becomes null and " spam " becomes
    // "spam".
    const report = () =>
      withId([category, target, details], (id) =>
        submitReport(reporterId, category, target, details.trim() || null, excerpt, id),
      );
    // Stopping here on failure is what keeps the form filled in and the sheet open.
    if (!(await write('Could not report', report))) return;
    // State lasts as long as the component is mounted, not as long as the sheet is visible.
    // Without this reset, the next opening could start with the old choice and text.
    setCategory(null);
    setDetails('');
    onClose();
    showAlert('Report received', 'Thanks — our team will review this.');
  }

  // Dismissal is ignored while a report is being sent. With taps "handled", a chip or button
  // reacts at once even when the keyboard is open, where the default would spend the first tap on
  // closing it.
  return (
    <Sheet visible={visible} onClose={() => !sending && onClose()}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          {`Report ${targetLabel}`}
        </Text>
        {!!excerpt && (
          <View style={[styles.quote, { backgroundColor: colors.field, borderLeftColor: colors.accent }]}>
            <Text numberOfLines={3} style={[type.body, { color: colors.text }]}>
              {excerpt}
            </Text>
            <Text style={[type.caption, { color: colors.muted }]}>This is sent with your report.</Text>
          </View>
        )}
        <Text style={[type.body, { color: colors.subtle }]}>Why are you reporting this?</Text>
        <View style={styles.chips} accessibilityRole="radiogroup">
          {REPORT_CATEGORIES.map(([key, label]) => (
            <Chip key={key} label={label} chosen={key === category} onPress={() => setCategory(key)} />
          ))}
        </View>
        <TextField
          value={details}
          onChangeText={setDetails}
          placeholder="Add details (optional)"
          accessibilityLabel="Details"
          maxLength={500}
          multiline
        />
        <Button
          kind="destructive"
          label={sending ? 'Sending…' : 'Submit report'}
          disabled={!category || sending}
          onPress={submit}
        />
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: space.l, gap: space.m },
  title: { ...type.title, fontWeight: '700' },
  quote: { borderLeftWidth: 3, borderRadius: radius.s, padding: space.m, gap: space.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
});
