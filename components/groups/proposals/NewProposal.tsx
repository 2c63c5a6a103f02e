/*
 * Collects a question, optional details, two to ten options and a deadline, and creates a proposal
 * from them. The input lives in local state until the button is pressed, which a blank title
 * prevents. create then checks the options, works out the closing time and writes, and after a
 * success closes the sheet before handing the new id to the caller.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { FieldLabel, TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { createProposal } from '@/queries/groups/proposals';
import { faultOfOptions } from './voting';

const DAY_MS = 86_400_000;
const MOST_OPTIONS = 10;
/**
 * Hints for the first two fields; the third shows 'Option 3', and so on.
 */
const EXAMPLES = ['e.g. Yes', 'e.g. No'];
/**
 * Values are whole days counted from the moment of creation; 0 becomes a null closesAt in create.
 */
const VOTING_DEADLINES = [
  { value: 0, label: 'No deadline' },
  { value: 1, label: '1 day' },
  { value: 3, label: '3 days' },
  { value: 7, label: '1 week' },
];

/** The inside of the sheet in which a member puts a question to the vote. */
export function NewProposal(props: {
  communityId: string;
  me: string;
  onClose: () => void;
  onCreated: (id: string) => void;
}) {
  const { communityId, me, onClose, onCreated } = props;
  const [title, setTitle] = useState('');
  const [body, setBody] = useState('');
  // Starts with two fields and never drops below two, because the remove button is rendered only
  // above that number. The add button disappears at MOST_OPTIONS.
  const [options, setOptions] = useState(['', '']);
  const [days, setDays] = useState(0);
  const { write, busy } = useWrite();
  const withId = useNewId();

  const create = async () => {
    // Blank fields are fine as long as enough options are filled in: 'Yes', 'Yes!' and two blanks
    // pass. The array goes on as typed, so createProposal receives the blanks too.
    const fault = faultOfOptions(options);
    if (fault) return showAlert(...fault);
    // With 3 days this is 3 × 86,400,000 = 259,200,000 ms after the press, so time spent on the
    // form doesn't shorten the vote.
    const closesAt = days ? new Date(Date.now() + days * DAY_MS) : null;
    // withId gets days and not closesAt, which with a deadline differs at each press even if the
    // form hasn't changed.
    const made = await write('Could not create the proposal', () =>
      withId([title, body, options, days], (id) =>
        createProposal(communityId, me, { title, body, options, closesAt }, id),
      ),
    );
    // After a failure the sheet stays open with everything typed still in it.
    if (!made) return;
    onClose();
    onCreated(made.value.id);
  };

  return (
    <SheetBody
      title="New proposal"
      onClose={onClose}
      footer={
        <Button
          label="Create proposal"
          busy={busy}
          busyLabel="Creating…"
          disabled={!title.trim()}
          onPress={create}
        />
      }
    >
      <TextField
        value={title}
        onChangeText={setTitle}
        placeholder="What should we decide?"
        maxLength={160}
        autoFocus
      />
      <TextField
        value={body}
        onChangeText={setBody}
        placeholder="Details (optional)"
        maxLength={4000}
        multiline
      />
      <View>
        <FieldLabel text="Options" />
        <Column gap="s">
          {options.map((option, index) => (
            <Line key={index}>
              <TextField
                value={option}
                onChangeText={(text) =>
                  setOptions(options.map((old, place) => (place === index ? text : old)))
                }
                placeholder={EXAMPLES[index] ?? `Option ${index + 1}`}
                accessibilityLabel={`Option ${index + 1}`}
                maxLength={80}
                style={styles.option}
              />
              {options.length > 2 && (
                <IconButton
                  icon="close-circle"
                  label="Remove option"
                  onPress={() => setOptions(options.filter((_, place) => place !== index))}
                />
              )}
            </Line>
          ))}
          {options.length < MOST_OPTIONS && (
            <Button
              small
              kind="secondary"
              icon="add"
              label="Add an option"
              onPress={() => setOptions([...options, ''])}
              style={styles.add}
            />
          )}
        </Column>
      </View>
      <ChipChoice label="Voting ends" options={VOTING_DEADLINES} value={days} onChange={setDays} />
      <Words kind="muted">Everyone in the community gets one vote. Admins can close voting early.</Words>
    </SheetBody>
  );
}

const styles = StyleSheet.create({ option: { flex: 1 }, add: { alignSelf: 'flex-start' } });
