/*
 * Starts one relay on the loopback address and asks it for allocations as a client would: which
 * credentials it takes, where data may go and how many allocations a person can hold. The tests
 * share that relay, and their sockets stay open until `afterAll` closes them.
 */
import { createHmac } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { type Address, connect, type Socket } from 'turn-server';
import { afterAll, expect, test } from 'vitest';
import { startRelay } from './relay.ts';

const relay = await startRelay('127.0.0.1', 0);
const sockets: { close(): void }[] = [];
afterAll(async () => {
  for (const socket of sockets) socket.close();
  await relay.stop();
});

const RELAYED_ADDRESS = 0x0016;

/**
 * The password is the HMAC-SHA1 of the user name, which starts with its end in Unix seconds.
 * Negative `secondsLeft` gives a well signed name that has run out.
 */
const signed = (secondsLeft: number, secret = relay.secret, person = 'somebody') => {
  const username = `${Math.floor(Date.now() / 1000) + secondsLeft}:${person}`;
  return { username, password: createHmac('sha1', secret).update(username).digest('base64') };
};

/** `null` when the relay refuses. */
const allocate = (credentials: { username: string; password: string }) =>
  new Promise<{ socket: Socket; address: Address } | null>((resolve) => {
    const socket = connect(relay.url, credentials, () => socket.allocate({}));
    sockets.push(socket);
    socket.on('allocate:success', (reply) =>
      resolve({ socket, address: reply.getAttribute(RELAYED_ADDRESS) }),
    );
    socket.on('allocate:error', () => resolve(null));
  });

test.each([
  ['that have run out', signed(-60)],
  ['signed with another secret', signed(60, 'guessed')],
  ['made of what every object has', { username: '__proto__', password: '[object Object]' }],
])('refuses credentials %s', async (_, credentials) => {
  expect(await allocate(credentials)).toBeNull();
});

test('carries data between its own allocations, and to nothing else on the machine', async () => {
  const service = createSocket('udp4').bind(0, '127.0.0.1');
  sockets.push(service);
  await once(service, 'listening');
  const [atService, atOther]: [string[], string[]] = [[], []];
  service.on('message', (data) => atService.push(String(data)));
  const [one, other] = [(await allocate(signed(60)))!, (await allocate(signed(60)))!];
  other.socket.on('data', (_peer, data) => atOther.push(Buffer.from(data).toString()));
  // A permission counts for an IP address, whatever the port, so this one covers the service too.
  // Only the relay's check of ports keeps data from it.
  for (const { socket } of [one, other]) socket.createPermission([other.address]);

  const inside = { ip: '127.0.0.1', port: (service.address() as AddressInfo).port };
  await expect
    .poll(() => {
      // The forbidden peer goes first in each round, so by the second arrival at the other a leak
      // had its chance to show. Sending again also covers datagrams sent before the permissions
      // stood.
      for (const peer of [inside, other.address]) one.socket.send(peer, Buffer.from('hello'));
      return atOther.length;
    })
    .toBeGreaterThan(1);
  expect(atService).toEqual([]);
});

test('one person gets no more ports by asking with ever new credentials', async () => {
  let held = 0;
  // `60 + held` makes each user name new while the person stays the same. Without a limit, the
  // loop would end at 201.
  while (held <= 200 && (await allocate(signed(60 + held, relay.secret, 'greedy')))) held++;
  expect(held).toBe(200);
  expect(await allocate(signed(60))).not.toBeNull();
});
