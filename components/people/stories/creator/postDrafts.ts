import { afterBake, bakePhotoFilter } from '@/components/ui/photoEditor/bake';
import { filterByKey } from '@/components/ui/photoEditor/filters';
import { messageOf, unwrap } from '@/lib/backend/result';
import { uuid } from '@/platform/random';
import { type StoryAudience, withdrawStory } from '@/queries/people/stories';
import { postStory } from '@/queries/people/storyStickers';
import { uploadChatMediaWithProgress } from '@/queries/upload';
import { partsOf, type StoryDraft } from './storyDraft';

async function upload(me: string, { asset, filterKey }: StoryDraft, onProgress: (fraction: number) => void) {
  const { uri, mimeType } = afterBake(asset, await bakePhotoFilter(asset.uri, filterByKey(filterKey).matrix));
  const { url, error } = await uploadChatMediaWithProgress(me, uri, mimeType, onProgress);
  if (!url) throw error ?? new Error('Upload failed');
  return url;
}

/** The stories of one item. Caption and stickers go on the first. */
function storiesOf(draft: StoryDraft, url: string) {
  const type = draft.asset.isVideo ? ('video' as const) : ('image' as const);
  const clips = partsOf(draft).map(({ start, end }) => ({ clipStartMs: start, clipEndMs: end }));
  const stickers = { poll: draft.poll, question: draft.question ? { prompt: draft.question } : null };
  return (clips.length ? clips : [{}]).map((clip, index) => ({
    media: { url, type, ...clip },
    caption: index ? null : draft.caption,
    stickers: index ? {} : stickers,
  }));
}

/**
 * Posts one item after the other. When one fails, the answer says why and holds what is left, with which another
 * attempt posts nothing twice.
 */
export async function postDrafts(
  me: string,
  drafts: StoryDraft[],
  audience: StoryAudience,
  onProgress: (fraction: number) => void,
): Promise<{ left: StoryDraft[]; error: string | null }> {
  for (const [index, draft] of drafts.entries()) {
    const tell = (fraction: number) => onProgress((index + fraction) / drafts.length);
    let { sent, doubtful } = draft;
    try {
      // Posted anew rather than completed: its words and its audience may have been changed since.
      if (doubtful) await unwrap(withdrawStory(doubtful));
      sent ??= { url: await upload(me, draft, tell), stories: 0 };
      for (const story of storiesOf(draft, sent.url).slice(sent.stories)) {
        doubtful = uuid();
        await postStory(me, story.media, story.caption, audience, story.stickers, doubtful);
        sent = { url: sent.url, stories: sent.stories + 1 };
      }
      tell(1);
    } catch (error) {
      const posted = index ? `${index} of ${drafts.length} were posted. ` : '';
      return {
        left: [{ ...draft, sent, doubtful }, ...drafts.slice(index + 1)],
        error: posted + (messageOf(error) || 'Could not post the story'),
      };
    }
  }
  return { left: [], error: null };
}
