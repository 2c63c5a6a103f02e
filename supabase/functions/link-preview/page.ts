/** What a page says about itself in its head. */
interface PageInfo {
  title: string | null;
  description: string | null;
  siteName: string | null;
  /** The whole address of its picture. */
  image: string | null;
}

// Pages come from anywhere: every pattern has a limit, so that a hostile one costs no more than its length.
const META = /<meta\s[^<>]{1,4000}>/gi;
const ATTRIBUTE = /([\w:-]{1,40})\s{0,9}=\s{0,9}(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))/g;
const TITLE = /<title[^<>]{0,400}>([^<]{1,2000})/i;
const CHARSET = /charset\s{0,9}=\s{0,9}["']?([\w-]{1,40})/i;

const ENTITIES: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  ndash: '–',
  mdash: '—',
  hellip: '…',
  laquo: '«',
  raquo: '»',
  ldquo: '“',
  rdquo: '”',
  lsquo: '‘',
  rsquo: '’',
  copy: '©',
  reg: '®',
  trade: '™',
  euro: '€',
  middot: '·',
  bull: '•',
};

function decodeEntities(text: string): string {
  return text.replace(/&(?:#(\d{1,7})|#x([\da-f]{1,6})|([a-z]{2,8}));/gi, (whole, decimal, hex, name) => {
    if (name) return ENTITIES[name.toLowerCase()] ?? whole;
    const code = decimal ? Number(decimal) : Number.parseInt(hex, 16);
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });
}

const clean = (text: string | undefined, most: number): string | null =>
  [
    ...decodeEntities(text ?? '')
      .replace(/\s+/g, ' ')
      .trim(),
  ]
    .slice(0, most)
    .join('') || null;

/** The text of a page, in the character set that the server or the page itself names. */
export function decodePage(body: Uint8Array, contentType: string): string {
  const start = new TextDecoder('latin1').decode(body.subarray(0, 2048));
  const charset = CHARSET.exec(contentType)?.[1] ?? CHARSET.exec(start)?.[1] ?? 'utf-8';
  try {
    return new TextDecoder(charset).decode(body);
  } catch {
    return new TextDecoder().decode(body);
  }
}

/** `url` is where the page was found, after redirects. */
export function readPage(html: string, url: string): PageInfo {
  const found = new Map<string, string>();
  for (const [tag] of html.matchAll(META)) {
    const attributes = new Map<string, string>();
    for (const [, name = '', double, single, bare] of tag.matchAll(ATTRIBUTE))
      attributes.set(name.toLowerCase(), double ?? single ?? bare ?? '');
    const name = (attributes.get('property') ?? attributes.get('name'))?.toLowerCase();
    const content = attributes.get('content');
    if (name && content && !found.has(name)) found.set(name, content);
  }
  const first = (...names: string[]) => names.map((name) => found.get(name)).find(Boolean);
  const image = decodeEntities(first('og:image:secure_url', 'og:image', 'twitter:image') ?? '').trim();
  return {
    title: clean(first('og:title', 'twitter:title') ?? TITLE.exec(html)?.[1], 300),
    description: clean(first('og:description', 'twitter:description', 'description'), 600),
    siteName: clean(first('og:site_name'), 100) ?? new URL(url).hostname.replace(/^www\./, ''),
    image: image && URL.canParse(image, url) ? new URL(image, url).href : null,
  };
}
