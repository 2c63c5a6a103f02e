import { adminClient, caller } from '../_shared/clients.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

const PAGE = 1000;

/** Deletes the caller's account and everything that belongs to it. */
export default serve(async (request) => {
  const { id, client } = await caller(request);
  // With the person's own rights, so that a sign-in that still owes its second factor can't do this.
  const { error } = await client.rpc('delete_my_account');
  if (error) throw new Refusal(error.message, 403);
  // The account is gone by now: files that can't be removed are noted and don't turn that into a failure.
  const note = (failure: Error) => console.error(`[delete-account] files of ${id} stay:`, failure.message);
  const buckets = await adminClient().storage.listBuckets();
  if (buckets.error) note(buckets.error);
  await Promise.all((buckets.data ?? []).map((bucket) => removeFolder(bucket.id, id).catch(note)));
  return json({ deleted: true });
});

/** Removes what lies in a folder and in all folders below it. */
async function removeFolder(bucket: string, folder: string) {
  const files = adminClient().storage.from(bucket);
  for (;;) {
    const { data: entries, error } = await files.list(folder, { limit: PAGE });
    if (error) throw error;
    // A folder is listed without an id, and is gone with its last file.
    for (const { name } of entries.filter(({ id }) => !id)) await removeFolder(bucket, `${folder}/${name}`);
    const paths = entries.filter(({ id }) => id).map(({ name }) => `${folder}/${name}`);
    if (paths.length) {
      const removed = await files.remove(paths);
      if (!removed.data?.length) throw removed.error ?? new Error(`${bucket}/${folder} was not emptied`);
    }
    if (entries.length < PAGE) return;
  }
}
