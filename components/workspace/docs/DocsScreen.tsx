import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { ListCard } from '@/components/workspace/common/ListCard';
import { usePeople } from '@/components/workspace/common/usePeople';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { createLiveDoc, type ListedDoc, listMyDocs } from '@/queries/workspace/docs';

const NO_DOCS = {
  icon: 'document-text-outline',
  title: 'No documents yet',
  body: 'Write notes, plans or minutes together. Everyone you add can edit, and every save is kept in the history.',
  action: 'New document',
} as const;

/** My documents and those shared with me. */
export function DocsScreen() {
  const me = useMyUserId()!;
  const router = useRouter();
  const docs = useLoad(['docs'], () => listMyDocs(me));
  const people = usePeople((docs.data ?? []).flatMap((doc) => [doc.owner_id, doc.last_edited_by]));
  const { write, busy } = useWrite();
  const [isAdding, setAdding] = useState(false);
  const [title, setTitle] = useState('');
  const add = () => setAdding(true);

  async function handleCreate() {
    const made = title.trim() && (await write('Could not create the document', () => createLiveDoc(title)));
    if (!made) return;
    setAdding(false);
    setTitle('');
    router.push(`/docs/${made.value.id}`);
  }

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
      <FormSheet
        visible={isAdding}
        title="New document"
        saveLabel="Create document"
        canSave={!!title.trim()}
        busy={busy}
        onSave={handleCreate}
        onClose={() => setAdding(false)}
      >
        <TextField
          autoFocus
          placeholder="Title"
          maxLength={200}
          value={title}
          onChangeText={setTitle}
          onSubmitEditing={handleCreate}
        />
      </FormSheet>
    </Screen>
  );
}
