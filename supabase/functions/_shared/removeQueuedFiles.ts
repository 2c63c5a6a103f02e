import { adminClient } from './clients.ts';

const BATCH = 200;

/** Removes the files that wait in `file_removals`, and says how many. What fails stays there, to be tried again. */
export async function removeQueuedFiles(): Promise<number> {
  const admin = adminClient();
  const queue = () => admin.from('file_removals');
  for (let removed = 0; ; ) {
    const { data: waiting } = await queue()
      .select('id, bucket, name')
      .order('id')
      .limit(BATCH)
      .throwOnError();
    if (!waiting.length) return removed;
    for (const [bucket, files] of Map.groupBy(waiting, (file) => file.bucket as string)) {
      const { error } = await admin.storage.from(bucket).remove(files.map(({ name }) => name));
      if (error) throw error;
    }
    const ids = waiting.map(({ id }) => id);
    await queue().delete().in('id', ids).throwOnError();
    removed += waiting.length;
  }
}
