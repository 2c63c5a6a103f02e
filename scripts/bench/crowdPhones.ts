import type { Session } from '@supabase/supabase-js';
import { buildApp, type Phone, phoneMaker, takeRequests } from '../../tests/support/crowd/phones.ts';

// A process that holds a share of the crowd's phones, so that their work isn't counted as the server's.

/** A clock that all processes of a machine share. */
const now = () => performance.timeOrigin + performance.now();

const makePhone = phoneMaker(await buildApp(), process.argv[2]!);
const online = new Map<string, { phone: Phone; app: Awaited<ReturnType<Phone['start']>> }>();

/** Somebody other than its sender has a message. */
export type Heard = { message: string; afterMs: number };

const orders = {
  async comeOnline(session: Session, openChat: { id: string; otherUserId?: string } | null) {
    const phone = await makePhone(session);
    const app = await phone.start(phone.id, ({ content, sender_id }) => {
      const [message = '', sentAt] = content!.split(' sent at ');
      if (sender_id !== phone.id) process.send!({ message, afterMs: now() - Number(sentAt) } satisfies Heard);
    });
    if (openChat) app.open({ ...openChat, convType: openChat.otherUserId ? 'dm' : 'group' });
    online.set(phone.id, { phone, app });
  },
  async send(person: string, chat: string, message: string) {
    const { error } = await online
      .get(person)!
      .phone.queries.sendMessage(chat, person, `${message} sent at ${now()}`);
    if (error) throw new Error(error.message);
  },
  takeRequests: () => takeRequests([...online.values()].map(({ phone }) => phone)),
};
export type Orders = typeof orders;

process.on('message', async ({ id, name, values }: { id: number; name: keyof Orders; values: unknown[] }) => {
  try {
    process.send!({ id, answer: await Reflect.apply(orders[name], null, values) });
  } catch (error) {
    process.send!({ id, error: String(error) });
  }
});
process.on('disconnect', () => process.exit());
process.send!({ id: 0 });
