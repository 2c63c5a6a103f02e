import { useMemo } from 'react';
import type { ChatMessage, ChatStore } from '@/components/chat/open/chatStore';
import { friendlyError } from '@/lib/backend/friendlyError';
import { userStore, useUserStore } from '@/lib/user/userStore';
import { uuid } from '@/platform/random';
import { type SendQuality, uploadChatMediaWithProgress } from '@/queries/upload';
import { sendToChat, takeReply } from './sendToChat';

export interface MediaAsset {
  uri: string;
  mimeType: string;
  isVideo: boolean;
  viewOnce: boolean;
  /** The picked file's name, if it has one. */
  name: string | null;
}

interface MediaSendOptions {
  /** "original" sends the file as it is, to be downloaded. */
  quality?: SendQuality;
  silent?: boolean;
}

/** A photo or video on its way. It outlives the screen of its chat, so that one that failed can still be saved. */
export interface PendingUpload extends MediaSendOptions {
  /** Becomes the id of the message. */
  id: string;
  conversationId: string;
  asset: MediaAsset;
  caption: string;
  altText?: string;
  replyTo: ChatMessage | null;
  /** 0 to 1. */
  progress: number;
  failed: boolean;
  /** Why the backend refused it. */
  reason?: string;
  /** Where the file is, once it is up. */
  url?: string;
}

const uploads = userStore<PendingUpload[]>({ initial: () => [] });
/** All that is on its way. */
export const pendingUploads = (): PendingUpload[] => uploads.get();

const running = new Map<string, AbortController>();

const find = (id: string) => pendingUploads().find((upload) => upload.id === id);
const change = (id: string, patch: Partial<PendingUpload>) =>
  uploads.set(pendingUploads().map((upload) => (upload.id === id ? { ...upload, ...patch } : upload)));

/** The photos and videos that are on their way into a chat. */
export function useUploads(conversationId: string): PendingUpload[] {
  const all = useUserStore(uploads);
  return useMemo(
    () => all.filter((upload) => upload.conversationId === conversationId),
    [all, conversationId],
  );
}

interface MediaToSend extends MediaSendOptions {
  asset: MediaAsset;
  caption?: string;
  altText?: string;
}

/** Sends photos and videos one after the other, in their order; all of them answer the message being answered. */
export async function sendMedia(chat: ChatStore, items: MediaToSend[]): Promise<void> {
  const replyTo = takeReply(chat);
  const { conversationId } = chat.getState();
  const added = items.map((item) => ({
    ...item,
    id: uuid(),
    conversationId,
    caption: item.caption ?? '',
    replyTo,
    progress: 0,
    failed: false,
  }));
  uploads.set([...pendingUploads(), ...added]);
  for (const { id } of added) await deliver(chat, id);
}

/** Tries a failed one again; what is up already is not sent up twice. */
export const retryUpload = (chat: ChatStore, id: string): Promise<void> => deliver(chat, id);

/** Gives one up, whether it failed or is still under way. */
export function cancelUpload(id: string): void {
  uploads.set(pendingUploads().filter((upload) => upload.id !== id));
  running.get(id)?.abort();
}

async function deliver(chat: ChatStore, id: string): Promise<void> {
  const upload = find(id);
  if (!upload || running.has(id)) return;
  const stop = new AbortController();
  running.set(id, stop);
  try {
    change(id, { failed: false, reason: undefined, progress: upload.url ? 1 : 0 });
    const { url, error: refusal } = upload.url
      ? { url: upload.url, error: null }
      : await uploadFileOf(chat, upload, stop.signal);
    // Given up meanwhile, or somebody else is signed in.
    if (!find(id)) return;
    if (!url)
      return change(id, {
        failed: true,
        reason: friendlyError(refusal?.message).replace(/^Upload failed.*/, ''),
      });
    change(id, { url, progress: 1 });
    const { replyTo, silent } = upload;
    const { error } = await sendToChat(chat, attachmentOf(upload, url), { id, replyTo, silent });
    if (error) change(id, { failed: true, reason: friendlyError(error.message) });
    else uploads.set(pendingUploads().filter((other) => other.id !== id));
  } catch {
    change(id, { failed: true });
  } finally {
    running.delete(id);
  }
}

function uploadFileOf(chat: ChatStore, { id, asset, quality }: PendingUpload, signal: AbortSignal) {
  return uploadChatMediaWithProgress(
    chat.getState().me,
    asset.uri,
    asset.mimeType,
    (progress) => change(id, { progress }),
    quality ?? 'standard',
    signal,
    asset.viewOnce,
  );
}

/** What the message holds. View-once is never a file: files are there to be kept. */
export function attachmentOf(
  { asset, caption, altText, quality }: Pick<PendingUpload, 'asset' | 'caption' | 'altText' | 'quality'>,
  url: string,
  now = Date.now(),
) {
  const { isVideo, viewOnce, mimeType, name } = asset;
  if (quality === 'original' && !viewOnce)
    return {
      content: caption,
      media_url: url,
      media_type: 'file',
      media_name: name || madeName(isVideo, mimeType, now),
    };
  return {
    content: caption,
    media_url: url,
    media_type: isVideo ? 'video' : 'image',
    alt_text: altText,
    view_once: viewOnce,
  };
}

function madeName(isVideo: boolean, mimeType: string, now: number): string {
  const type = mimeType.split('/')[1]?.split(';')[0] || (isVideo ? 'mp4' : 'jpg');
  return `${isVideo ? 'video' : 'photo'}-${now}.${type === 'jpeg' ? 'jpg' : type}`;
}
