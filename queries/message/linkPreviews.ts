import { useEffect, useState } from 'react';
import { atMost } from '@/lib/async/atMost';
import { BACKEND_URL } from '@/lib/backend/config';
import { isOnline } from '@/lib/backend/connectivity';
import { supabase } from '@/lib/backend/supabase';
import { inAppPath } from '@/lib/navigation/links';
import { linksIn } from '@/lib/navigation/webLinks';
import { recentCache } from '@/lib/user/recentCache';

/** A page as its card shows it. */
export interface LinkPreviewRow {
  /** The address without its fragment, as `previewKey` writes it. */
  url: string;
  title: string | null;
  description: string | null;
  site_name: string | null;
  image_url: string | null;
  /** `false` when the page could not be read. */
  ok: boolean;
  fetched_at: string;
}

const DAY_MS = 86_400_000;
const FRESH_MS = 7 * DAY_MS;
/** Pictures come from our own storage only: their address would tell another server who reads the chat. */
const PICTURES = `${BACKEND_URL}/storage/v1/object/public/`;

const previews = recentCache<LinkPreviewRow, LinkPreviewRow>({
  key: 'zelko:linkPreviews:v2',
  most: 300,
  store: (_key, row) => row,
  revive: (row) => [row.url, withOwnPicture(row)],
});
const inFlight = new Map<string, Promise<LinkPreviewRow | null>>();
const inTurn = atMost(3);
const listeners = new Map<string, Set<(row: LinkPreviewRow) => void>>();

function withOwnPicture(row: LinkPreviewRow): LinkPreviewRow {
  // Stored without the host, which may have several names.
  const picture = row.image_url?.startsWith('/') ? BACKEND_URL + row.image_url : row.image_url;
  return { ...row, image_url: picture?.startsWith(PICTURES) ? picture : null };
}

/** The first address in a text that gets a card. Links into the app get none. */
export function firstPreviewableUrl(text: string | null | undefined): string | null {
  const [url] = linksIn(text);
  return url && !inAppPath(url) ? url : null;
}

/** One name for all spellings of an address; what follows "#" is the same page. */
export function previewKey(url: string): string {
  try {
    const address = new URL(url);
    address.hash = '';
    return address.href;
  } catch {
    return url;
  }
}

export const warmLinkPreviews = (): Promise<void> => previews.warm();

const ageOf = (row: LinkPreviewRow) => Date.now() - (Date.parse(row.fetched_at) || 0);

function tell(key: string, row: LinkPreviewRow): LinkPreviewRow {
  for (const listener of [...(listeners.get(key) ?? [])]) listener(row);
  return row;
}

function remember(key: string, row: LinkPreviewRow): LinkPreviewRow {
  previews.set(key, withOwnPicture({ ...row, url: key }));
  return tell(key, previews.get(key)!);
}

/** The preview from the phone, else from the backend's store, else made anew. `null` when none can be had. */
export function fetchLinkPreview(url: string, force = false): Promise<LinkPreviewRow | null> {
  const key = previewKey(url);
  const known = force ? undefined : previews.get(key);
  if (known) return Promise.resolve(known);
  const running = inFlight.get(key);
  if (running) return running;
  const request = inTurn(() => requestPreview(key, force)).finally(() => inFlight.delete(key));
  inFlight.set(key, request);
  return request;
}

async function requestPreview(key: string, force: boolean): Promise<LinkPreviewRow | null> {
  await previews.warm();
  const known = force ? undefined : previews.get(key);
  if (known) return tell(key, known);
  if (!isOnline()) return null;
  const stored = await supabase.rpc('get_link_preview', { p_url: key });
  const row = stored.data?.[0] as LinkPreviewRow | undefined;
  if (row && ageOf(row) < (row.ok ? FRESH_MS : DAY_MS)) return remember(key, row);
  const { data, error } = await supabase.functions.invoke<LinkPreviewRow & { error?: string }>(
    'link-preview',
    { body: { url: key } },
  );
  return error || !data || data.error ? null : remember(key, data);
}

/**
 * The card of an address, kept current. Nothing is fetched before `load` is called, unless `auto` is set when
 * the card appears. `loading` stays on for an address that has no preview, so that its card stays away.
 */
export function useLinkPreview(
  url: string | null | undefined,
  auto: boolean,
): { preview: LinkPreviewRow | null; load: () => void; loading: boolean } {
  const key = url ? previewKey(url) : null;
  const [wanted, setWanted] = useState(auto);
  const [, redraw] = useState<LinkPreviewRow | null>(null);

  useEffect(() => {
    if (!key) return;
    const mine = listeners.get(key) ?? new Set();
    listeners.set(key, mine.add(redraw));
    const known = previews.get(key);
    // Without a new card the old one stays, or the bare link.
    if (known ? wanted && ageOf(known) > FRESH_MS : wanted) fetchLinkPreview(key, !!known).catch(() => {});
    else if (!known) previews.warm().then(() => previews.has(key) && redraw(previews.get(key)!));
    return () => {
      mine.delete(redraw);
      if (!mine.size) listeners.delete(key);
    };
  }, [key, wanted]);

  const preview = (key && previews.get(key)) || null;
  return { preview, load: () => setWanted(true), loading: wanted && !preview };
}
