/** What a message is, and where the time goes in its bubble. */

export interface BubbleFacts {
  mediaType: string | null;
  mediaUrl: string | null;
  content: string | null;
  isMine: boolean;
  viewOnce: boolean;
  viewed: boolean;
  hasPoll: boolean;
  hasReply: boolean;
  isForwarded: boolean;
  showsForwardCount: boolean;
  hasThread: boolean;
  /** A text look that this very text can carry. */
  hasLook: boolean;
  /** How many emoji the text is made of, when it holds nothing else and at most three. */
  emojiCount: number;
}

export type BubbleKind =
  'photo' | 'video' | 'audio' | 'file' | 'contact' | 'location' | 'poll' | 'checklist' | null;

interface BubbleParts {
  /** A view-once photo or video that is closed: to be opened, or opened already. */
  closedMedia: boolean;
  media: BubbleKind;
  text: boolean;
  paid: boolean;
  look: boolean;
  jumbo: number;
  /** Under the emoji, over the picture, beside the last line, or in a row of its own. */
  meta: 'bare' | 'overlay' | 'inline' | 'card';
}

/** Laying out a text that keeps changing its script takes seconds beyond this, so the rest waits for a tap. */
export const LONGEST_SHOWN = 10_000;

const CHECKLIST = '☑️ ';
const PAID = '🔒 ';
/** Hebrew, Arabic and their neighbours. */
export const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF]/;
const WEB_LINK = /https?:\/\/\S/i;

function mediaOf({ mediaType, mediaUrl, content, hasPoll }: BubbleFacts, closed: boolean): BubbleKind {
  if (hasPoll) return 'poll';
  if (mediaType === 'contact' || mediaType === 'location') return mediaType;
  if (mediaUrl && mediaType === 'image') return closed ? null : 'photo';
  if (mediaUrl && mediaType === 'video') return closed ? null : 'video';
  if (mediaUrl && (mediaType === 'audio' || mediaType === 'file')) return mediaType;
  return !mediaType && content?.startsWith(CHECKLIST) ? 'checklist' : null;
}

export function bubbleParts(facts: BubbleFacts): BubbleParts {
  const content = facts.content ?? '';
  const closedMedia = facts.viewOnce && (facts.viewed || !facts.isMine);
  const media = mediaOf(facts, closedMedia);
  const visual = media === 'photo' || media === 'video';
  // Voice messages keep their length in the content, cards their record; the rest may have a caption.
  const text = !!content.trim() && (!media || visual || media === 'file');
  const paid = text && !facts.mediaType && content.startsWith(PAID);
  const plain = text && !paid && !media;
  const look = plain && facts.hasLook && content.length <= LONGEST_SHOWN;
  const jumbo = plain && !look ? facts.emojiCount : 0;

  const meta = () => {
    if (jumbo && !facts.hasReply && !facts.isForwarded && !facts.showsForwardCount) return 'bare';
    if (visual && !text && !facts.hasThread) return 'overlay';
    if (!text || paid || look || jumbo || RIGHT_TO_LEFT.test(content)) return 'card';
    return WEB_LINK.test(content) && !visual ? 'card' : 'inline';
  };
  return { closedMedia, media, text, paid, look, jumbo, meta: meta() };
}

const RADIUS: Record<string, number> = { square: 6, balloon: 22 };

/** The corners of a bubble: those on the sender's side are small inside a run, and sharp at the tail. */
export function bubbleCorners(shape: {
  isMine: boolean;
  first: boolean;
  last: boolean;
  hasTail: boolean;
  style?: string;
  radius?: number | null;
}) {
  const full = shape.radius ?? RADIUS[shape.style ?? ''] ?? 16;
  const small = Math.min(full, 6);
  const top = shape.first ? full : small;
  const bottom = shape.hasTail ? 4 : shape.last ? full : small;
  return {
    borderTopLeftRadius: shape.isMine ? full : top,
    borderTopRightRadius: shape.isMine ? top : full,
    borderBottomLeftRadius: shape.isMine ? full : bottom,
    borderBottomRightRadius: shape.isMine ? bottom : full,
  };
}

export const TEXT_SIZES: Record<string, { fontSize: number; lineHeight: number }> = {
  small: { fontSize: 13, lineHeight: 18 },
  medium: { fontSize: 15, lineHeight: 21 },
  large: { fontSize: 17, lineHeight: 24 },
  xl: { fontSize: 19, lineHeight: 26 },
};

/** Room below a bubble. */
export function bubbleGap(density: string | undefined, last: boolean): number {
  if (!last) return density === 'compact' ? 1 : 2;
  return density === 'compact' ? 4 : density === 'cozy' ? 7 : 10;
}
