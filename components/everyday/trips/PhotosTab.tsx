/*
 * Shows a trip's photos in a grid of three columns and handles adding, opening and removing them.
 * Adding takes two steps for each photo: the file is uploaded first, then the resulting address is
 * stored with the trip under an id made here. Photos go one at a time so that the button can count
 * them, and the grid is read again once at the end. Ids of failed additions outlive the tab in a
 * map at module level.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { newId } from '@/lib/backend/newId';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { a11yHint } from '@/lib/look/a11y';
import { radius } from '@/lib/look/theme';
import { mediaPickQuality } from '@/lib/settings/prefs';
import { type PickedMedia, pickMedia } from '@/platform/mediaPicker';
import { addTripPhoto, deleteTripPhoto, listTripPhotos, type TripPhotoRow } from '@/queries/everyday/trips';
import { uploadChatMedia } from '@/queries/upload';
import type { TripView } from './trips';

/**
 * Passed to the query as its limit; 120 photos fill 40 complete rows of three.
 */
const MOST_SHOWN = 120;
const MOST_PICKED = 10;

/** The ids of photos that were told as not added, and may be there all the same: picked again, they keep them. */
const unsure = new Map<string, string>();

/** Answers with what went wrong, if anything did. */
async function addPhoto(tripId: string, me: string, photo: PickedMedia) {
  // Without an address there is nothing to store. No id is remembered in this case, since the trip
  // was never asked to add the photo.
  const { url, error } = await uploadChatMedia(me, photo.uri, photo.mimeType);
  if (!url) return error?.message || 'Upload failed';
  // Recognises the same photo when it is picked again, by file name (or uri if it has none) and
  // size. The user and trip are part of the key, so the same picture added to another trip gets
  // its own id. JSON keeps the parts apart, which plain joining would not.
  const key = JSON.stringify([me, tripId, photo.fileName ?? photo.uri, photo.size]);
  const id = unsure.get(key) ?? newId();
  const failure = (await addTripPhoto(tripId, url, id)).error;
  // If storing fails under id A, picking the photo again sends A once more. After a success the
  // entry goes, so adding the same photo later on purpose gets a new id.
  if (failure) unsure.set(key, id);
  else unsure.delete(key);
  return failure?.message;
}

export function PhotosTab({ trip, me, canEdit, isOrganizer }: TripView) {
  const router = useRouter();
  const photos = useLoad(['trip', trip.id, 'photos'], () => listTripPhotos(trip.id, MOST_SHOWN));
  const { write } = useWrite();
  // Serves as both the button's label and its lock: any text here disables picking until the run
  // is over.
  const [progress, setProgress] = useState<string | null>(null);

  async function pick() {
    const picked = await pickMedia({ limit: MOST_PICKED, quality: mediaPickQuality() });
    let firstFailure: string | undefined;
    // A failed photo does not end the loop. With three picked and the second failing, the first
    // and third are still added, and only the first failure's message is shown.
    for (const [index, photo] of picked.entries()) {
      setProgress(`Uploading ${index + 1} of ${picked.length}…`);
      const failure = await addPhoto(trip.id, me, photo);
      firstFailure ??= failure;
    }
    setProgress(null);
    if (firstFailure) showAlert('Some photos were not added', firstFailure);
    // Read again even if some failed, because others may have been stored. An empty pick skips
    // this.
    if (picked.length) photos.reload();
  }

  async function remove({ id }: TripPhotoRow) {
    if (await confirmDestructive('Remove this photo?', 'It is removed from the trip for everyone.', 'Remove'))
      await write('Could not remove', () => deleteTripPhoto(id), { key: id, reload: photos });
  }

  function cell(photo: TripPhotoRow) {
    // The organizer may remove any photo, others just their own. For the rest a long press does
    // nothing, and the spoken hint leaves out the hold.
    const mayRemove = isOrganizer || photo.user_id === me;
    const params = { uri: photo.url, type: 'image', title: trip.title };
    return (
      <Pressable
        key={photo.id}
        accessibilityRole="imagebutton"
        accessibilityLabel={photo.caption || 'Trip photo'}
        accessibilityHint={a11yHint(mayRemove ? 'Opens the photo. Hold to remove it' : 'Opens the photo')}
        onPress={() => router.push({ pathname: '/(app)/media-viewer', params })}
        onLongPress={() => mayRemove && remove(photo)}
        style={styles.cell}
      >
        <Picture url={photo.url} alt="" style={styles.photo} />
      </Pressable>
    );
  }

  return (
    <Loaded load={photos} failure="Could not load photos">
      {(all) => (
        <>
          {canEdit && (
            <Button
              icon="images-outline"
              label={progress ?? 'Add photos'}
              disabled={!!progress}
              onPress={pick}
            />
          )}
          {all.length ? (
            <>
              <View style={styles.grid}>{all.map(cell)}</View>
              <Words kind="caption" center>
                Hold a photo you added to remove it.
              </Words>
            </>
          ) : (
            <EmptyState
              icon="images-outline"
              title="No photos yet"
              body={canEdit ? 'Add photos from the trip so everyone has them.' : undefined}
            />
          )}
        </>
      )}
    </Loaded>
  );
}

/**
 * Each cell has 2 of padding, leaving 4 between photos, and the grid's margin of -2 cancels the
 * padding at its outer edges. Three times 33.33% stays just below the full width, so the third
 * cell does not wrap.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -2 },
  cell: { width: '33.33%', aspectRatio: 1, padding: 2 },
  photo: { flex: 1, borderRadius: radius.s },
});
