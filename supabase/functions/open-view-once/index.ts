import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** A photo is fetched at once; a video is fetched in pieces for as long as it plays. */
const SECONDS = { image: 60, video: 600 };

/** Uses up the caller's one look at a view-once message, for an address that soon ends. */
export default serve(async (request) => {
  const { client } = await caller(request);
  const { messageId } = await request.json().catch(() => ({}));
  const { data: message } = await client
    .from('messages')
    .select('media_type')
    .eq('id', messageId)
    .maybeSingle();
  const admin = adminClient();
  const { data: kept } = await admin
    .from('view_once_media')
    .select('file')
    .eq('message_id', messageId)
    .maybeSingle();

  // Signed first: a look must not be used up for nothing.
  const seconds = message?.media_type === 'video' ? SECONDS.video : SECONDS.image;
  const signed =
    message &&
    kept &&
    (await admin.storage.from('view-once').createSignedUrl(kept.file.split(':')[1], seconds));
  if (signed?.error) throw signed.error;
  const { error } = await client.rpc('open_view_once', { msg: messageId });
  if (error) throw new Refusal(error.message, 403);
  if (!signed) throw new Refusal('This message is gone.', 404);
  return json({ url: signed.data.signedUrl });
});
