/*
 * Opens the owner's menu for a kept story and carries out what is chosen: save, hide, show again
 * or delete. Changes go to the server first; only after that succeeds are the rows of the given
 * load adjusted in place, so the grid follows without being read again. Which actions appear
 * depends on whether the story is hidden at the moment.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import type { Load } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { saveRemoteMediaToGallery } from '@/lib/media/saveMedia';
import { deleteGalleryStory, type GalleryStoryRow, setGalleryHidden } from '@/queries/people/gallery';
import { dayLabel } from './dayLabel';

/**
 * Anything but 'video' is saved as an image. A false result is answered with advice about the
 * permission.
 */
async function save({ media_url, media_type }: GalleryStoryRow) {
  if (await saveRemoteMediaToGallery(media_url, media_type === 'video' ? 'video' : 'image'))
    toast('Saved to your phone', 'success');
  else showAlert('Could not save', 'Allow Vantiro to save to your photos, then try again.');
}

/** What the owner can do with a kept story. The stories of one long video change together. */
export function useStoryOptions(stories: Load<GalleryStoryRow[]>): (story: GalleryStoryRow) => void {
  const { show } = useActionSheet();
  const { write } = useWrite();

  // Serves both directions: true hides the story, false brings it back.
  async function hide({ id, media_url }: GalleryStoryRow, gallery_hidden: boolean) {
    // Stopping here on a failed write keeps the rows and the toast from claiming a change that did
    // not happen.
    if (!(await write('Could not update', () => setGalleryHidden(id, gallery_hidden), { key: id }))) return;
    // The request names one `id`, but rows are matched by `media_url`, because the parts of one
    // long video share it. With three such rows, all three change at once.
    stories.change((rows) =>
      rows.map((row) => (row.media_url === media_url ? { ...row, gallery_hidden } : row)),
    );
    toast(gallery_hidden ? 'Hidden from your profile' : 'Back in your gallery', 'success');
  }

  async function remove({ id, media_url }: GalleryStoryRow) {
    if (!(await write('Could not delete', () => deleteGalleryStory(id), { key: id }))) return;
    // Matched by address as in `hide`, so every part of a long video leaves the grid.
    stories.change((rows) => rows.filter((row) => row.media_url !== media_url));
    toast('Story deleted', 'success');
  }

  // Used for stories that are already hidden, where the menu offers deletion directly and nothing
  // else would ask first.
  const askToDelete = async (story: GalleryStoryRow) =>
    (await confirmDestructive('Delete this story?', 'It goes from your gallery for good.')) && remove(story);

  // This alert is itself the confirmation, so its Delete button goes straight to `remove` without
  // a second question.
  const askHowToRemove = (story: GalleryStoryRow) =>
    showAlert('Remove from gallery?', 'Hide it from your profile, or delete the story for good.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Hide', onPress: () => hide(story, true) },
      { text: 'Delete', style: 'destructive', onPress: () => remove(story) },
    ]);

  // The menu is built on each call from the story passed in, so its choices match that row's
  // `gallery_hidden` at that time.
  return (story) => {
    const title = `Story · ${dayLabel(story.created_at)}`;
    const saving = { label: 'Save to phone', icon: 'download-outline', onPress: () => save(story) } as const;
    // A visible story gets one "Remove" entry that leads on to the choice between hiding and
    // deleting. A hidden one has no need of that choice and gets showing and deleting as separate
    // entries.
    if (!story.gallery_hidden) {
      return show({
        title,
        actions: [
          { label: 'Remove from gallery', icon: 'eye-off-outline', onPress: () => askHowToRemove(story) },
          saving,
        ],
      });
    }
    show({
      title,
      message: 'Hidden from your profile. Only you can see it.',
      actions: [
        { label: 'Show in gallery', icon: 'eye-outline', onPress: () => hide(story, false) },
        saving,
        {
          label: 'Delete story',
          icon: 'trash-outline',
          destructive: true,
          onPress: () => askToDelete(story),
        },
      ],
    });
  };
}
