/*
 * Draws a listing's photos as a row that scrolls sideways, where they can be added, removed or
 * moved to the front. It keeps no photos of its own: each change builds a new array for onChange,
 * and the parent has to pass that array back for it to show.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { Picture } from '@/components/ui/pictures/Picture';
import { type PickedPhoto, pickPhotos } from '@/components/ui/pictures/photos';
import { FieldLabel } from '@/components/ui/TextField';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';

/**
 * Also sets how many may be picked: with 4 photos held, the picker is asked for 2. At 6 the add
 * tile is gone, so the picker is not asked for 0.
 */
const MOST_PHOTOS = 6;

/** The photos of a listing that is being written. The first is its cover. */
export function PhotoStrip({
  photos,
  onChange,
}: {
  /**
   * The uri is the React key of a tile, so no two photos in here may share one.
   */
  photos: PickedPhoto[];
  /**
   * Gets the whole new list in its new order, not just the photo that changed.
   */
  onChange: (photos: PickedPhoto[]) => void;
}) {
  const colors = useSurfaceColors();
  // Compares objects, not uris, so it must be given a photo out of `photos` itself. It serves
  // removal and the choice of cover alike: with a, b, c, tapping c gives c, a, b.
  const without = (photo: PickedPhoto) => photos.filter((other) => other !== photo);

  async function addPhotos() {
    const picked = await pickPhotos(MOST_PHOTOS - photos.length);
    // New photos go to the end, so the cover stays as it was. Those whose uri is already held are
    // dropped to keep the tile keys unique: holding a and b, a pick of b and c gives a, b, c.
    onChange([...photos, ...picked.filter(({ uri }) => !photos.some((held) => held.uri === uri))]);
  }

  return (
    <View>
      <FieldLabel text={`Photos (${photos.length}/${MOST_PHOTOS})`} />
      <ScrollView horizontal keyboardShouldPersistTaps="handled" contentContainerStyle={styles.strip}>
        {photos.map((photo, index) => (
          <View key={photo.uri}>
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={index ? 'Make this the cover photo' : 'Cover photo'}
              onPress={() => onChange([photo, ...without(photo)])}
            >
              <Picture url={photo.uri} alt="" style={styles.tile} />
              {index === 0 && <Pill label="Cover" style={styles.tag} />}
            </Pressable>
            <IconButton
              icon="close"
              label="Remove photo"
              size={16}
              color={colors.text}
              onPress={() => onChange(without(photo))}
              style={[styles.remove, { backgroundColor: colors.card }]}
            />
          </View>
        ))}
        {photos.length < MOST_PHOTOS && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Add photos"
            onPress={addPhotos}
            style={[styles.tile, styles.add, { backgroundColor: colors.tint }]}
          >
            <Ionicons name="camera-outline" size={26} color={colors.accent} />
            <Words kind="muted" tone="accent">
              Add
            </Words>
          </Pressable>
        )}
      </ScrollView>
      {photos.length > 1 && (
        <Words kind="caption" style={styles.hint}>
          Tap a photo to make it the cover.
        </Words>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { gap: space.s },
  tile: { width: 92, height: 92, borderRadius: radius.m },
  add: { alignItems: 'center', justifyContent: 'center' },
  tag: { position: 'absolute', left: space.xs, bottom: space.xs },
  remove: {
    position: 'absolute',
    top: space.xs,
    right: space.xs,
    padding: space.xs,
    borderRadius: radius.full,
  },
  hint: { marginTop: space.s },
});
