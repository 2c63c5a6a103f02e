/*
 * Two sheet forms, one for the poll and one for the question of a story draft. Each copies the
 * sticker it is given into its own state on mounting, so typing changes nothing outside until
 * `onSave` hands over a checked value. With `null` the form starts from defaults and its save
 * button says "Add" instead of "Save". Neither form closes itself after saving; that is left to
 * the parent.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { checkPoll, type PollDraft } from './storyDraft';

interface EditorProps<Sticker> {
  sticker: Sticker | null;
  onSave: (sticker: Sticker) => void;
  onClose: () => void;
}

/**
 * Only the first two fields have an example. The third and fourth fall back to "Option 3" and
 * "Option 4".
 */
const EXAMPLES = ['e.g. Yes', 'e.g. No'];

export function PollEditor({ sticker, onSave, onClose }: EditorProps<PollDraft>) {
  const [question, setQuestion] = useState(sticker?.question ?? '');
  const [options, setOptions] = useState(sticker?.options ?? ['', '']);

  function save() {
    // The checked poll is saved, not the raw fields: `checkPoll` trims the texts and drops blank
    // options, so "Yes", an empty field and " No" are saved as "Yes" and "No". On a fault the
    // sheet keeps what was typed.
    const checked = checkPoll({ question, options });
    if ('fault' in checked) showAlert(...checked.fault);
    else onSave(checked.poll);
  }

  return (
    <SheetBody
      title="Poll sticker"
      saveLabel={sticker ? 'Save poll' : 'Add poll'}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        autoFocus
        placeholder="Ask a question"
        maxLength={120}
        value={question}
        onChangeText={setQuestion}
      />
      {options.map((option, place) => (
        <TextField
          key={place}
          placeholder={EXAMPLES[place] ?? `Option ${place + 1}`}
          maxLength={40}
          value={option}
          onChangeText={(text) => setOptions(options.map((old, at) => (at === place ? text : old)))}
          end={
            options.length > 2 && (
              <IconButton
                icon="close-circle"
                label="Remove option"
                onPress={() => setOptions(options.filter((_, at) => at !== place))}
              />
            )
          }
        />
      ))}
      {options.length < 4 && (
        <Button
          small
          kind="link"
          icon="add"
          label="Add an option"
          onPress={() => setOptions([...options, ''])}
        />
      )}
      <Words kind="muted">Viewers vote once and see the results. You see who voted for what.</Words>
    </SheetBody>
  );
}

export function QuestionEditor({ sticker, onSave, onClose }: EditorProps<string>) {
  const [prompt, setPrompt] = useState(sticker ?? 'Ask me anything');
  // A prompt of nothing but spaces counts as empty and brings up the alert instead of being saved.
  const save = () =>
    prompt.trim() ? onSave(prompt.trim()) : showAlert('Add a question', 'What should people answer?');
  return (
    <SheetBody
      title="Question sticker"
      saveLabel={sticker ? 'Save question' : 'Add question'}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        autoFocus
        selectTextOnFocus
        placeholder="Ask me anything"
        maxLength={120}
        value={prompt}
        onChangeText={setPrompt}
        hint="Viewers type an answer. Only you see the answers, on your story’s views screen."
      />
    </SheetBody>
  );
}
