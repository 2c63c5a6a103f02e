/*
 * Stores notebook pages whose text lies in a `content` object as { body }, and hands them out with
 * a plain `body` string. listPages unpacks that object through bodyOf, and createPage and
 * updatePage pack it again, so the shape has to stay the same in all three.
 */
import { readPages } from '@/lib/backend/pages';
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';

export type NotebookPage = Pick<Tables<'notebook_pages'>, 'id' | 'title' | 'updated_at'> & { body: string };
type PageFields = Pick<NotebookPage, 'title' | 'body'>;

/**
 * Content that is null, no object, or has no text under `body` gives an empty string, so a page
 * always has a body to show.
 */
function bodyOf(content: Tables<'notebook_pages'>['content']): string {
  const body = content && typeof content === 'object' && 'body' in content ? content.body : null;
  return typeof body === 'string' ? body : '';
}

/** In the order in which they were made; saving a page doesn't move it. */
export async function listPages(): Promise<NotebookPage[]> {
  const pages = await unwrap(
    readPages((from, to) =>
      supabase
        .from('notebook_pages')
        .select('id, title, content, updated_at')
        .order('parent_id', { nullsFirst: true })
        .order('ordering')
        .order('updated_at', { ascending: false })
        .range(from, to),
    ),
  );
  return pages.map(({ content, ...page }) => ({ ...page, body: bodyOf(content) }));
}

/**
 * The ordering is the time in whole seconds, which puts a new page after its older siblings. The
 * callback lets madeRow write this title and body to an `earlier` page.
 */
export const createPage = ({ title, body }: PageFields, parentId: string | null = null, id?: string) =>
  madeRow(
    id,
    supabase
      .from('notebook_pages')
      .insert({ id, title, content: { body }, parent_id: parentId, ordering: Math.floor(Date.now() / 1000) })
      .select('id')
      .single(),
    (earlier) => updatePage(earlier, { title, body }),
  );

export const updatePage = (id: string, { title, body }: PageFields) =>
  changed(
    supabase
      .from('notebook_pages')
      .update({ title, content: { body }, updated_at: new Date().toISOString() })
      .eq('id', id)
      .select('id'),
  );

export const deletePage = (id: string) =>
  changed(supabase.from('notebook_pages').delete().eq('id', id).select('id'));
