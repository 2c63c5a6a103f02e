/*
 * Lists the people a user can call or text on a hard day, and adds, edits and removes them. The
 * screen owns one load and hands it to the form, which reads it to spot duplicate names and has it
 * reload after a write. Contacts carry no id here: the name is the list key and what updates and
 * deletes go by, which is why the form refuses a name that is already listed. Calls and texts
 * leave the app through a `tel:` or `sms:` link.
 */
import { useState } from 'react';
import { Linking, StyleSheet } from 'react-native';
import { FormButtons } from '@/components/everyday/FormButtons';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { dotted, orNull } from '@/lib/text/words';
import {
  addCrisisContact,
  type CrisisContactRow,
  deleteCrisisContact,
  listCrisisContacts,
  updateCrisisContact,
} from '@/queries/everyday/wellness';

/** A "#" would end the number inside a link. */
const reach = (scheme: 'tel' | 'sms', phone: string) =>
  Linking.openURL(`${scheme}:${phone.replaceAll('#', '%23')}`).catch(() =>
    showAlert('Could not open', 'This device cannot make calls or send texts.'),
  );

export function CrisisContactsScreen() {
  const contacts = useLoad(['wellness', 'contacts'], listCrisisContacts);
  // Null already means that no sheet is open, so a blank form needs the separate value 'new'. The
  // sheet's child turns 'new' back into null, which is how the form knows it is adding.
  const [editing, setEditing] = useState<CrisisContactRow | 'new' | null>(null);
  const add = () => setEditing('new');
  const close = () => setEditing(null);

  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'Add a contact', onPress: add }} />
      <LoadedList
        load={contacts}
        failure="Could not load contacts"
        spaced
        keyOf={({ name }) => name}
        header={
          <Column style={styles.header}>
            <Notice
              tone="danger"
              text="If you or someone else is in danger right now, call your local emergency number."
            />
            <Words kind="muted">
              Keep a short list of people you trust for hard days. This list is private; nobody is told
              they're on it.
            </Words>
          </Column>
        }
        row={(contact) => <ContactCard contact={contact} onEdit={() => setEditing(contact)} />}
        empty={{
          icon: 'heart-outline',
          title: 'No one on your list yet',
          body: "Add a friend, family member or helpline you'd call when things feel heavy.",
          action: 'Add someone',
          onAction: add,
        }}
      />
      <EditorSheet subject={editing} onClose={close}>
        {(contact) => (
          <ContactForm contact={contact === 'new' ? null : contact} contacts={contacts} onClose={close} />
        )}
      </EditorSheet>
    </Screen>
  );
}

/**
 * The card itself opens the editor, while its two buttons text or call. `!!phone` turns a null or
 * empty number into plain false, so a contact without one gets no buttons instead of links that
 * lead nowhere.
 */
function ContactCard({
  contact: { name, phone, relationship },
  onEdit,
}: {
  contact: CrisisContactRow;
  onEdit: () => void;
}) {
  const colors = useSurfaceColors();
  return (
    <Card
      label={`Edit ${name}`}
      onPress={onEdit}
      actions={
        !!phone && (
          <>
            <IconButton
              icon="chatbubble"
              size={20}
              label={`Text ${name}`}
              color={colors.accent}
              onPress={() => reach('sms', phone)}
              style={[styles.reach, { backgroundColor: colors.tint }]}
            />
            <IconButton
              icon="call"
              size={20}
              label={`Call ${name}`}
              color={colors.success}
              onPress={() => reach('tel', phone)}
              style={[styles.reach, { backgroundColor: colors.successTint }]}
            />
          </>
        )
      }
    >
      <Words kind="title">{name}</Words>
      <Words kind="muted">{dotted(relationship, phone)}</Words>
    </Card>
  );
}

function ContactForm(props: {
  contact: CrisisContactRow | null;
  contacts: Load<CrisisContactRow[]>;
  onClose: () => void;
}) {
  const { contact, contacts, onClose } = props;
  // The fields edit a copy, so closing the sheet without saving leaves the listed row as it was.
  // Missing values start as '' because the inputs and the `trim` and `replace` calls below need
  // strings.
  const [draft, set] = useDraft({
    name: contact?.name ?? '',
    phone: contact?.phone ?? '',
    relationship: contact?.relationship ?? '',
  });
  const { write, busy } = useWrite();
  // Stands in as an empty list while the load has no data, so the code below can use `some` and
  // `length` without a check.
  const listed = contacts.data ?? [];

  async function save() {
    // Cleans what was typed before it is checked or stored. The number keeps digits, +, * and #,
    // so "(555) 010-22 #4" becomes "55501022#4"; the # stays here and is escaped only when a link
    // is made. Text with none of these characters ends up empty and is refused below.
    const fields = {
      name: draft.name.trim(),
      phone: draft.phone.replace(/[^\d+*#]/g, ''),
      relationship: orNull(draft.relationship),
    };
    if (!fields.phone)
      return showAlert('Add a number', 'A phone number lets you call or text them in one tap.');
    // Names are compared without regard to case, and the contact being edited is skipped by its
    // old name. With "Mum" listed, adding "mum" is refused, but changing Mum's own entry to "mum"
    // passes. When adding, `contact?.name` is undefined, so no row is skipped.
    if (listed.some(({ name }) => name !== contact?.name && name.toLowerCase() === fields.name.toLowerCase()))
      return showAlert('Already on your list', 'Use a different name for this contact.');
    // An update finds its row by the stored name, not the typed one, since the name may be the
    // very thing that changed. A new contact is sent along with the current length of the list.
    const store = async () =>
      contact ? updateCrisisContact(contact.name, fields) : addCrisisContact(fields, listed.length);
    // The sheet closes only after a successful write; otherwise the draft stays on screen for
    // another try.
    if (await write('Could not save', store, { reload: contacts })) onClose();
  }

  // Takes the row as an argument because `contact` may be null in this form. The reload waits
  // until the delete has settled, or it could fetch the row again. The sheet closes and the list
  // is read anew whatever the write returned.
  async function remove({ name }: CrisisContactRow) {
    if (!(await confirmDestructive(`Remove ${name}?`, undefined, 'Remove'))) return;
    await write('Could not remove', () => deleteCrisisContact(name));
    onClose();
    contacts.reload();
  }

  // Save stays off until the trimmed name has text, which is why `save` has no check of its own
  // for a blank name. For a new contact `onRemove` is null, as there is nothing to remove yet.
  return (
    <SheetBody
      title={contact ? 'Edit contact' : 'Add someone'}
      onClose={onClose}
      footer={
        <FormButtons
          onSave={save}
          canSave={!!draft.name.trim()}
          busy={busy}
          onRemove={contact && (() => remove(contact))}
        />
      }
    >
      <TextField
        label="Name"
        placeholder="e.g. Mum, Sam, a helpline"
        maxLength={60}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        label="Phone number"
        placeholder="+44…"
        keyboardType="phone-pad"
        maxLength={24}
        value={draft.phone}
        onChangeText={(phone) => set({ phone })}
      />
      <TextField
        label="Who they are (optional)"
        placeholder="Sister, best friend, counsellor…"
        maxLength={60}
        value={draft.relationship}
        onChangeText={(relationship) => set({ relationship })}
      />
    </SheetBody>
  );
}

const styles = StyleSheet.create({
  header: { marginBottom: space.l },
  reach: { width: 44, height: 44, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
