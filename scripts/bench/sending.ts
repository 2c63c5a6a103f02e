/*
 * Times a message from Anna's sending until Ben's phone hears it, against a plain insert followed
 * by a broadcast that returns to its sender. Both wait on one slot, `arrived`, which next() fills
 * anew each time, so the two must never run at once; compare runs them in turn.
 */
import { startBackend } from '../../tests/support/backend.ts';
import { addChat, phoneOf } from './fixtures.ts';
import { compare, report } from './measure.ts';

/** A message from one phone to another, against what it is made of at least: an insert, and a socket's echo. */
export async function sending() {
  const backend = await startBackend();
  const { anna, ben, stranger } = backend;
  // Ben isn't in the second chat, so the bare insert doesn't reach his phone and end the wait for
  // the echo.
  const [shared, unheard] = [await addChat(backend, [anna, ben]), await addChat(backend, [anna, stranger])];
  const [annas, bens] = [await phoneOf(backend, anna), await phoneOf(backend, ben)];

  let arrived = () => {};
  const next = () =>
    new Promise<void>((resolve) => {
      arrived = resolve;
    });
  const app = await bens.start(ben.id, () => arrived());
  const echo = ben.client.channel('echo', { config: { broadcast: { self: true } } });
  echo.on('broadcast', { event: 'echo' }, () => arrived());
  // An echo sent before the channel is joined could be missed.
  await new Promise<void>((resolve) => echo.subscribe((status) => status === 'SUBSCRIBED' && resolve()));

  const send = async () => {
    // The slot is filled before sending, since the message may arrive before sendMessage returns.
    const arrival = next();
    const { error } = await annas.queries.sendMessage(shared, anna.id, 'Are you there?');
    if (error) throw error;
    await arrival;
  };
  const bare = async () => {
    const message = { conversation_id: unheard, sender_id: anna.id, content: 'Are you there?' };
    await anna.client.from('messages').insert(message).throwOnError();
    await Promise.all([next(), echo.send({ type: 'broadcast', event: 'echo', payload: {} })]);
  };
  report('a message from one phone to another against an insert and an echo', await compare(send, bare), 2);
  await Promise.all([app.stop(), ben.client.removeAllChannels()]);
  await backend.stop();
}
