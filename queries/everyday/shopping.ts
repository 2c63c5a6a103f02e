import { changed, made, madeRow, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';
import { eventsOf } from '@/queries/liveEvents';

export type ShoppingItemRow = Pick<Tables<'shopping_list_items'>, 'id' | 'name' | 'quantity' | 'checked'>;

/** My own lists and those shared with me, the newest first. */
export const listMyLists = () =>
  unwrap(supabase.from('shopping_lists').select().order('created_at', { ascending: false }));

export const createList = (title = 'Shopping list', id?: string) =>
  unwrap(madeRow(id, supabase.from('shopping_lists').insert({ id, title }).select('id').single()));

/** What is still to be bought comes first, and in each half the newest. */
export const listItems = (listId: string): Promise<ShoppingItemRow[]> =>
  unwrap(
    supabase
      .from('shopping_list_items')
      .select('id, name, quantity, checked')
      .eq('list_id', listId)
      .order('checked')
      .order('added_at', { ascending: false }),
  );

/** With an `id` of the caller's making, the item can be shown before it is stored. */
export const addItem = (listId: string, item: { id?: string; name: string; quantity?: string | null }) =>
  made(
    supabase
      .from('shopping_list_items')
      .insert({ ...item, quantity: item.quantity || null, list_id: listId }),
  );

export const toggleItem = (id: string, checked: boolean) =>
  changed(supabase.from('shopping_list_items').update({ checked }).eq('id', id).select('id'));

export const deleteItem = (id: string) =>
  changed(supabase.from('shopping_list_items').delete().eq('id', id).select('id'));

export const clearChecked = (listId: string) =>
  supabase.from('shopping_list_items').delete().eq('list_id', listId).eq('checked', true);

/** Tells of every change of a list's items, and each time that listening begins: something may have been missed. */
export function watchItems(listId: string, onChange: () => void): () => void {
  const channel = freshChannel(`shopping:${listId}`)
    .on(
      'postgres_changes',
      { event: '*', schema: 'public', table: 'shopping_list_items', filter: `list_id=eq.${listId}` },
      onChange,
    )
    .on('postgres_changes', eventsOf(listId), onChange)
    .subscribe((status) => status === 'SUBSCRIBED' && onChange());
  return () => closeChannel(channel);
}
