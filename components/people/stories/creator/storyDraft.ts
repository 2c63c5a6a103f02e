import type { PickedMedia } from '@/platform/mediaPicker';

export const MAX_STORY_ITEMS = 10;
export const STORY_CLIP_MS = 30_000;
const MAX_STORY_CLIPS = 10;
const MIN_TAIL_MS = 3000;
/** What lies beyond this is not posted. */
export const LONGEST_POSTED_MS = STORY_CLIP_MS * MAX_STORY_CLIPS;

export interface PollDraft {
  question: string;
  options: string[];
}

/** A picked photo or video, with what goes on it. */
export interface StoryDraft {
  key: string;
  asset: PickedMedia;
  /** Of a photo. */
  filterKey?: string;
  caption: string;
  poll: PollDraft | null;
  question: string | null;
  /** How far an attempt that failed has come: the next goes on from there. */
  sent?: { url: string; stories: number };
  /** The story at which that attempt failed. It may have arrived all the same, with or without its stickers. */
  doubtful?: string;
}

let made = 0;

export const toDraft = (asset: PickedMedia): StoryDraft => ({
  key: `${Date.now()}-${++made}`,
  asset,
  caption: '',
  poll: null,
  question: null,
});

export interface VideoPart {
  start: number;
  end: number;
}

/** The stretches that a long video is posted as; none for one that is posted whole. */
export function videoParts(durationMs = 0): VideoPart[] {
  const length = Math.round(durationMs);
  if (!(length > STORY_CLIP_MS + MIN_TAIL_MS)) return [];
  const parts: VideoPart[] = [];
  for (let start = 0; start < length && parts.length < MAX_STORY_CLIPS; start += STORY_CLIP_MS) {
    const end = Math.min(start + STORY_CLIP_MS, length);
    const before = parts.at(-1);
    if (before && end - start < MIN_TAIL_MS) before.end = end;
    else parts.push({ start, end });
  }
  return parts;
}

export const partsOf = ({ asset }: StoryDraft) => (asset.isVideo ? videoParts(asset.durationMs) : []);

/** How many stories these still become. */
export const storyCount = (drafts: StoryDraft[]) =>
  drafts.reduce((sum, draft) => sum + Math.max(1, partsOf(draft).length) - (draft.sent?.stories ?? 0), 0);

/** The selected item stays selected; in place of the removed one comes its neighbour. */
export const selectionAfterRemoval = (selected: number, removed: number, countBefore: number) =>
  Math.max(0, Math.min(removed < selected ? selected - 1 : selected, countBefore - 2));

/** The poll as it is posted, or the title and words of what is wrong with it. */
export function checkPoll(form: PollDraft): { poll: PollDraft } | { fault: [string, string] } {
  const question = form.question.trim();
  const options = form.options.map((option) => option.trim()).filter(Boolean);
  if (!question) return { fault: ['Add a question', 'What do you want people to vote on?'] };
  if (options.length < 2) return { fault: ['Add options', 'A poll needs at least two options.'] };
  if (new Set(options.map((option) => option.toLowerCase())).size < options.length)
    return { fault: ['Options repeat', 'Each option needs to be different.'] };
  return { poll: { question, options } };
}
