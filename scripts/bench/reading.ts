/*
 * Checks that opening a chat and loading the first page of an inbox take about as long with much
 * data as with little. Each read throws unless it returns a full page, so both sides of a
 * comparison deliver equally many items.
 */
import { startBackend } from '../../tests/support/backend.ts';
import type { Phone } from '../../tests/support/crowd/phones.ts';
import { addChats, phoneOf } from './fixtures.ts';
import { compare, report } from './measure.ts';

/** The app's own queries on a lot of data against a little. */
export async function reading() {
  const backend = await startBackend();
  const { anna, ben } = backend;
  // The two chats added next bring Anna to 1,000.
  await addChats(backend, anna, 998, 3);
  const [long, short] = [
    ...(await addChats(backend, anna, 1, 10_000)),
    ...(await addChats(backend, anna, 1, 50)),
  ];
  // Exactly one page of the inbox, so that Ben's read returns as many chats as Anna's.
  await addChats(backend, ben, 20, 3);
  await backend.database.exec('analyze');
  const [annas, bens] = [await phoneOf(backend, anna), await phoneOf(backend, ben)];

  const open = (chat: string) => async () => {
    const { data, error } = await annas.queries.getMessages(chat);
    // The short chat holds just these 50, the long one has 9,950 more behind them.
    if (data?.length !== 50) throw error ?? new Error(`${data?.length} messages instead of 50`);
  };
  report(
    'opening a chat of 10,000 messages against one of 50',
    await compare(open(long!), open(short!)),
    1.2,
  );

  const inbox =
    ({ id, queries }: Phone) =>
    async () => {
      const items = await queries.getInboxOrNull(id, false, { limit: 20 });
      if (items?.length !== 20) throw new Error(`${items?.length} chats instead of 20`);
    };
  report(
    'first page of an inbox of 1,000 chats against one of 20',
    await compare(inbox(annas), inbox(bens)),
    1.5,
  );
  await backend.stop();
}
