import { createHmac } from 'node:crypto';
import { caller } from '../_shared/clients.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';

/** A relay stops carrying a call when its credentials run out, so they last longer than any call. */
const LIFETIME_SECONDS = 86_400;

/** Lets the caller use the relay: the one in TURN_URL, or the one that comes with the backend. */
export default serve(async (request) => {
  const { id } = await caller(request);
  const name = setting('TURN_URL') ? 'TURN' : 'OWN_TURN';
  const [urls, secret] = [setting(`${name}_URL`), setting(`${name}_SECRET`)];
  if (!urls || !secret) throw new Refusal('Calls are not set up on this server.', 503);
  const username = `${Math.floor(Date.now() / 1000) + LIFETIME_SECONDS}:${id}`;
  const credential = createHmac('sha1', secret).update(username).digest('base64');
  return json({ iceServers: [{ urls: urls.split(',').map((url) => url.trim()), username, credential }] });
});
