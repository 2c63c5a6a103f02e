/*
 * Holds the list of picked items and the index of the selected one, and offers the actions that
 * change them. Picked and captured media both go through `add`, which enforces the limit on items.
 * Actions that shorten the list also set the index, so that it doesn't point past the end.
 */
import { useState } from 'react';
import { showAlert } from '@/lib/feedback/alerts';
import { showError } from '@/lib/feedback/dialogs';
import { mediaPickQuality } from '@/lib/settings/prefs';
import { captureMedia, type PickedMedia, pickMedia } from '@/platform/mediaPicker';
import { MAX_STORY_ITEMS, type StoryDraft, selectionAfterRemoval, toDraft } from './storyDraft';

const LONGEST_RECORDING_SECONDS = 120;

/** What was picked for the new stories, and which of it is being worked on. */
export function useDrafts() {
  const [drafts, setDrafts] = useState<StoryDraft[]>([]);
  const [selected, select] = useState(0);
  const room = MAX_STORY_ITEMS - drafts.length;

  function add(assets: PickedMedia[]) {
    if (assets.length > room) {
      const added = room ? `Only the first ${room} were added. ` : '';
      showAlert('That’s the most', `${added}You can post up to ${MAX_STORY_ITEMS} at once.`);
    }
    const fresh = assets.slice(0, room).map(toDraft);
    if (!fresh.length) return;
    // The old length is the index of the first new item: with three drafts present, the fourth
    // gets selected.
    select(drafts.length);
    setDrafts((now) => [...now, ...fresh]);
  }

  return {
    drafts,
    selected,
    select,
    /** Answers `false` when the picker was closed without a choice. */
    async pick(): Promise<boolean> {
      // The limit stays at 1 even when there is no room, so the picker still opens and `add` then
      // explains the maximum.
      const choice = { kind: 'any', limit: Math.max(1, room), quality: mediaPickQuality() } as const;
      const assets = await pickMedia(choice).catch((error) => showError('Could not open this', error));
      if (assets) add(assets);
      // Only an empty list gives `false`. After an error there is no list, and the answer is
      // `true`.
      return assets?.length !== 0;
    },
    async capture() {
      const taken = await captureMedia({
        kind: 'any',
        quality: mediaPickQuality(),
        longestVideoSeconds: LONGEST_RECORDING_SECONDS,
      }).catch((error) => showError('Could not open the camera', error));
      if (taken === 'denied') showAlert('Camera access required');
      else if (taken) add([taken]);
    },
    change: (patch: Partial<StoryDraft>) =>
      setDrafts((now) => now.map((draft, index) => (index === selected ? { ...draft, ...patch } : draft))),
    remove(removed: number) {
      // The new index is worked out from the length before the removal, as `selectionAfterRemoval`
      // expects.
      select(selectionAfterRemoval(selected, removed, drafts.length));
      setDrafts(drafts.filter((_, index) => index !== removed));
    },
    keepOnly(left: StoryDraft[]) {
      select(0);
      setDrafts(left);
    },
  };
}
