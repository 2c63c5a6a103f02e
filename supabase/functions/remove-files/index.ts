import { removeQueuedFiles } from '../_shared/removeQueuedFiles.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';

/**
 * Removes the files that wait in `file_removals`. Hosted, a database webhook on new rows there calls this with the
 * service key; the backend that comes with the app does it by itself.
 */
export default serve(async (request) => {
  const key = setting('SUPABASE_SERVICE_ROLE_KEY');
  if (!key || request.headers.get('Authorization') !== `Bearer ${key}`)
    throw new Refusal('Not for people.', 403);
  return json({ removed: await removeQueuedFiles() });
});
