/*
 * Builds a poll or a quiz from one `PollForm` object that the modal owns. `Options` and `Settings`
 * hold no form state: they read the object and send patches back through `change`. On each render
 * `readPollForm` works out the options to send and whether the form may go, and `create` passes
 * those options with `pollSettings(form)` to `onCreate`. Quiz mode is a single flag in the form
 * that decides on the title, the answer circles, the explanation and which switches are on show.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { FormLabel, FormModal } from '@/components/ui/FormModal';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { touch } from '@/lib/look/a11y';
import { space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { MAX_POLL_OPTIONS, type PollSettings } from '@/queries/interactive/polls';
import {
  CLOSING_TIMES,
  EMPTY_POLL,
  type PollForm,
  pollSettings,
  readPollForm,
  withoutOption,
} from './pollForm';

interface CreatePollModalProps {
  visible: boolean;
  onClose: () => void;
  /** `false` keeps what was written for another try. */
  onCreate: (question: string, options: string[], settings: PollSettings) => unknown;
}

/** The form for a poll or a quiz. */
export function CreatePollModal({ visible, onClose, onCreate }: CreatePollModalProps) {
  const [form, setForm] = useState(EMPTY_POLL);
  const { write, busy: sending } = useWrite();
  // Merges into the newest state, so a part can send just the fields it changes and the rest keep
  // their values.
  const change = (patch: Partial<PollForm>) => setForm((now) => ({ ...now, ...patch }));
  // Worked out anew instead of kept in state, so it can't fall behind the form. These `options`
  // are the ones that get sent; `form.options` holds the rows as typed.
  const { options, hasDuplicates, needsAnswer, canSend } = readPollForm(form);
  const { quiz } = form;

  const create = async () => {
    if (!canSend) return;
    const sent = await write("Couldn't send the poll", async () =>
      onCreate(form.question.trim(), options, pollSettings(form)),
    );
    // The form empties only after a finished write whose value isn't exactly `false`; an
    // `onCreate` that returns nothing counts as sent.
    if (sent && sent.value !== false) setForm(EMPTY_POLL);
  };
  // Closing throws the draft away, so the next opening starts with an empty poll.
  const cancel = () => {
    setForm(EMPTY_POLL);
    onClose();
  };

  // The order matters: a running send wins over the rest. The missing answer is named only once
  // there are two options to choose from, so a quiz with a single one still reads 'Send quiz'.
  const label = () => {
    if (sending) return 'Sending…';
    if (needsAnswer && options.length >= 2) return 'Pick the correct answer';
    return quiz ? 'Send quiz' : 'Send poll';
  };

  return (
    <FormModal
      visible={visible}
      title={quiz ? 'New quiz' : 'New poll'}
      onClose={cancel}
      busy={sending}
      footer={<Button label={label()} onPress={create} disabled={!canSend || sending} />}
    >
      <FormLabel text="Question" />
      <TextField
        autoFocus
        multiline
        value={form.question}
        onChangeText={(question) => change({ question })}
        placeholder="What do you want to ask?"
        maxLength={300}
      />

      <Options form={form} change={change} hasDuplicates={hasDuplicates} />

      {quiz && (
        <>
          <FormLabel text="Explanation (optional)" />
          <TextField
            multiline
            value={form.explanation}
            onChangeText={(explanation) => change({ explanation })}
            placeholder="Shown after people answer"
            maxLength={200}
          />
        </>
      )}

      <Settings form={form} change={change} />

      <FormLabel text="Close automatically" />
      <ChipChoice
        options={CLOSING_TIMES}
        value={form.closeAfter}
        onChange={(closeAfter) => change({ closeAfter })}
      />
    </FormModal>
  );
}

interface PartProps {
  form: PollForm;
  /**
   * A patch replaces whole fields: a new `options` array has to bring along the rows that stay.
   */
  change: (patch: Partial<PollForm>) => void;
}

/**
 * Rows have no ids, so the index serves as key and as `correctRow`. Removing one shifts those
 * after it: with `correctRow` 3, taking out row 1 puts the same answer in row 2, so
 * `withoutOption` is given the whole form and not just the list. The remove buttons vanish at two
 * rows, the add button at `MAX_POLL_OPTIONS`; blank rows count for both.
 */
function Options({ form, change, hasDuplicates }: PartProps & { hasDuplicates: boolean }) {
  const colors = useSurfaceColors();
  const { quiz } = form;
  return (
    <>
      <FormLabel text="Options" />
      {quiz && (
        <Text style={[type.small, styles.help, { color: colors.muted }]}>
          Tap the circle next to the correct answer.
        </Text>
      )}
      {form.options.map((text, row) => (
        <View key={row} style={styles.option}>
          {quiz && (
            <Pressable
              onPress={() => change({ correctRow: row })}
              hitSlop={touch(8)}
              accessibilityRole="radio"
              accessibilityLabel={`Mark option ${row + 1} as the correct answer`}
              aria-checked={form.correctRow === row}
            >
              <Ionicons
                name={form.correctRow === row ? 'checkmark-circle' : 'ellipse-outline'}
                size={26}
                color={form.correctRow === row ? theme.online : colors.muted}
              />
            </Pressable>
          )}
          <TextField
            value={text}
            onChangeText={(next) => change({ options: form.options.with(row, next) })}
            placeholder={`Option ${row + 1}`}
            maxLength={100}
            style={styles.fill}
          />
          {form.options.length > 2 && (
            <IconButton
              icon="close-circle"
              label={`Remove option ${row + 1}`}
              size={23}
              color={colors.muted}
              onPress={() => change(withoutOption(form, row))}
            />
          )}
        </View>
      ))}
      {hasDuplicates && (
        <Text accessibilityLiveRegion="polite" style={[type.small, styles.help, { color: theme.danger }]}>
          Each option must be different.
        </Text>
      )}
      {form.options.length < MAX_POLL_OPTIONS && (
        <Button
          kind="secondary"
          icon="add"
          label="Add option"
          onPress={() => change({ options: [...form.options, ''] })}
        />
      )}
    </>
  );
}

/**
 * Quiz mode hides three switches but leaves their values in the form, so turning it off brings
 * them back as they were set. The note under the hidden results appears only without a closing
 * time, when the results wait for the poll to be closed by hand.
 */
function Settings({ form, change }: PartProps) {
  const { quiz } = form;
  return (
    <Section title="Settings">
      <Row
        icon="eye-off-outline"
        title="Anonymous voting"
        on={form.anonymous}
        onChange={(anonymous) => change({ anonymous })}
      />
      <Row
        icon="school-outline"
        title="Quiz mode"
        subtitle="One correct answer. People see it after they answer and can't change it."
        on={quiz}
        onChange={(on) => change({ quiz: on })}
      />
      {!quiz && (
        <Row
          icon="checkbox-outline"
          title="Multiple answers"
          on={form.multi}
          onChange={(multi) => change({ multi })}
        />
      )}
      {!quiz && (
        <Row
          icon="add-circle-outline"
          title="Members can add options"
          on={form.addOptions}
          onChange={(addOptions) => change({ addOptions })}
        />
      )}
      {!quiz && (
        <Row
          icon="swap-horizontal"
          title="Allow changing vote"
          on={form.revote}
          onChange={(revote) => change({ revote })}
        />
      )}
      <Row
        icon="lock-closed-outline"
        title="Hide results until the poll closes"
        subtitle={form.hideResults && !form.closeAfter ? 'Results show when you close the poll.' : undefined}
        on={form.hideResults}
        onChange={(hideResults) => change({ hideResults })}
      />
    </Section>
  );
}

/**
 * `help` spaces the quiz hint and the warning about equal options alike. `fill` gives the text
 * field the width that the circle and the remove button leave.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  help: { marginBottom: space.s },
  option: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: space.s },
});
