/*
 * Keeps a chat message elsewhere, either as a shopping list item or as a journal entry. Both
 * functions look up the first list or journal, shorten the text to fit, write it with an id from a
 * shared source, and report the outcome in an alert. Failures end in that alert and aren't passed
 * on, so a caller can't tell from the promise whether the write worked.
 */
import { newIds } from '@/components/ui/load/useNewId';
import { messageOf } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { listMyJournals, writeEntry } from '@/queries/everyday/journal';
import { addItem, listMyLists } from '@/queries/everyday/shopping';

const LONGEST_ITEM = 100;
const LONGEST_TITLE = 200;

/**
 * Made once for the module because these are plain functions, which can't use the hook that the
 * sheets use.
 */
const withId = newIds();

/** By whole characters: half an emoji can't be stored. */
const cut = (text: string, length: number) => [...text].slice(0, length).join('');

/** Puts a message's first line on my newest shopping list. */
export async function addToShoppingList(text: string) {
  try {
    const [list] = await listMyLists();
    if (!list)
      return showAlert('No shopping list yet', 'Create one from the Shopping section in the drawer first.');
    // Trimming first drops leading blank lines, which would otherwise make the first line empty:
    // "\n milk\neggs" gives "milk". The second trim removes a space left at the end when the cut
    // falls between two words.
    const name = cut(text.trim().split('\n')[0]!, LONGEST_ITEM).trim();
    const { error } = await withId([list.id, name], (id) => addItem(list.id, { id, name }));
    // The query hands its error back instead of throwing it. Throwing it here sends it to the same
    // alert as a failed lookup.
    if (error) throw error;
    success();
    showAlert('Added', `"${name}" added to ${list.title}.`);
  } catch (error) {
    showAlert('Could not add', messageOf(error));
  }
}

/** Writes a message into my newest journal. */
export async function saveToJournal(text: string, from: { sender: string; chat: string }) {
  try {
    const [journal] = await listMyJournals();
    if (!journal)
      return showAlert('No journal yet', 'Create one from the Journal section in the drawer first.');
    // The limit covers the prefix too, so a long chat name loses its end rather than making the
    // title too long.
    const title = cut(`From chat — ${from.chat}`, LONGEST_TITLE);
    const entry = { title, body: `${from.sender}: ${text.trim()}` };
    const { error } = await withId([journal.id, entry], (id) => writeEntry(journal.id, entry, id));
    if (error) throw error;
    success();
    showAlert('Saved', `Added to "${journal.title}".`);
  } catch (error) {
    showAlert('Could not save', messageOf(error));
  }
}
