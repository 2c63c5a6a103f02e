/*
 * Shows a group's wiki as one list of headings and pages, with a sheet for managing the
 * categories. `Pages` loads the group, categories and pages together, and lends that load to
 * `Categories`, whose writes name it as the one to reload. So the list and the sheet work from the
 * same data and change together. What the user may do is worked out from the loaded group, which
 * is why nothing can be edited before it has arrived.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { PageLabel } from '@/components/publishing/Page';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { HeaderIcon, HeaderIcons, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  canModerateWiki,
  canWriteWiki,
  createWikiCategory,
  deleteWikiCategory,
  getWikiGroup,
  listWikiCategories,
  listWikiPages,
  renameWikiCategory,
  type WikiCategoryRow,
  type WikiGroup,
} from '@/queries/publishing/wiki';
import { CategoryField } from './CategoryField';
import { PageRow } from './PageRow';
import { fileByCategory, type WikiLine, wikiTitle } from './wikiLists';

async function readGroupWiki(id: string, me: string) {
  // The three reads run side by side, so categories and pages are asked for before it is known
  // whether there is a group to show.
  const [group, categories, pages] = await Promise.all([
    getWikiGroup(id, me),
    listWikiCategories(id),
    listWikiPages(id),
  ]);
  // Without a group the other two answers are dropped and the result is falsy. The screen takes
  // that to mean that the user isn't a member.
  return group && { group, categories, pages };
}

/** The wiki of one group or channel: its pages under their categories. */
export function GroupWiki() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // The key makes React build the lock and the pages anew when the route changes to another group,
  // so state such as an open category sheet doesn't carry over.
  return (
    <ChatLock key={id} conversationId={id}>
      <Pages id={id} />
    </ChatLock>
  );
}

function Pages({ id }: { id: string }) {
  const me = useMyUserId()!;
  const router = useRouter();
  const [isSorting, setSorting] = useState(false);
  const load = useLoad(['wiki', id], () => readGroupWiki(id, me));
  const wiki = load.data;
  // False while loading and for a missing group, so the header buttons appear only once the user
  // is known to have the right to write.
  const writes = !!wiki && canWriteWiki(wiki.group, me);
  const newPage = () => router.push(`/wiki/edit?group=${id}`);

  const headerRight = () =>
    writes && (
      <HeaderIcons>
        <HeaderIcon icon="folder-outline" label="Categories" onPress={() => setSorting(true)} />
        <HeaderIcon icon="add" label="New page" onPress={newPage} />
      </HeaderIcons>
    );
  // Only someone who can write is offered an action; other members just read that there is nothing
  // yet.
  const noPages = writes
    ? {
        body: 'Write down rules, how-tos, links and anything the group keeps asking about.',
        action: 'Write the first page',
        onAction: newPage,
      }
    : { body: 'The admins haven’t written any pages yet.' };

  // Headings and pages share one list, and `heading` is the property that tells them apart, both
  // for the item type and for drawing the row. The empty words cover two cases: a wiki without
  // lines, and no wiki at all, which shows the lock. The sheet's content waits for `wiki`, because
  // `Categories` needs a group.
  return (
    <Screen>
      <Stack.Screen options={{ title: wikiTitle(wiki?.group), headerRight }} />
      <LoadedList
        spaced
        load={load}
        rows={(held) => (held ? fileByCategory(held.categories, held.pages) : [])}
        getItemType={(line) => ('heading' in line ? 'heading' : 'page')}
        failure="Could not load this wiki"
        empty={
          wiki
            ? { icon: 'document-text-outline', title: 'No pages yet', ...noPages }
            : {
                icon: 'lock-closed-outline',
                title: "You're not in this group",
                body: "Only members can read a group's wiki.",
              }
        }
        row={(line: WikiLine) =>
          'heading' in line ? (
            <Column>
              <PageLabel text={line.heading} />
              {line.isEmpty && <Words kind="muted">No pages in this category yet.</Words>}
            </Column>
          ) : (
            <PageRow page={line} subtitle={`Edited ${formatInboxTime(line.updated_at)}`} />
          )
        }
      />
      <Sheet visible={isSorting} onClose={() => setSorting(false)}>
        {wiki && (
          <Categories
            group={wiki.group}
            categories={wiki.categories}
            load={load}
            onClose={() => setSorting(false)}
          />
        )}
      </Sheet>
    </Screen>
  );
}

function Categories(props: {
  group: WikiGroup;
  categories: WikiCategoryRow[];
  load: Load<unknown>;
  onClose: () => void;
}) {
  const { group, categories, load, onClose } = props;
  const me = useMyUserId()!;
  const colors = useSurfaceColors();
  const { write, isBusy } = useWrite();
  const withId = useNewId();
  // Holds the id of the category being renamed, so at most one row is a text field at a time.
  // Undefined means none.
  const [renaming, setRenaming] = useState<string>();

  // Returns the answer of the write, which is how `CategoryField` knows to empty itself. The
  // current number of categories is passed along, so with three in the list the new one is created
  // with 3.
  const addCategory = (name: string) =>
    write(
      'Could not add the category',
      () => withId(name, (id) => createWikiCategory(group.id, me, name, categories.length, id)),
      {
        key: 'new',
        reload: load,
      },
    );

  // The field closes only after a successful rename; after a failure it stays open with the typed
  // name. As this function returns nothing, `CategoryField` never empties itself here.
  async function saveRename(id: string, name: string) {
    if (
      await write('Could not rename the category', () => renameWikiCategory(id, name), {
        key: id,
        reload: load,
      })
    )
      setRenaming(undefined);
  }

  // The reload covers the pages as well as the categories, as both come from one load, so the list
  // behind the sheet is filed again after a delete.
  async function remove({ id, name }: WikiCategoryRow) {
    if (await confirmDestructive(`Delete “${name}”?`, 'Its pages stay — they move to “Other pages”.'))
      await write('Could not delete the category', () => deleteWikiCategory(id), { key: id, reload: load });
  }

  // Adding uses the key "new" and renaming uses the category's id, so only the field at work shows
  // as busy.
  return (
    <SheetBody
      title="Categories"
      onClose={onClose}
      footer={
        <CategoryField placeholder="New category" action="Add" busy={isBusy('new')} onSubmit={addCategory} />
      }
    >
      {!categories.length && (
        <Words kind="muted">Group pages by topic, e.g. “Rules”, “How-tos”, “Links”.</Words>
      )}
      {categories.map((category) => {
        const { id, name, created_by } = category;
        // Swapping the row for a field mounts a new `CategoryField`, so it starts with the
        // category's current name each time. Renaming and deleting are offered to the category's
        // creator and to those who may moderate the wiki, whereas the field for adding is there
        // for anyone who can open the sheet.
        return id === renaming ? (
          <CategoryField
            key={id}
            autoFocus
            initial={name}
            placeholder="Category name"
            action="Save"
            busy={isBusy(id)}
            onSubmit={(next) => saveRename(id, next)}
          />
        ) : (
          <Line key={id} gap="l" style={styles.category}>
            <Ionicons name="folder-outline" size={20} color={colors.accent} />
            <Words kind="title" style={styles.name}>
              {name}
            </Words>
            {(created_by === me || canModerateWiki(group, me)) && (
              <>
                <IconButton
                  icon="pencil"
                  label={`Rename ${name}`}
                  size={20}
                  onPress={() => setRenaming(id)}
                />
                <IconButton
                  icon="trash-outline"
                  label={`Delete ${name}`}
                  size={20}
                  color={colors.danger}
                  onPress={() => remove(category)}
                />
              </>
            )}
          </Line>
        );
      })}
    </SheetBody>
  );
}

const styles = StyleSheet.create({ category: { minHeight: 40 }, name: { flex: 1 } });
