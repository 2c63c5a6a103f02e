/*
 * Draws the top of the profile editor: a cover and an avatar that can each be pressed to pick and
 * upload a picture. From the upload on, the two take different ways. A new cover is written to the
 * profile straight away and then held in local state, while a new avatar goes to the parent as a
 * patch and waits there until the form is saved. Name and avatar are drawn from the form, so
 * unsaved edits already show here.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ProfileHero, pictureRing } from '@/components/people/profile/ProfileHero';
import { Avatar } from '@/components/ui/Avatar';
import { useWrite } from '@/components/ui/load/useWrite';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { radius, space, theme, type } from '@/lib/look/theme';
import { updateCoverPhoto } from '@/queries/people/users';
import { usePictureUpload } from './pictureFields';
import type { ProfileForm } from './profileForm';

/** Cover and picture to change. The cover is stored at once, the picture with the rest of the form. */
export function OwnHero(props: {
  me: string;
  email: string;
  cover: string | null;
  form: ProfileForm;
  onChange: (patch: Partial<ProfileForm>) => void;
}) {
  const { me, email, form, onChange } = props;
  // `props.cover` gives just the starting value. A later change of the prop is not taken over,
  // which is why `changeCover` sets the new address itself.
  const [cover, setCover] = useState(props.cover);
  const { write } = useWrite();
  // Two separate hooks, so that a running cover upload disables the cover button and leaves the
  // avatar's alone.
  const newCover = usePictureUpload(me, [3, 1], 0.85);
  const newPicture = usePictureUpload(me, [1, 1], 0.8);

  async function changeCover() {
    const url = await newCover.upload();
    // Without an address there is nothing to store, and after a failed write the old cover has to
    // stay on screen. Both cases leave before `setCover`.
    if (!url || !(await write('Save failed', () => updateCoverPhoto(me, url)))) return;
    setCover(url);
    inboxChanged();
  }

  async function changePicture() {
    const avatar_url = await newPicture.upload('Could not upload photo. Try again.');
    // A cancelled or failed upload gives no address; passing that on would overwrite the avatar in
    // the form.
    if (avatar_url) onChange({ avatar_url });
  }

  // A running upload comes before the other two labels. The same text is read out as the button's
  // name.
  const coverLabel = newCover.uploading ? 'Uploading…' : cover ? 'Edit cover' : 'Add cover';
  return (
    <ProfileHero
      cover={cover}
      name={form.display_name.trim() || 'Your name'}
      lines={[email]}
      picture={
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Change your picture"
          disabled={newPicture.uploading}
          onPress={changePicture}
        >
          <View style={pictureRing}>
            <Avatar url={form.avatar_url} name={form.display_name} size={96} />
          </View>
          <View style={styles.camera}>
            <Ionicons name={newPicture.uploading ? 'hourglass' : 'camera'} size={14} color={theme.white} />
          </View>
        </Pressable>
      }
    >
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={coverLabel}
        disabled={newCover.uploading}
        onPress={changeCover}
        style={StyleSheet.absoluteFill}
      >
        <View style={styles.cover}>
          <Ionicons name={newCover.uploading ? 'hourglass' : 'camera'} size={15} color={theme.white} />
          <Text style={styles.coverText}>{coverLabel}</Text>
        </View>
      </Pressable>
    </ProfileHero>
  );
}

const styles = StyleSheet.create({
  camera: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: 30,
    height: 30,
    borderRadius: radius.full,
    borderWidth: 2,
    borderColor: theme.white,
    backgroundColor: theme.purple,
    alignItems: 'center',
    justifyContent: 'center',
  },
  cover: {
    position: 'absolute',
    top: space.m,
    right: space.m,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    borderRadius: radius.full,
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  coverText: { ...type.small, fontWeight: '600', color: theme.white },
});
