/*
 * Manages the user's own profile photos as a grid of tiles with an action menu. An attempted
 * change goes to the server and is followed by `load`, so the grid shows the stored list and not a
 * local guess. The first photo in that list counts as the main one. Adding a photo and choosing
 * the main one share a busy runner, while removal goes through a question of its own.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Picture } from '@/components/ui/pictures/Picture';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { pickMedia } from '@/platform/mediaPicker';
import {
  addUserPhoto,
  listUserPhotos,
  removeUserPhoto,
  setMainPhoto,
  type UserPhotoRow,
} from '@/queries/people/photos';
import { uploadChatMedia } from '@/queries/upload';

/**
 * With ten photos the add tile is no longer drawn, which is how the limit is kept here.
 */
const MOST = 10;

/** The pictures that people swipe through on my profile. Each change is stored at once. */
export function ProfilePhotos({ me, onMain }: { me: string; onMain: (url: string) => void }) {
  const router = useRouter();
  const { show } = useActionSheet();
  const colors = useSurfaceColors();
  const [photos, setPhotos] = useState<UserPhotoRow[]>([]);
  const [busy, run] = useBusy();

  const load = useCallback(async () => {
    setPhotos(await listUserPhotos(me));
  }, [me]);
  // Runs again when `me` changes, since `load` is rebuilt then. A failed read leaves the photos as
  // they were.
  useEffect(() => {
    load().catch(() => {});
  }, [load]);

  // The row stores the address that the upload returns, so the file has to go up first. Picking
  // nothing ends it quietly, and an upload without an address ends it before a row is written.
  const add = () =>
    run(async () => {
      const [picked] = await pickMedia({ quality: 0.8, aspect: [3, 4] });
      if (!picked) return;
      const { url } = await uploadChatMedia(me, picked.uri, picked.mimeType);
      if (!url) return showAlert('Upload failed', 'Could not upload the photo.');
      const { error } = await addUserPhoto(me, url);
      if (error) showAlert('Save failed', error.message);
      await load();
    });

  // `onMain` hears of the new picture only when it was stored, while the reload follows a reported
  // error as well. The whole list is handed over along with the chosen id.
  const makeMain = (photo: UserPhotoRow) =>
    run(async () => {
      const { error } = await setMainPhoto(me, photos, photo.id);
      if (error) showAlert('Could not change it', error.message);
      else onMain(photo.url);
      await load();
    });

  // The removal sits in the handler of the Remove button, so Cancel leaves the photo alone. A long
  // press comes straight here, and the menu by its last entry.
  const askRemove = (photo: UserPhotoRow) =>
    showAlert('Remove photo?', undefined, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Remove',
        style: 'destructive',
        onPress: async () => {
          const { error } = await removeUserPhoto(photo.id);
          if (error) showAlert('Could not remove it', error.message);
          await load();
        },
      },
    ]);

  const openMenu = (photo: UserPhotoRow, index: number) =>
    show({
      title: 'Profile photo',
      actions: [
        { label: 'Set as profile picture', icon: 'person-circle-outline', onPress: () => makeMain(photo) },
        {
          label: 'View',
          icon: 'expand-outline',
          // Route params are text, so the addresses travel as one JSON string and the index as
          // digits. The list and the index come from the same order, which makes the index point
          // at the tapped photo.
          onPress: () =>
            router.push({
              pathname: '/(app)/avatar-viewer',
              params: { urls: JSON.stringify(photos.map(({ url }) => url)), index: String(index) },
            } as never),
        },
        { label: 'Remove', icon: 'trash-outline', destructive: true, onPress: () => askRemove(photo) },
      ],
    });

  return (
    <View>
      <Text style={[styles.label, { color: colors.subtle }]}>Profile photos</Text>
      <View style={styles.tiles}>
        {photos.map((photo, index) => (
          <Pressable
            key={photo.id}
            accessibilityRole="button"
            accessibilityLabel={index ? `Profile photo ${index + 1}` : 'Main profile photo'}
            onPress={() => openMenu(photo, index)}
            onLongPress={() => askRemove(photo)}
          >
            <Picture url={photo.url} alt="" style={styles.tile} />
            {index === 0 && <Text style={styles.main}>Main</Text>}
          </Pressable>
        ))}
        {photos.length < MOST && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Add a profile photo"
            disabled={busy}
            onPress={add}
            style={[styles.tile, styles.add, { borderColor: colors.muted }]}
          >
            <Ionicons name={busy ? 'hourglass-outline' : 'add'} size={26} color={colors.accent} />
          </Pressable>
        )}
      </View>
      <Text style={[styles.hint, { color: colors.muted }]}>
        Add up to {MOST} photos. People swipe through them when they tap your picture. Tap a photo to make it
        your main picture.
      </Text>
    </View>
  );
}

/**
 * A tile of 78 by 104 has the 3 to 4 shape asked of the picker, so a photo cropped that way
 * matches its tile. The "Main" label needs its hidden overflow for the rounded corners to clip the
 * background on iOS.
 */
const styles = StyleSheet.create({
  label: { ...type.small, fontWeight: '600', marginBottom: 6 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  tile: { width: 78, height: 104, borderRadius: radius.s },
  add: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderStyle: 'dashed' },
  main: {
    ...type.caption,
    position: 'absolute',
    left: 4,
    bottom: 4,
    paddingHorizontal: 6,
    borderRadius: 6,
    overflow: 'hidden',
    fontWeight: '700',
    color: theme.white,
    backgroundColor: theme.purple,
  },
  hint: { ...type.small, marginTop: 6 },
});
