/*
 * Lists the owner's profile photos and lets them add, view, remove or promote one. Every change
 * goes through `write` with `load` to be reloaded, so order and numbering come from the stored
 * list. The first photo counts as the main one. Promoting a photo also reports its address to the
 * parent, whose form carries the avatar separately.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { openPhotos } from '@/components/people/profile/personLinks';
import { AddTile, Removable } from '@/components/people/profile/tiles';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, theme, type } from '@/lib/look/theme';
import {
  addUserPhoto,
  listUserPhotos,
  removeUserPhoto,
  setMainPhoto,
  type UserPhotoRow,
} from '@/queries/people/photos';
import { TileField, usePictureUpload } from './pictureFields';

/**
 * Appears in the hint and decides when the add tile goes away: it shows with 9 photos and is gone
 * with 10.
 */
const MOST = 10;

/** The pictures that people swipe through on my profile. Each change is stored at once. */
export function ProfilePhotos({
  me,
  avatar,
  onMain,
}: {
  me: string;
  /**
   * The avatar in the form, which may differ from the first photo and may not be saved yet.
   */
  avatar: string;
  /**
   * Called after the new main photo has been stored, so that the form doesn't keep the former
   * avatar.
   */
  onMain: (url: string) => void;
}) {
  const { show } = useActionSheet();
  const load = useLoad(['photos', me], () => listUserPhotos(me));
  const { write, isBusy } = useWrite();
  const { upload, uploading } = usePictureUpload(me, [3, 4], 0.8);
  // Empty until the list has been read, so the code below needs no check for missing data.
  const photos = load.data ?? [];

  // Upload and storing are two waits in a row. `uploading` covers the first, and the 'add' key
  // lets the tile ask `isBusy` about the second, so it stays busy until both are over.
  async function add() {
    const url = await upload('Could not upload the photo.');
    if (url) await write('Save failed', () => addUserPhoto(me, url), { key: 'add', reload: load });
  }

  // Hands over the whole list along with the chosen id, and tells the parent only if the write
  // went through.
  async function makeMain(photo: UserPhotoRow) {
    if (await write('Could not change it', () => setMainPhoto(me, photos, photo.id), { reload: load }))
      onMain(photo.url);
  }

  async function remove({ id }: UserPhotoRow) {
    if (await confirmDestructive('Remove photo?', undefined, 'Remove'))
      await write('Could not remove it', () => removeUserPhoto(id), { key: id, reload: load });
  }

  function openMenu(photo: UserPhotoRow, index: number) {
    // Left out of the menu just for the first photo when it is the avatar too, as there would be
    // nothing to change. If another avatar was picked in the meantime, the first photo gets the
    // choice back.
    const choose = {
      label: 'Set as profile picture',
      icon: 'person-circle-outline',
      onPress: () => makeMain(photo),
    } as const;
    show({
      title: 'Profile photo',
      actions: [
        ...(index > 0 || photo.url !== avatar ? [choose] : []),
        {
          label: 'View',
          icon: 'expand-outline',
          // Passes the addresses of the whole list with the tapped position, so the viewer opens
          // on this photo among the others.
          onPress: () =>
            openPhotos(
              photos.map(({ url }) => url),
              index,
            ),
        },
        { label: 'Remove', icon: 'trash-outline', destructive: true, onPress: () => remove(photo) },
      ],
    });
  }

  // A tap opens the menu, while a long press goes straight to the question about removing.
  return (
    <TileField
      label="Profile photos"
      load={load}
      hint={`Add up to ${MOST} photos. People swipe through them when they tap your picture. Tap a photo to make it your main picture.`}
    >
      {photos.map((photo, index) => (
        <Removable key={photo.id} label={`Remove photo ${index + 1}`} onRemove={() => remove(photo)}>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={index ? `Profile photo ${index + 1}` : 'Main profile photo'}
            delayLongPress={400}
            onPress={() => openMenu(photo, index)}
            onLongPress={() => remove(photo)}
          >
            <Picture url={photo.url} alt="" style={styles.tile} />
            {index === 0 && (
              <View style={styles.main}>
                <Text style={styles.mainText}>Main</Text>
              </View>
            )}
          </Pressable>
        </Removable>
      ))}
      {photos.length < MOST && (
        <AddTile
          label="Add a profile photo"
          busy={uploading || isBusy('add')}
          onPress={add}
          style={styles.tile}
        />
      )}
    </TileField>
  );
}

/**
 * 78 by 104 is 3 to 4 (26 × 3 and 26 × 4), the same shape that the upload asks for.
 */
const styles = StyleSheet.create({
  tile: { width: 78, height: 104, borderRadius: radius.s },
  main: {
    position: 'absolute',
    left: 4,
    bottom: 4,
    paddingHorizontal: 6,
    borderRadius: 6,
    backgroundColor: theme.purple,
  },
  mainText: { ...type.caption, fontWeight: '700', color: theme.white },
});
