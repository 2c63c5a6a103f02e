import { adminClient } from '../_shared/clients.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';

const BATCH = 200;

/**
 * Removes the files that wait in `file_removals`. Hosted, a database webhook on new rows there calls this with the
 * service key; the backend that comes with the app does it by itself.
 */
export default serve(async (request) => {
  const key = setting('SUPABASE_SERVICE_ROLE_KEY');
  if (!key || request.headers.get('Authorization') !== `Bearer ${key}`)
    throw new Refusal('Not for people.', 403);
  const admin = adminClient();
  const queue = () => admin.from('file_removals');
  for (let removed = 0; ; ) {
    const { data: waiting } = await queue()
      .select('id, bucket, name')
      .order('id')
      .limit(BATCH)
      .throwOnError();
    if (!waiting.length) return json({ removed });
    for (const [bucket, files] of Map.groupBy(waiting, (file) => file.bucket as string)) {
      const { error } = await admin.storage.from(bucket).remove(files.map(({ name }) => name));
      if (error) throw error;
    }
    // Only now, so that a failure is tried again.
    await queue()
      .delete()
      .in(
        'id',
        waiting.map(({ id }) => id),
      )
      .throwOnError();
    removed += waiting.length;
  }
});
