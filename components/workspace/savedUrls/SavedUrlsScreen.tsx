/*
 * Lists the saved links, filters them by a search, opens one on tap, removes one on a long press
 * after a confirmation, and adds new ones through a sheet. SavedUrlsScreen owns the load and
 * shares it with AddSheet, so removing and adding both reload the same list. The search runs over
 * the rows already loaded. AddSheet keeps its own draft, which outlives closing the sheet and is
 * emptied only after a successful save.
 */
import { useState } from 'react';
import { Linking, StyleSheet } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { FormSheet } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { SearchBox, TextField } from '@/components/ui/TextField';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import {
  deleteSavedUrl,
  listSavedUrls,
  type SavedUrlRow,
  saveExternalUrl,
} from '@/queries/workspace/savedUrls';
import { matches, mayOpen, tagsOf, visibleHost, withScheme } from './bookmarks';

/**
 * A row draws at most this many tags. Of six, the last two are left out, though a search still
 * finds the link by them.
 */
const TAGS_SHOWN = 4;
/**
 * Both the empty draft and the source of the field names: `field` accepts only the keys of this
 * object.
 */
const BLANK = { url: '', title: '', tags: '', notes: '' };

const NO_BOOKMARKS = {
  icon: 'bookmark-outline',
  title: 'No bookmarks yet',
  body: 'Save URLs you want to come back to — from messages, the web, or with the share extension.',
  action: 'Add bookmark',
} as const;

function open(url: string) {
  const refuse = () => showAlert('Could not open this link', url);
  if (mayOpen(url)) Linking.openURL(withScheme(url)).catch(refuse);
  else refuse();
}

/** Links that I kept, typed here or taken from messages. */
export function SavedUrlsScreen() {
  const links = useLoad(['saved-urls'], listSavedUrls);
  const { write } = useWrite();
  const [search, setSearch] = useState('');
  const [isAdding, setAdding] = useState(false);
  // Counts the loaded links, not the matches. The search box therefore stays while a query finds
  // nothing, and the empty list can tell "No matches" from "No bookmarks yet".
  const hasAny = !!links.data?.length;
  const add = () => setAdding(true);

  async function handleDelete(id: string) {
    if (await confirmDestructive('Remove bookmark?', undefined, 'Remove'))
      write('Could not remove', () => deleteSavedUrl(id), { key: id, reload: links });
  }

  // A link without a title shows its host twice, as title and subtitle. The fallback acts on null,
  // which is what handleAdd stores for a blank title. Tags are keyed by position because one link
  // may hold the same tag twice.
  const row = ({ id, url, title, tags }: SavedUrlRow) => (
    <Row
      oneLine
      icon="link"
      title={title ?? visibleHost(url)}
      subtitle={visibleHost(url)}
      hint="Hold to remove"
      accessory={null}
      onPress={() => open(url)}
      onLongPress={() => handleDelete(id)}
    >
      {tags.length > 0 && (
        <Line wrap gap="xs" style={styles.tags}>
          {tags.slice(0, TAGS_SHOWN).map((tag, index) => (
            <Pill key={index} label={tag} />
          ))}
        </Line>
      )}
    </Row>
  );
  return (
    <Screen>
      <AddHeader title="Saved URLs" label="Add bookmark" onAdd={add} />
      {hasAny && (
        <SearchBox
          placeholder="Search bookmarks"
          value={search}
          onChangeText={setSearch}
          style={styles.search}
        />
      )}
      <LoadedList
        load={links}
        rows={(all: SavedUrlRow[]) => all.filter((link) => matches(link, search))}
        row={row}
        failure="Could not load your bookmarks"
        empty={
          hasAny ? { icon: 'bookmark-outline', title: 'No matches' } : { ...NO_BOOKMARKS, onAction: add }
        }
      />
      <AddSheet visible={isAdding} links={links} onClose={() => setAdding(false)} />
    </Screen>
  );
}

function AddSheet({
  visible,
  links,
  onClose,
}: {
  visible: boolean;
  links: Load<SavedUrlRow[]>;
  onClose: () => void;
}) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [form, setForm] = useState(BLANK);
  // Binds a TextField to one key of the draft. The handler copies the whole form and replaces that
  // key, so typing a title leaves the address, tags and notes as they were.
  const field = (name: keyof typeof BLANK) => ({
    value: form[name],
    onChangeText: (text: string) => setForm({ ...form, [name]: text }),
  });

  async function handleAdd() {
    const link = {
      url: withScheme(form.url),
      title: form.title.trim() || null,
      tags: tagsOf(form.tags),
      notes: form.notes.trim() || null,
    };
    const store = () => withId(link, (id) => saveExternalUrl({ id, ...link }));
    // Leaves before the close and the reset, so after a failure the draft is still there for
    // another try.
    if (!(await write('Could not save', store, { reload: links }))) return;
    onClose();
    // The sheet component stays mounted while hidden, so without this the next bookmark would
    // start with the text of the last.
    setForm(BLANK);
  }

  return (
    <FormSheet
      visible={visible}
      title="Add bookmark"
      saveLabel="Save bookmark"
      canSave={!!form.url.trim()}
      busy={busy}
      onSave={handleAdd}
      onClose={onClose}
    >
      <TextField
        {...field('url')}
        autoFocus
        accessibilityLabel="Address"
        placeholder="https://…"
        autoCapitalize="none"
        autoCorrect={false}
        keyboardType="url"
      />
      <TextField {...field('title')} placeholder="Title (optional)" maxLength={200} />
      <TextField
        {...field('tags')}
        placeholder="Tags (comma-separated)"
        autoCapitalize="none"
        maxLength={200}
      />
      <TextField {...field('notes')} multiline placeholder="Notes (optional)" maxLength={5000} />
    </FormSheet>
  );
}

const styles = StyleSheet.create({
  search: { margin: space.l, marginBottom: space.s },
  tags: { marginTop: space.xs },
});
