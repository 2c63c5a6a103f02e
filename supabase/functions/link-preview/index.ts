import { createHash } from 'node:crypto';
import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';
import { makePreview } from './preview.ts';

const HOUR_MS = 3_600_000;
const LONGEST_URL = 2000;
/** What one person's links may add to the disk in a day, and what a preview counts as without its picture. */
const DAILY_BYTES = 200 * 1_048_576;
const PREVIEW_BYTES = 10_000;

/** Makes the preview of a page and keeps it for everybody. */
export default serve(async (request) => {
  const { id } = await caller(request);
  const { url } = await request.json().catch(() => ({}));
  if (typeof url !== 'string' || url.length > LONGEST_URL || !URL.canParse(url) || !/^https?:/i.test(url))
    throw new Refusal('Only web addresses have a preview.');

  const admin = adminClient();
  // Many people open a busy chat at the same moment.
  const known = await admin.from('link_previews').select('*').eq('url', url).maybeSingle();
  if (known.data && Date.now() - Date.parse(known.data.fetched_at) < HOUR_MS) return json(known.data);

  const use = async (p_amount: number): Promise<number> =>
    (await admin.rpc('use_today', { p_user: id, p_what: 'previews', p_amount }).throwOnError()).data;
  // Asked before only: the preview is everybody's, and must not lose its picture for one person's limit.
  if ((await use(PREVIEW_BYTES)) > DAILY_BYTES) throw new Refusal('No more previews today.', 429);

  const preview = await makePreview(url, {
    async keepPicture({ body, type }) {
      await use(body.length);
      const path = `link-previews/${createHash('sha256').update(body).digest('hex')}.${type}`;
      const files = admin.storage.from('chat-media');
      const { error } = await files.upload(path, body, { contentType: `image/${type}`, upsert: true });
      // Without the host: the same backend answers under several names, and the app knows which it uses.
      return error ? null : new URL(files.getPublicUrl(path).data.publicUrl).pathname;
    },
  });
  const stored = await admin
    .from('link_previews')
    .upsert({ ...preview, fetched_at: new Date().toISOString() })
    .select()
    .single();
  if (stored.error) console.error('[link-preview]', stored.error.message);
  return json(stored.data ?? { ...preview, fetched_at: new Date().toISOString() });
});
