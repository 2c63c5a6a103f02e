import { onUserChange } from '@/lib/user/userStore';
import { uuid } from '@/platform/random';

/** A photo or video on its way to the viewer. */
interface Media {
  /** The chat that it belongs to, whose PIN then guards the viewer too. */
  chat?: string;
  uri: string;
  type: string;
  title?: string;
  /** The second that a video begins at. */
  t?: string;
}

/** The one that may only be looked at. In an address it could be changed, kept, and opened again by Forward. */
let held: { key: string; uri: string } | null = null;

onUserChange(() => {
  held = null;
});

/** Where a photo or video opens. Of a protected one the route holds nothing but a key, good for one showing. */
export function viewerRoute({ uri, ...rest }: Media, isProtected: boolean) {
  held = isProtected ? { key: uuid(), uri } : null;
  const params = { ...rest, ...(held ? { held: held.key } : { uri }) };
  return { pathname: '/(app)/media-viewer', params } as const;
}

export const heldMedia = (key: string): string | undefined => (held?.key === key ? held.uri : undefined);

export function dropHeldMedia(key: string): void {
  if (held?.key === key) held = null;
}
