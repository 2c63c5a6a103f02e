/*
 * Lists facts and settings that concern the viewer and one other person, such as shared media, a
 * note, group muting and the phone number. The direct chat and the note are loaded here under keys
 * that hold both ids; the rest comes with `person`. Facts without a value get no row, whereas the
 * note row stays and changes its wording with the state of its load.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { muteUser, unmuteUser } from '@/lib/chat/mutedMembers';
import { saveToPhoneContacts } from '@/lib/device/saveToPhoneContacts';
import { showAlert } from '@/lib/feedback/alerts';
import { formatInboxTime } from '@/lib/time/time';
import { platformName } from '@/platform/device';
import { findExistingDM } from '@/queries/chat/conversations';
import { getContactNote, setContactNote } from '@/queries/people/contactNotes';
import { type ChangePerson, nameOfPerson, type Person } from './loadPerson';

/**
 * Any other non-empty value is shown as Nobody, and a missing one hides the row.
 */
const ACCEPTS: Record<string, string> = { everyone: 'Everyone', contacts_only: 'Contacts only' };

/** What there is between this person and me. */
export function PersonRows({ person, change }: { person: Person; change: ChangePerson }) {
  const { me, profile, mutedInGroups: muted } = person;
  const { id, username, phone, last_seen, who_can_message } = profile;
  const name = nameOfPerson(person);
  // Undefined until the lookup answers, so the shared media row appears only once a chat has been
  // found.
  const chatId = useLoad(['direct-chat', me, id], () => findExistingDM(me, id)).data;

  // The person is patched after the call has finished, unlike the follow and like buttons, which
  // show their change first.
  async function toggleMuted() {
    await (muted ? unmuteUser(id) : muteUser(id));
    change(() => ({ mutedInGroups: !muted }));
  }

  async function saveContact() {
    const saved = await saveToPhoneContacts({ name, phone, username, userId: id });
    if (!saved) showAlert('Could not save', 'Allow Vantiro to use your contacts, then try again.');
  }

  return (
    <Section>
      {!!chatId && (
        <Row
          icon="images-outline"
          title="Shared media"
          onPress={() =>
            router.push({ pathname: '/(app)/shared-media/[id]', params: { id: chatId, title: name } })
          }
        />
      )}
      <NoteRow me={me} id={id} name={name} />
      {!!last_seen && <Row icon="time-outline" title="Last seen" value={formatInboxTime(last_seen)} />}
      {!!who_can_message && (
        <Row
          icon="shield-checkmark-outline"
          title="Accepts messages from"
          value={ACCEPTS[who_can_message] ?? 'Nobody'}
        />
      )}
      <Row
        icon={muted ? 'volume-mute' : 'volume-mute-outline'}
        title={muted ? 'Their messages are hidden in group chats' : 'Hide their messages in group chats'}
        on={muted}
        onChange={toggleMuted}
      />
      {!!phone && <Row icon="call-outline" title="Phone" value={phone} />}
      {/* A browser has no address book. */}
      {platformName !== 'web' && (
        <Row icon="person-add-outline" title="Save to phone contacts" onPress={saveContact} />
      )}
    </Section>
  );
}

/** A note that wasn't read can't be edited: the new one would replace it. */
function NoteRow({ me, id, name }: { me: string; id: string; name: string }) {
  const stored = useLoad(['contact-note', me, id], () => getContactNote(me, id));
  const { write } = useWrite();
  const [noting, setNoting] = useState(false);
  // Undefined means not read yet, null means there is no note, and text is the note itself. The
  // row is disabled in the first case and offers to add one in the second.
  const note = stored.data;

  // Clearing comes here too, as an empty text. It is sent as it is but kept locally as null, so
  // that the row says "Add a note" again. When the write fails, the prompt stays open and the
  // loaded note is untouched.
  async function saveNote(text: string) {
    if (!(await write('Could not save the note', () => setContactNote(me, id, text)))) return;
    stored.change(() => text || null);
    setNoting(false);
  }

  // Both must hold: an error while a note is present keeps that note on screen.
  if (note === undefined && stored.error)
    return (
      <Row
        icon="document-text-outline"
        title="Could not load your note"
        value="Try again"
        onPress={stored.reload}
      />
    );
  return (
    <>
      <Row
        icon="document-text-outline"
        title={note ?? 'Add a note'}
        subtitle={note && 'Your note · only you can see it'}
        accessibilityLabel={note ? 'Edit your note' : 'Add a note'}
        disabled={note === undefined}
        onPress={() => setNoting(true)}
      />
      <TextPromptModal
        visible={noting}
        title={note ? 'Edit note' : 'Add a note'}
        message={`Only you can see this note about ${name}.`}
        initialValue={note ?? ''}
        placeholder="Where you met, what they like…"
        maxLength={1000}
        multiline
        clearLabel={note ? 'Remove note' : undefined}
        onSubmit={saveNote}
        onClear={() => saveNote('')}
        onClose={() => setNoting(false)}
      />
    </>
  );
}
