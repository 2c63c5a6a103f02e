/*
 * Lists a bot's slash commands and edits them in a sheet. BotCommands keeps the command being
 * edited, or null when the sheet is closed, and CommandForm works on a draft of it. Saving and
 * deleting write to the backend, reload the parent's data and close the sheet only on success. The
 * list is therefore never changed here directly.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { SheetBody } from '@/components/ui/FormSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { type BotCommandRow, COMMAND_RE, deleteBotCommand, saveBotCommand } from '@/queries/assistant/bots';
import { Explanation } from './Explanation';
import { plainWord } from './words';

interface Props {
  botId: string;
  commands: BotCommandRow[];
  /**
   * Reads the parent's commands again after a save or a delete.
   */
  reload: Pick<Load<unknown>, 'reload'>;
}

/**
 * A command that may not be stored yet: a missing id marks a new one, and the form relies on that
 * throughout.
 */
type Edited = Omit<BotCommandRow, 'id'> & { id?: string };

export function BotCommands(props: Props) {
  const { accent } = useSurfaceColors();
  // Doubles as the sheet's open state and its subject.
  const [edited, setEdited] = useState<Edited | null>(null);
  const close = () => setEdited(null);
  // Tapping a row opens that stored entry, while the last row opens a blank one without an id.
  // Both go through the same form.
  return (
    <>
      <Section
        title="Commands"
        footer="/help lists your commands by itself. In a reply, {name} becomes the name of whoever asked."
      >
        {!props.commands.length && (
          <Explanation text="No commands yet. Add one, like /rules, and the bot replies with your text when someone sends it in a chat." />
        )}
        {props.commands.map((entry) => (
          <Row
            key={entry.id}
            title={`/${entry.command}`}
            titleColor={accent}
            subtitle={entry.description}
            onPress={() => setEdited(entry)}
          >
            <Words numberOfLines={2}>{entry.reply}</Words>
          </Row>
        ))}
        <Row
          icon="add-circle-outline"
          title="Add a command"
          titleColor={accent}
          accessory={null}
          onPress={() => setEdited({ command: '', description: null, reply: '' })}
        />
      </Section>
      <EditorSheet subject={edited} onClose={close}>
        {(stored) => <CommandForm {...props} stored={stored} onClose={close} />}
      </EditorSheet>
    </>
  );
}

/**
 * Edits one command. Closing without saving discards the draft, and the stored entry stays as it
 * was.
 */
function CommandForm({
  botId,
  commands,
  reload,
  stored,
  onClose,
}: Props & { stored: Edited; onClose: () => void }) {
  // Typing changes only this draft; stored keeps the values from the opening.
  const [draft, set] = useDraft(stored);
  // As at the opening: a new command isn't its own duplicate between saving and closing.
  const [others] = useState(commands.filter(({ id }) => id !== stored.id));
  const { write, busy } = useWrite();
  const withId = useNewId();
  // The command's own entry isn't among the others, so it can be saved under its old name. With
  // rules and help present, editing rules and typing help is a duplicate, while leaving rules
  // isn't.
  const isDuplicate = others.some(({ command }) => command === draft.command);
  // A reply of only spaces is refused, but trimming serves just this test: the draft is saved as
  // typed. The busy check keeps a second save from starting while one is running.
  const canSave = COMMAND_RE.test(draft.command) && !!draft.reply.trim() && !isDuplicate && !busy;

  // A failed save leaves the sheet open with the draft intact, so nothing has to be typed again.
  async function save() {
    if (
      await write(
        'Could not save the command',
        () => withId(draft, async (newId) => saveBotCommand(botId, draft, newId)),
        { reload },
      )
    )
      onClose();
  }

  // Takes the id as an argument because stored.id is optional; the delete button is shown only
  // when there is one.
  async function remove(id: string) {
    // Names the stored command, not the draft, so a half-typed rename doesn't change what the
    // question refers to.
    if (!(await confirmDestructive(`Delete /${stored.command}?`))) return;
    if (await write('Could not delete', () => deleteBotCommand(id), { reload })) onClose();
  }

  // Decides between editing and creating: the title, the delete button and whether the command
  // field takes focus on opening.
  const { id } = stored;
  // The slash is only drawn before the field and isn't part of the stored command. Typed text
  // passes through plainWord before it reaches the draft, so the duplicate and pattern checks see
  // the converted form. A null description is shown as an empty field and becomes a string once it
  // is edited.
  return (
    <SheetBody
      title={id ? 'Edit command' : 'New command'}
      onClose={onClose}
      footer={
        <>
          <Button label="Save command" disabled={!canSave} onPress={save} />
          {!!id && <Button label="Delete command" kind="danger" onPress={() => remove(id)} />}
        </>
      }
    >
      <TextField
        label="Command"
        placeholder="rules"
        start={
          <Words kind="title" tone="accent">
            /
          </Words>
        }
        autoFocus={!id}
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={32}
        error={isDuplicate ? 'That command already exists.' : null}
        value={draft.command}
        onChangeText={(typed) => set({ command: plainWord(typed) })}
      />
      <TextField
        label="Short description (shown in /help)"
        placeholder="Group rules"
        maxLength={80}
        value={draft.description ?? ''}
        onChangeText={(description) => set({ description })}
      />
      <TextField
        label="Reply"
        placeholder="Hi {name}! Be kind, no spam, and have fun."
        multiline
        maxLength={2000}
        value={draft.reply}
        onChangeText={(reply) => set({ reply })}
      />
    </SheetBody>
  );
}
