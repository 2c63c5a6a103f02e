import { BACKEND_URL } from '@/lib/backend/config';

const STORED =
  /^https?:\/\/[^/\s]+(\/storage\/v1\/object\/(?:public|sign)(?:\/[\w-][\w.%-]*)+(?:\?[\w.=&%-]*)?)$/;
const ON_THIS_PHONE = /^(file:|content:|blob:|data:|\/[\w-])/;

/**
 * Where to fetch a picture, sound or file that somebody named: from our own storage, or from this phone. Empty for
 * anything else, since another host would learn who looks, from where and when. The host in a stored address counts
 * for nothing: the sender may know the backend by another name, or have made one up.
 */
export function ownMedia(address: string | null | undefined): string {
  if (!address || ON_THIS_PHONE.test(address)) return address ?? '';
  const path = STORED.exec(address)?.[1];
  return path ? BACKEND_URL + path : '';
}
