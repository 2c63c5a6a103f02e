import type { SupabaseClient } from '@supabase/supabase-js';
import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** A photo is fetched at once; a video is fetched in pieces for as long as it plays. */
const SECONDS = { image: 60, video: 600 };

/** Uses up the caller's one look at a view-once message, for an address that soon ends. */
export default serve(async (request) => {
  const { client } = await caller(request);
  const { messageId } = await request.json().catch(() => ({}));
  // Signed first: a look must not be used up for nothing.
  const url = await sign(client, messageId);
  if (!url) throw new Refusal('This message is gone.', 404);
  const { error } = await client.rpc('open_view_once', { msg: messageId });
  if (error) throw new Refusal(error.message, 403);
  return json({ url });
});

/** An address for the file of a message that the caller can see, while there is one. */
async function sign(client: SupabaseClient, messageId: string): Promise<string | null> {
  const admin = adminClient();
  const [{ data: message }, { data: kept }] = await Promise.all([
    client.from('messages').select('media_type').eq('id', messageId).maybeSingle().throwOnError(),
    admin.from('view_once_media').select('file').eq('message_id', messageId).maybeSingle().throwOnError(),
  ]);
  if (!message || !kept) return null;
  const seconds = message.media_type === 'video' ? SECONDS.video : SECONDS.image;
  const { data, error } = await admin.storage
    .from('view-once')
    .createSignedUrl(kept.file.split(':')[1], seconds);
  if (error) throw error;
  return data.signedUrl;
}
