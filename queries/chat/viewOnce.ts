import { invoke } from '@/lib/backend/invoke';
import { unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

// A view-once photo or video has no public address. Its message names the file, and only to its sender.

export const VIEW_ONCE_BUCKET = 'view-once';
const PREFIX = `${VIEW_ONCE_BUCKET}:`;
const OWN_SECONDS = 600;

/** What stands in `media_url` for a file of that bucket. */
export const viewOnceName = (path: string) => PREFIX + path;

/** Uses up my one look, and gives an address that soon ends. A second look is refused. */
export const markMessageViewed = async (messageId: string): Promise<string> =>
  (await invoke<{ url: string }>('open-view-once', { messageId })).url;

/** An address for one that I sent myself. */
export const ownViewOnceAddress = async (name: string): Promise<string> =>
  (
    await unwrap(
      supabase.storage.from(VIEW_ONCE_BUCKET).createSignedUrl(name.slice(PREFIX.length), OWN_SECONDS),
    )
  ).signedUrl;
