/*
 * Lets a bot's photo be chosen and uploaded, and draws the face that is tapped for it. The hook
 * only hands over the address of the uploaded picture; storing it is left to the caller, which
 * passes the hook's result on to the component.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { useWrite } from '@/components/ui/load/useWrite';
import { pickPhotos, uploadPhotos } from '@/components/ui/pictures/photos';
import { showAlert } from '@/lib/feedback/alerts';
import { useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';

/**
 * Given to write as a function where other callers pass a text, so the failure gets its own title
 * and message.
 */
const tellFailure = () => showAlert('Upload failed', 'Could not upload the photo. Try again.');

/** Picks a square photo and uploads it. */
export function usePhotoUpload(onUploaded: (url: string) => unknown) {
  const me = useMyUserId();
  const { write, busy } = useWrite();
  async function choose() {
    // Asks for one photo with sides 1 to 1. An empty pick ends here quietly, before any upload,
    // and so does a missing user id, which the upload needs.
    const photos = await pickPhotos(1, [1, 1]);
    if (!me || !photos.length) return;
    // One photo was asked for, so the first address is the one wanted. A failed write leaves this
    // undefined and the caller isn't told of any photo.
    const url = (await write(tellFailure, () => uploadPhotos(me, photos)))?.value.urls[0];
    if (url) onUploaded(url);
  }
  return { choose, busy };
}

/** A bot's face, as the button that changes it. */
export function BotPhoto(props: {
  label: string;
  url: string | null;
  name: string;
  /**
   * Comes from the caller instead of being made here, so that a form can also watch busy, as the
   * one for new bots does to hold back its own button.
   */
  upload: ReturnType<typeof usePhotoUpload>;
}) {
  const { label, url, name, upload } = props;
  const colors = useSurfaceColors();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={upload.busy}
      onPress={upload.choose}
    >
      <Avatar url={url} name={name} size={62} />
      <View style={[styles.badge, { backgroundColor: colors.button, borderColor: colors.card }]}>
        <Ionicons name={upload.busy ? 'hourglass' : 'camera'} size={12} color={colors.onButton} />
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  badge: { position: 'absolute', right: -3, bottom: -3, padding: 4, borderRadius: 14, borderWidth: 2 },
});
