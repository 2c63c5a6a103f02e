import { caller } from '../_shared/clients.ts';
import { removeQueuedFiles } from '../_shared/removeQueuedFiles.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

/** Deletes the caller's account and everything that belongs to it. */
export default serve(async (request) => {
  const { id, client } = await caller(request);
  // With the person's own rights, so that a sign-in that still owes its second factor can't do this.
  const { error } = await client.rpc('delete_my_account');
  if (error) throw new Refusal(error.message, 403);
  // The account is gone by now: files that can't be removed stay queued and don't turn that into a failure.
  await removeQueuedFiles().catch((failure: Error) =>
    console.error(`[delete-account] files of ${id} wait:`, failure.message),
  );
  return json({ deleted: true });
});
