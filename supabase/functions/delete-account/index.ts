import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

const BUCKETS = ['chat-media', 'drive'];
const PAGE = 1000;

/** Deletes the caller's account and everything that belongs to it. */
export default serve(async (request) => {
  const { id, client } = await caller(request);
  // With the person's own rights, so that a sign-in that still owes its second factor can't do this.
  const { error } = await client.rpc('delete_my_account');
  if (error) throw new Refusal(error.message, 403);
  await Promise.all(BUCKETS.map((bucket) => removeFolder(bucket, id)));
  return json({ deleted: true });
});

/** The account is gone by now: files that can't be removed are noted and don't turn that into a failure. */
async function removeFolder(bucket: string, folder: string) {
  const files = adminClient().storage.from(bucket);
  for (;;) {
    const { data, error } = await files.list(folder, { limit: PAGE });
    if (error) console.error(`[delete-account] ${bucket}/${folder}:`, error.message);
    if (!data?.length) return;
    const removed = await files.remove(data.map(({ name }) => `${folder}/${name}`));
    if (removed.error || !removed.data?.length) {
      console.error(`[delete-account] ${bucket}/${folder}:`, removed.error?.message ?? 'files stay');
      return;
    }
  }
}
