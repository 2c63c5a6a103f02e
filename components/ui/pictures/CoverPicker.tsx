/*
 * Shows a form's cover with controls to change or remove it. A tap picks one photo, uploads it and
 * passes the resulting address to the owner, who holds the value; only the uploading flag is kept
 * here, and it is reported to the owner as well.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { FieldLabel } from '@/components/ui/TextField';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { showAlert } from '@/lib/feedback/alerts';
import { errText } from '@/lib/feedback/dialogs';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { uploadChatMedia } from '@/queries/upload';
import { Cover } from './Picture';
import { pickPhotos } from './photos';

/** Picks a picture and stores it at once. Its owner saves the address with the rest of its form. */
export function CoverPicker(props: {
  value: string | null;
  /**
   * Gets the new address after a successful upload, or null on removal. A cancelled pick or a
   * failed upload doesn't call it, so the old cover stays.
   */
  onChange: (url: string | null) => unknown;
  icon: IconName;
  label?: string;
  aspect?: [number, number];
  /** For a form that must not be saved while its picture is on the way. */
  onUploading?: (uploading: boolean) => void;
}) {
  const { value, onChange, icon, label = 'Cover photo (optional)', aspect = [16, 9] } = props;
  const me = useMyUserId();
  const [uploading, setUploading] = useState(false);

  const choose = async () => {
    // The aspect takes effect because the limit is 1; `pickPhotos` drops it for larger limits.
    const [photo] = await pickPhotos(1, aspect);
    // Leaving before the flags are set means a cancelled pick never holds up the owner's form.
    if (!photo || !me) return;
    setUploading(true);
    props.onUploading?.(true);
    const { url, error } = await uploadChatMedia(me, photo.uri, photo.mimeType);
    setUploading(false);
    // The owner hears that the upload has ended before it gets the address.
    props.onUploading?.(false);
    if (url) onChange(url);
    else showAlert('Could not upload the photo', errText(error, 'Please try again.'));
  };

  // While uploading, the picture can't be pressed and the remove button is gone, so neither a
  // second upload nor a removal can cross the one under way.
  return (
    <View>
      <FieldLabel text={label} />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={value ? 'Change cover photo' : 'Add a cover photo'}
        aria-busy={uploading}
        disabled={uploading}
        onPress={choose}
      >
        <Cover url={value} icon={icon} style={styles.cover} />
        <View style={styles.overlay}>
          {uploading ? (
            <ZelkoLoader dotSize={6} color={theme.white} />
          ) : (
            <>
              <Ionicons name="image-outline" size={15} color={theme.white} />
              <Text style={styles.overlayText}>{value ? 'Change photo' : 'Add a photo'}</Text>
            </>
          )}
        </View>
      </Pressable>
      {!!value && !uploading && (
        <Button
          small
          kind="danger"
          label="Remove photo"
          onPress={() => onChange(null)}
          style={styles.remove}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  cover: { height: 120, borderRadius: radius.m },
  overlay: {
    position: 'absolute',
    right: space.s,
    bottom: space.s,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 30,
    paddingHorizontal: space.m,
    borderRadius: radius.full,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  overlayText: { ...type.small, fontWeight: '600', color: theme.white },
  remove: { alignSelf: 'flex-start', marginTop: space.s },
});
