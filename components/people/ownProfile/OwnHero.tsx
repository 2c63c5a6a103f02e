import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ProfileHero, pictureRing } from '@/components/people/profile/ProfileHero';
import { Avatar } from '@/components/ui/Avatar';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, theme, type } from '@/lib/look/theme';
import { pickMedia } from '@/platform/mediaPicker';
import { updateCoverPhoto } from '@/queries/people/users';
import { uploadChatMedia } from '@/queries/upload';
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
  const [cover, setCover] = useState(props.cover);
  const [uploading, setUploading] = useState<'cover' | 'picture' | null>(null);

  const upload = async (which: 'cover' | 'picture', aspect: [number, number]) => {
    const [picked] = await pickMedia({ quality: 0.85, aspect });
    if (!picked) return null;
    setUploading(which);
    const { url, error } = await uploadChatMedia(me, picked.uri, picked.mimeType);
    setUploading(null);
    if (!url) showAlert('Upload failed', error?.message ?? 'Could not upload photo. Try again.');
    return url;
  };
  const changeCover = async () => {
    const url = await upload('cover', [3, 1]);
    if (!url) return;
    const { error } = await updateCoverPhoto(me, url);
    if (error) return showAlert('Save failed', error.message);
    setCover(url);
    inboxChanged();
  };
  const changePicture = async () => {
    const avatar_url = await upload('picture', [1, 1]);
    if (avatar_url) onChange({ avatar_url });
  };

  const coverLabel = uploading === 'cover' ? 'Uploading…' : cover ? 'Edit cover' : 'Add cover';
  return (
    <ProfileHero
      cover={cover}
      name={form.display_name.trim() || 'Your name'}
      lines={[email]}
      picture={
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Change your picture"
          disabled={!!uploading}
          onPress={changePicture}
        >
          <View style={pictureRing}>
            <Avatar url={form.avatar_url} name={form.display_name} size={96} />
          </View>
          <View style={styles.camera}>
            <Ionicons name={uploading === 'picture' ? 'hourglass' : 'camera'} size={14} color={theme.white} />
          </View>
        </Pressable>
      }
    >
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={coverLabel}
        disabled={!!uploading}
        onPress={changeCover}
        style={StyleSheet.absoluteFill}
      >
        <View style={styles.cover}>
          <Ionicons name={uploading === 'cover' ? 'hourglass' : 'camera'} size={15} color={theme.white} />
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
