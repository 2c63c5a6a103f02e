/*
 * Opens the form for writing a wiki page, a new one or an existing one depending on the route's
 * parameters. readDesk gathers the group, its categories and the page, WikiEditor turns away those
 * who may not write, and PageForm holds the draft. A save first goes through mayOverwrite, which
 * asks the writer if the stored page has changed since the form was opened. CategoryChoice stores
 * a new category at once, independently of the page being written.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { FORMAT_HINT } from '@/components/publishing/body/lightMarkdown';
import { Page, PageBar, ParentName, WideButton } from '@/components/publishing/Page';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { confirmAction } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { useMyUserId } from '@/lib/user/session';
import {
  canWriteWiki,
  createWikiCategory,
  createWikiPage,
  getWikiGroup,
  getWikiPage,
  listWikiCategories,
  updateWikiPage,
  type WikiCategoryRow,
  type WikiGroup,
  type WikiPageRow,
} from '@/queries/publishing/wiki';
import { CategoryField } from './CategoryField';
import { wikiTitle } from './wikiLists';

const LOCKED = { icon: 'lock-closed-outline', title: "You can't edit this wiki" } as const;
/**
 * Shares the icon and title with the locked state, so the two differ only in the explanation
 * below.
 */
const NOT_FOUND = { ...LOCKED, body: "It may have been deleted, or you're not in this group." };

/**
 * What the form needs before it can open. A null `page` means that a new one is being written.
 */
interface Desk {
  group: WikiGroup;
  categories: WikiCategoryRow[];
  page: WikiPageRow | null;
}

/**
 * With a `pageId` the group comes from the page itself and `groupId` is ignored, so a route that
 * carries both cannot pair a page with another group's categories. The result is null when neither
 * id leads to a group: no parameters, a page that is not found, or a group that is not found.
 */
async function readDesk(me: string, groupId?: string, pageId?: string): Promise<Desk | null> {
  const page = pageId ? await getWikiPage(pageId) : null;
  const id = pageId ? page?.conversation_id : groupId;
  if (!id) return null;
  const [group, categories] = await Promise.all([getWikiGroup(id, me), listWikiCategories(id)]);
  return group && { group, categories, page };
}

/** Whether to save over the page: yes, unless somebody else saved meanwhile and the writer thinks better of it. */
async function mayOverwrite(base: WikiPageRow, me: string, tried: string[]) {
  // Without an answer the save goes ahead: the history keeps every version.
  const now = await getWikiPage(base.id).catch(() => null);
  if (!now || now.updated_at === base.updated_at) return true;
  // An earlier try that arrived without its answer is nobody else's version.
  if (now.last_edited_by === me && tried.includes(now.body_md)) return true;
  const message =
    'Someone saved a new version while you were editing. Save yours anyway? Theirs stays in the history.';
  return confirmAction({ title: 'This page changed', message, action: 'Save mine' });
}

/** The editor of a wiki page: a new one in `group`, or the `page` that exists. */
export function WikiEditor() {
  const { group, page } = useLocalSearchParams<{ group?: string; page?: string }>();
  const me = useMyUserId()!;
  const load = useLoadOnce(['wiki-desk', group, page], () => readDesk(me, group, page));
  // Null is an answer (nothing to edit), while undefined data is not one yet and does not lock.
  // That is why null is compared strictly and the right to write is only checked once there is
  // data.
  const isLocked =
    load.isMalformed || load.data === null || (!!load.data && !canWriteWiki(load.data.group, me));
  return (
    <Screen>
      <Stack.Screen options={{ title: isLocked ? 'Wiki' : page ? 'Edit page' : 'New page' }} />
      <Loaded load={load} failure="Could not open the editor" missing={NOT_FOUND}>
        {(desk) =>
          isLocked ? (
            <EmptyState {...LOCKED} body="In channels only admins can write wiki pages." />
          ) : (
            <ChatLock conversationId={desk.group.id} title={desk.group.name ?? ''}>
              <PageForm {...desk} />
            </ChatLock>
          )
        }
      </Loaded>
    </Screen>
  );
}

/**
 * The draft is seeded from the props when the form mounts. Later changes to the props do not touch
 * it, so nothing overwrites what the writer has typed.
 */
function PageForm({ group, categories, page }: Desk) {
  const me = useMyUserId()!;
  const router = useRouter();
  const goBack = () => leave(page ? `/wiki/page/${page.id}` : `/wiki/group/${group.id}`);
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [title, setTitle] = useState(page?.title ?? '');
  const [body, setBody] = useState(page?.body_md ?? '');
  const [category, setCategory] = useState(page?.category_id ?? null);
  // Bodies of saves that came back without a result. mayOverwrite uses them to recognise the
  // writer's own text on the server.
  const [tried, setTried] = useState<string[]>([]);
  // Only the title is trimmed, so a title of nothing but spaces becomes empty and disables the
  // save button. The body goes out as typed.
  const fields = { title: title.trim(), body_md: body, category_id: category };

  // Without a created page `made` is undefined and the form stays open with its draft. On success
  // the route is replaced, not pushed, so going back does not lead to the form of a page that
  // already exists.
  async function create() {
    const made = (
      await write('Could not create the page', () =>
        withId(group.id, (id) => createWikiPage(group.id, me, fields, id)),
      )
    )?.value.data;
    if (made) router.replace(`/wiki/page/${made.id}`);
  }

  // There are three outcomes. No result means the write failed, so the body is remembered; a
  // result with a false value means the writer declined to overwrite, so the form simply stays
  // open; anything else leaves the editor.
  async function save(base: WikiPageRow) {
    const saved = await write(
      'Could not save the page',
      async () => (await mayOverwrite(base, me, tried)) && updateWikiPage(base.id, fields),
    );
    // Suppose a save of "A" is stored but its answer is lost. `tried` then holds "A", and on the
    // next press mayOverwrite finds a newer page, last edited by the same user, with the body "A",
    // and lets the save through without a question.
    if (!saved) setTried([...tried, body]);
    else if (saved.value) goBack();
  }

  return (
    <>
      <Page>
        {!!group.name && <ParentName name={wikiTitle(group)} />}
        <TextField
          label="Title"
          placeholder="e.g. Group rules"
          autoFocus={!page}
          maxLength={140}
          value={title}
          onChangeText={setTitle}
        />
        <CategoryChoice groupId={group.id} initial={categories} value={category} onChange={setCategory} />
        <TextField
          label="Page"
          placeholder="Write the page here…"
          hint={FORMAT_HINT}
          multiline
          minHeight={260}
          maxLength={50_000}
          value={body}
          onChangeText={setBody}
        />
      </Page>
      <PageBar>
        <WideButton label="Cancel" kind="cancel" onPress={goBack} />
        <WideButton
          label={page ? 'Save changes' : 'Create page'}
          disabled={!fields.title}
          busy={busy}
          onPress={() => (page ? save(page) : create())}
        />
      </PageBar>
    </>
  );
}

/**
 * Chips for choosing one category or none. The chosen id lives in PageForm, while the list of
 * chips is kept here: it starts from `initial` and grows as categories are added. A category added
 * here remains even if the page is then cancelled.
 */
function CategoryChoice(props: {
  groupId: string;
  initial: { id: string; name: string }[];
  value: string | null;
  onChange: (id: string | null) => void;
}) {
  const { groupId, initial, value, onChange } = props;
  const me = useMyUserId()!;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [categories, setCategories] = useState(initial);
  const [isAdding, setAdding] = useState(false);

  // The current number of categories is passed along, so after three existing ones the next is
  // created with 3.
  async function addCategory(name: string) {
    const made = (
      await write('Could not add the category', () =>
        withId(name, (id) => createWikiCategory(groupId, me, name, categories.length, id)),
      )
    )?.value.data;
    if (!made) return;
    // The new chip is appended locally, without reading the categories again, and is chosen right
    // away. The input closes only at this point, so after a failure it is still open for another
    // try.
    setCategories([...categories, { id: made.id, name: name.trim() }]);
    onChange(made.id);
    setAdding(false);
  }

  return (
    <>
      <ChipRow label="Category">
        <Chip label="None" chosen={value === null} onPress={() => onChange(null)} />
        {categories.map(({ id, name }) => (
          <Chip key={id} label={name} chosen={id === value} onPress={() => onChange(id)} />
        ))}
        <Chip label="New…" icon="add" onPress={() => setAdding(!isAdding)} />
      </ChipRow>
      {isAdding && (
        <CategoryField
          autoFocus
          placeholder="Category name"
          action="Add"
          busy={busy}
          onSubmit={addCategory}
        />
      )}
    </>
  );
}
