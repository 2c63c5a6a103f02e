/*
 * Tests sending, retrying and giving up uploads, and what their messages hold, with the upload and
 * message queries replaced by fakes. The shared line object records what goes up and what is
 * stored, and a test swaps its upload or store to make one of the two steps fail. The pending list
 * belongs to the uploads module and outlives a test, so it is emptied before each one along with
 * the records.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  attachmentOf,
  cancelUpload,
  type PendingUpload,
  pendingUploads,
  retryUpload,
  sendMedia,
} from '@/components/chat/attachments/uploads';
import { createChatStore } from '@/components/chat/open/chatStore';

type Upload = { url: string | null; signal?: AbortSignal };

/** The line: what goes up and what is stored, each answered as the test says. */
const line = vi.hoisted(() => ({
  up: [] as string[],
  stored: [] as { id: string; content: string; replyToId: string | undefined }[],
  upload: async (uri: string): Promise<{ url: string | null; error?: Error }> => ({
    url: `https://x/${uri}`,
  }),
  // The time comes from how many are stored, counting this one: 1 ms after the epoch for the
  // first, 2 ms for the second. That gives the messages a definite order.
  store: async (): Promise<{ data: unknown; error: { message: string; code?: string } | null }> => ({
    data: { created_at: new Date(line.stored.length).toISOString() },
    error: null,
  }),
}));
// Vitest moves these mocks above the imports, which is why line comes from vi.hoisted. They look
// up line.upload and line.store at each call, so a test can swap them halfway.
vi.mock('@/queries/upload', () => ({
  uploadChatMediaWithProgress: (_me: string, uri: string) => {
    line.up.push(uri);
    return line.upload(uri);
  },
}));
vi.mock('@/queries/chat/messages', () => ({
  sendMessage: (_chat: string, _me: string, content: string, details: { id: string; replyToId: string }) => {
    // Noted before the answer, so an attempt that is refused or lost counts in stored too.
    line.stored.push({ id: details.id, content, replyToId: details.replyToId });
    return line.store();
  },
}));

const asset = (uri: string) => ({ uri, mimeType: 'image/jpeg', isVideo: false, viewOnce: false, name: null });
/**
 * The chat starts with a reply open. Only its id matters here, and the cast lets the rest be left
 * out.
 */
const open = () => {
  const chat = createChatStore({ id: 'chat' });
  chat.setState({ me: 'me', replyTo: { id: 'question' } as never });
  return chat;
};
/**
 * The pending list in short: 'a' while it is under way, 'a failed' after a failure.
 */
const pending = () =>
  pendingUploads().map(({ asset: { uri }, failed }) => `${uri}${failed ? ' failed' : ''}`);

/**
 * Kept aside before any test swaps them, to be put back by the next step.
 */
const { upload, store } = line;
beforeEach(() => {
  for (const { id } of pendingUploads()) cancelUpload(id);
  // Changed in place, because the mocks hold on to this very object.
  Object.assign(line, { up: [], stored: [], upload, store });
});

// The reply is gone from the chat afterwards, yet the second message answers it as well as the
// first.
it('sends several in their order, all as answers, and lists them', async () => {
  const chat = open();
  await sendMedia(chat, [{ asset: asset('a'), caption: 'Look' }, { asset: asset('b') }]);
  expect(line.stored).toMatchObject([
    { content: 'Look', replyToId: 'question' },
    { content: '', replyToId: 'question' },
  ]);
  expect(chat.getState().messages.map(({ media_url }) => media_url)).toEqual(['https://x/a', 'https://x/b']);
  expect([chat.getState().replyTo, pending()]).toEqual([null, []]);
});

// 'a' gets no address and stays behind while 'b' goes through with its empty caption. 'Look' is
// stored only by the retry, hence the order ['', 'Look'].
it('keeps what did not get through, with the rest going on, until it is sent or given up', async () => {
  const chat = open();
  line.upload = async (uri) => ({ url: uri === 'a' ? null : uri });
  await sendMedia(chat, [{ asset: asset('a'), caption: 'Look' }, { asset: asset('b') }]);
  expect(pending()).toEqual(['a failed']);
  line.upload = upload;
  await retryUpload(chat, pendingUploads()[0]!.id);
  expect(line.stored.map(({ content }) => content)).toEqual(['', 'Look']);
  expect(pending()).toEqual([]);
});

it('says why a file was not taken', async () => {
  line.upload = async () => ({ url: null, error: new Error('File too large (max 50 MB).') });
  await sendMedia(open(), [{ asset: asset('a') }]);
  expect(pendingUploads()).toMatchObject([{ failed: true, reason: 'File too large (max 50 MB).' }]);
});

// The first error has no code, so the upload counts as failed. The retry gets 23505, the Postgres
// code for a duplicate key, which means the row is already there and counts as sent. One distinct
// id and a single 'a' in up show that a retry keeps both the id and the uploaded address.
it('makes one message when only the answer got lost', async () => {
  const chat = open();
  line.store = async () => ({ data: null, error: { message: 'fetch failed' } });
  await sendMedia(chat, [{ asset: asset('a') }]);
  line.store = async () => ({ data: null, error: { message: 'duplicate key', code: '23505' } });
  await retryUpload(chat, pendingUploads()[0]!.id);
  expect(new Set(line.stored.map(({ id }) => id)).size).toBe(1);
  expect([line.up, pending()]).toEqual([['a'], []]);
});

it('sends nothing that was given up on its way', async () => {
  const chat = open();
  // Does nothing until an upload starts, then holds the resolver of its promise, so the test can
  // answer after the cancel.
  let arrive = (_answer: Upload) => {};
  line.upload = () => new Promise((resolve) => (arrive = resolve));
  // Not awaited, as the upload is still open. The entry has to be listed by the time this returns,
  // since the next line reads its id.
  const sending = sendMedia(chat, [{ asset: asset('a') }]);
  cancelUpload(pendingUploads()[0]!.id);
  arrive({ url: 'https://x/a' });
  await sending;
  expect([line.stored, pending()]).toEqual([[], []]);
});

describe('what the message holds', () => {
  // 'u' is the address of the uploaded file, and 7 the number that goes into a name made up for
  // it.
  const upload = (change: object, quality?: PendingUpload['quality']) =>
    attachmentOf({ asset: { ...asset('a'), ...change }, caption: 'Hi', altText: 'A', quality }, 'u', 7);

  // View once wins over 'original', so the second case stays an image. A given name is kept;
  // otherwise it is made of the kind, the number and an ending from the MIME type.
  // 'video/webm;codecs=vp9' loses what follows the semicolon and gives 'video-7.webm'.
  it.each([
    ['a photo', {}, undefined, { media_type: 'image', alt_text: 'A', view_once: false }],
    ['a photo to be seen once', { viewOnce: true }, 'original', { media_type: 'image', view_once: true }],
    ['a named file', { name: 'a.heic' }, 'original', { media_type: 'file', media_name: 'a.heic' }],
    ['a file without a name', {}, 'original', { media_type: 'file', media_name: 'photo-7.jpg' }],
    [
      'a video as a file',
      { isVideo: true, mimeType: 'video/webm;codecs=vp9' },
      'original',
      { media_name: 'video-7.webm' },
    ],
  ] as const)('%s', (_, change, quality, holds) =>
    expect(upload(change, quality)).toMatchObject({ content: 'Hi', media_url: 'u', ...holds }),
  );
});

// Here the file goes up and only the storing is refused. The reason is the error's own message,
// just as for a failed upload.
it('says why the backend refused one', async () => {
  line.store = async () => ({ data: null, error: { message: 'Slow mode is on.' } });
  await sendMedia(open(), [{ asset: asset('a') }]);
  expect(pendingUploads()).toMatchObject([{ failed: true, reason: 'Slow mode is on.' }]);
});
