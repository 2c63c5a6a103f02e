/*
 * Lists the documents that the user owns or may open, and creates new ones. The loaded rows decide
 * whose names are looked up, and those names then complete the caption of each row. The add button
 * in the header and the action of the empty list open the same sheet, whose value and saving come
 * from `useCreation`. Pressing a row opens the document's own route.
 */
import { router } from 'expo-router';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { ListCard } from '@/components/workspace/common/ListCard';
import { useCreation } from '@/components/workspace/common/useCreation';
import { usePeople } from '@/components/workspace/common/usePeople';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { createLiveDoc, type ListedDoc, listMyDocs } from '@/queries/workspace/docs';

const NO_DOCS = {
  icon: 'document-text-outline',
  title: 'No documents yet',
  body: 'Write notes, plans or minutes together. Everyone you add can edit, and the latest saves are kept in the history.',
  action: 'New document',
} as const;

/** My documents and those shared with me. */
export function DocsScreen() {
  const me = useMyUserId()!;
  const docs = useLoad(['docs'], () => listMyDocs(me));
  // Until the documents have loaded the list of ids is empty, so names are asked for only once
  // there are rows. An id may occur many times here, and `last_edited_by` may be null.
  const people = usePeople((docs.data ?? []).flatMap((doc) => [doc.owner_id, doc.last_edited_by]));
  const { add, sheet } = useCreation({
    blank: '',
    failure: 'Could not create the document',
    create: createLiveDoc,
    pathOf: (id) => `/docs/${id}`,
  });
  // Guards both the save button and the keyboard's submit key, which doesn't pass through the
  // button. A title of three spaces trims to '' and counts as none.
  const hasTitle = !!sheet.value.trim();

  function detailOf({ role, owner_id, updated_at, last_edited_by: editor }: ListedDoc) {
    const shared = `${personName(people.get(owner_id), 'Shared')}'s · ${role === 'edit' ? 'you can edit' : 'view only'}`;
    const by = editor ? ` by ${editor === me ? 'you' : people.nameOf(editor)}` : '';
    return `${role === 'owner' ? 'Yours' : shared} · edited ${formatInboxTime(updated_at)}${by}`;
  }

  const row = (doc: ListedDoc) => (
    <ListCard icon="document-text" title={doc.title} onPress={() => router.push(`/docs/${doc.id}`)}>
      {!!doc.first_line && (
        <Words kind="muted" numberOfLines={1}>
          {doc.first_line}
        </Words>
      )}
      <Words kind="caption">{detailOf(doc)}</Words>
    </ListCard>
  );
  return (
    <Screen>
      <AddHeader title="Docs" label="New document" onAdd={add} />
      <LoadedList
        spaced
        load={docs}
        failure="Could not load documents"
        empty={{ ...NO_DOCS, onAction: add }}
        row={row}
      />
      <FormSheet {...sheet} title="New document" saveLabel="Create document" canSave={hasTitle}>
        <TextField
          autoFocus
          placeholder="Title"
          maxLength={200}
          value={sheet.value}
          onChangeText={sheet.onChange}
          onSubmitEditing={() => hasTitle && sheet.onSave()}
        />
      </FormSheet>
    </Screen>
  );
}
