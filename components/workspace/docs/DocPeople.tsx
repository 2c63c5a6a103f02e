/*
 * Lists a document's owner and collaborators with what each may do, and offers changes according
 * to the reader's role. The owner gets controls beside each person and the tools below the list;
 * others see permissions as text and can leave. Changes to collaborators hand load to the write as
 * its reload, because the rows are drawn from the doc prop and not from a copy kept here. Leaving
 * and deleting end in onGone instead, as there is no document left to show.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip, ChipChoice } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { ChatPicker } from '@/components/ui/pickers/ChatPicker';
import { PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Face } from '@/components/workspace/common/Face';
import { usePeople } from '@/components/workspace/common/usePeople';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useMyUserId } from '@/lib/user/session';
import { sendText } from '@/queries/chat/messageUser';
import type { UserBrief } from '@/queries/people/people';
import {
  addCollaborator,
  type DocPermission,
  deleteLiveDoc,
  docLink,
  type LiveDocRow,
  removeCollaborator,
  setCollaboratorPermission,
} from '@/queries/workspace/docs';

/**
 * Without `as const` the values would widen to string and no longer fit DocPermission.
 */
const PERMISSIONS = [
  { value: 'edit', label: 'Can edit' },
  { value: 'view', label: 'View only' },
] as const;

interface DocPeopleProps {
  doc: LiveDocRow;
  /** As last saved. */
  title: string;
  load: Load<LiveDocRow | null>;
  /** The document was deleted or left. */
  onGone: () => void;
  onClose: () => void;
}

/** Who has a document, and for its owner all that decides it. */
export function DocPeople(props: DocPeopleProps) {
  const { doc, load, onGone, onClose } = props;
  // The `!` relies on someone being signed in; confirmLeave sends this id as the one to remove.
  const me = useMyUserId()!;
  const people = usePeople(everybodyOn(doc), 'Someone');
  const { write } = useWrite();
  const isOwner = doc.role === 'owner';

  // Written on the press without a question, since the other chip sets it back. The person's id is
  // the key, so writes for two people carry different keys.
  const setPerm = (userId: string, permission: DocPermission) =>
    write('Could not change it', () => setCollaboratorPermission(doc.id, userId, permission), {
      key: userId,
      reload: load,
    });

  // Asks first, as the person loses access. The write isn't awaited because nothing here depends
  // on its end.
  async function remove(userId: string) {
    if (
      await confirmDestructive(
        `Remove ${people.nameOf(userId)}?`,
        'They will no longer see this document.',
        'Remove',
      )
    )
      write('Could not remove them', () => removeCollaborator(doc.id, userId), { key: userId, reload: load });
  }

  // Leaving is the same call that the owner uses to remove others, here with one's own id. After a
  // write that gives nothing back onGone is not called, so the document stays open.
  async function confirmLeave() {
    if (!(await confirmDestructive('Leave this document?', 'You will no longer see it.', 'Leave'))) return;
    if (await write('Could not leave', () => removeCollaborator(doc.id, me))) onGone();
  }

  // Serves the owner and the collaborators alike. Someone whose details aren't there still gets a
  // row, with "Someone" as the name.
  const person = (id: string) => (
    <Line grow gap="m">
      <Face person={people.get(id)} size={34} />
      <Words numberOfLines={2} style={styles.name}>
        {people.nameOf(id)}
      </Words>
    </Line>
  );
  // The owner comes from owner_id and gets a pill in place of controls, so this row offers no way
  // to change or remove them.
  return (
    <SheetBody title="People" onClose={onClose}>
      <Line>
        {person(doc.owner_id)}
        <Pill label="Owner" />
      </Line>
      {doc.collaborators.map(({ user_id: id, permission }) => (
        <Line key={id}>
          {person(id)}
          {isOwner ? (
            <>
              <Chip label="Can edit" chosen={permission === 'edit'} onPress={() => setPerm(id, 'edit')} />
              <Chip label="View" chosen={permission === 'view'} onPress={() => setPerm(id, 'view')} />
              <IconButton icon="close" label={`Remove ${people.nameOf(id)}`} onPress={() => remove(id)} />
            </>
          ) : (
            <Words kind="muted">{permission === 'edit' ? 'Can edit' : 'View only'}</Words>
          )}
        </Line>
      ))}
      {isOwner ? (
        <OwnerTools {...props} />
      ) : (
        <Button label="Leave document" kind="danger" icon="exit-outline" onPress={confirmLeave} />
      )}
    </SheetBody>
  );
}

/**
 * Used twice: for the ids whose names are needed, and for those the picker leaves out, so that
 * nobody who already has the document is offered again.
 */
const everybodyOn = (doc: LiveDocRow) => [doc.owner_id, ...doc.collaborators.map(({ user_id }) => user_id)];

/**
 * Rendered for the owner alone, which is why sendLink can give owner_id as the sender.
 */
function OwnerTools({ doc, title, load, onGone }: DocPeopleProps) {
  const { write } = useWrite();
  const withId = useNewId();
  const [permission, setPermission] = useState<DocPermission>('edit');
  // One state for both pickers, so they can't be open together.
  const [picker, setPicker] = useState<'person' | 'chat' | null>(null);
  const closePicker = () => setPicker(null);

  // Takes the permission chosen in the chips before the picker was opened. The picker closes
  // without waiting for the write.
  function addPerson({ id }: UserBrief) {
    closePicker();
    write('Could not add them', () => addCollaborator(doc.id, id, permission), { key: id, reload: load });
  }

  // Unlike addPerson, this keeps the picker open until the message is sent, so a chat can be
  // picked again after a failure.
  async function sendLink(chat: { id: string }) {
    const text = `Document "${title}": ${docLink(doc.id)}`;
    // The chat and the text together go to withId, so the same link for another chat, or under a
    // changed title, is a different value to it.
    const send = () => withId([chat.id, text], (id) => sendText(chat.id, doc.owner_id, text, id));
    if (!(await write('Could not send it', send))) return;
    closePicker();
    // Sending the link adds no collaborator, so the owner is reminded that the receivers may not
    // be able to open it.
    showAlert('Sent', 'Only people you added to the document can open it.');
  }

  // Only after the delete has worked does onGone run, which takes the reader away from the
  // document.
  async function confirmDelete() {
    if (
      !(await confirmDestructive(
        'Delete this document?',
        'It is deleted for everyone, with its history and whiteboard.',
      ))
    )
      return;
    if (await write('Could not delete it', () => deleteLiveDoc(doc.id))) onGone();
  }

  return (
    <>
      <SectionLabel>Add someone</SectionLabel>
      <ChipChoice options={PERMISSIONS} value={permission} onChange={setPermission} />
      <Button label="Add a person" icon="person-add-outline" onPress={() => setPicker('person')} />
      <Button
        label="Send link to a chat"
        kind="secondary"
        icon="paper-plane-outline"
        onPress={() => setPicker('chat')}
      />
      <Button label="Delete document" kind="danger" icon="trash-outline" onPress={confirmDelete} />
      <PeoplePicker
        visible={picker === 'person'}
        title={permission === 'edit' ? 'Add an editor' : 'Add a viewer'}
        excludeIds={everybodyOn(doc)}
        onPick={addPerson}
        onClose={closePicker}
      />
      <ChatPicker visible={picker === 'chat'} title="Send link to…" onPick={sendLink} onClose={closePicker} />
    </>
  );
}

const styles = StyleSheet.create({ name: { flex: 1, fontWeight: '500' } });
