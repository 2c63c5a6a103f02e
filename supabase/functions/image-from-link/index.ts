import { randomBytes } from 'node:crypto';
import { caller } from '../_shared/clients.ts';
import { pictureIn } from '../_shared/picture.ts';
import { type PublicReply, publicFetch } from '../_shared/publicFetch.ts';
import { json, Refusal, serve } from '../_shared/serve.ts';

const LARGEST_BYTES = 10 * 1_048_576;

/** Keeps a copy of a picture from the web among the caller's files and gives its address. */
export default serve(async (request) => {
  const { id, client } = await caller(request);
  const { url } = await request.json().catch(() => ({}));
  if (typeof url !== 'string') throw new Refusal('Paste the link of a picture.');
  const { body, type } = pictureIn(await fetchPicture(url.trim()));
  const path = `${id}/${randomBytes(16).toString('hex')}.${type === 'jpeg' ? 'jpg' : type}`;
  // With the caller's rights: who may not add files may not add them this way either.
  const files = client.storage.from('chat-media');
  const { error } = await files.upload(path, body, { contentType: `image/${type}`, cacheControl: '3600' });
  if (error) throw new Refusal(error.message, 403);
  return json({ url: files.getPublicUrl(path).data.publicUrl });
});

const fetchPicture = (url: string): Promise<PublicReply> =>
  publicFetch(url, { accept: 'image/*', mostBytes: LARGEST_BYTES }).catch((error) => {
    throw error instanceof Refusal ? error : new Refusal('That picture could not be loaded.');
  });
