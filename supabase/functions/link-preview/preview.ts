import { pictureIn } from '../_shared/picture.ts';
import { type PublicFetchOptions, publicFetch } from '../_shared/publicFetch.ts';
import { decodePage, readPage } from './page.ts';

/** A preview as the app shows it and the database keeps it. */
export interface Preview {
  url: string;
  title: string | null;
  description: string | null;
  site_name: string | null;
  image_url: string | null;
  ok: boolean;
}

const PAGE_BYTES = 512 * 1024;
const PICTURE_BYTES = 5 * 1_048_576;

interface Options extends Pick<PublicFetchOptions, 'isAllowed'> {
  /** Puts a picture into our own storage and tells where it is, so that readers don't show themselves elsewhere. */
  keepPicture: (picture: { body: Uint8Array; type: string }) => Promise<string | null>;
}

/** Reads a page. One that can't be read, or must not be, gives a preview that says so. */
export async function makePreview(url: string, { keepPicture, isAllowed }: Options): Promise<Preview> {
  const nothing = { url, title: null, description: null, site_name: null, image_url: null, ok: false };
  try {
    const page = await publicFetch(url, {
      accept: 'text/html,application/xhtml+xml',
      mostBytes: PAGE_BYTES,
      isAllowed,
    });
    if (page.status < 200 || page.status > 299 || !/html/.test(page.type)) return nothing;
    const { title, description, siteName, image } = readPage(
      decodePage(page.body, page.contentType),
      page.url,
    );
    if (!title) return nothing;
    const picture = image
      ? await publicFetch(image, { accept: 'image/*', mostBytes: PICTURE_BYTES, isAllowed })
          .then((reply) => keepPicture(pictureIn(reply)))
          .catch(() => null)
      : null;
    return { url, title, description, site_name: siteName, image_url: picture, ok: true };
  } catch {
    return nothing;
  }
}
