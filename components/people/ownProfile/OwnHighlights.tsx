/*
 * Shows the pinned pictures as tiles and lets the owner add or remove them. Adding takes two
 * steps: the add tile uploads a picture and leaves its address in `unnamed`, which opens the title
 * prompt, and `pin` then stores address and title together. Adding and removing both hand
 * `highlights` to `write` for reloading, so the tiles follow what is stored instead of being
 * patched here.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { AddTile, Removable, SCRIM } from '@/components/people/profile/tiles';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, theme, type } from '@/lib/look/theme';
import { addHighlight, listHighlights, removeHighlight } from '@/queries/people/highlights';
import { TileField, usePictureUpload } from './pictureFields';

/** The pictures that I pin to my profile. Each change is stored at once. */
export function OwnHighlights({ me }: { me: string }) {
  const highlights = useLoad(['highlights', me], () => listHighlights(me));
  const { write } = useWrite();
  const { upload, uploading } = usePictureUpload(me, [9, 16], 0.85);
  // The address of an uploaded picture that still waits for its title. It starts undefined, and
  // becomes null when the prompt is closed or nothing was picked; `!!unnamed` treats these alike
  // and keeps the prompt shut.
  const [unnamed, setUnnamed] = useState<string | null>();

  // Clears the address after a successful write and not before. When the write fails, `unnamed` is
  // left as it is, so the same picture can be submitted again without another upload. The title is
  // optional, and a tile without one gets no caption.
  async function pin(title: string) {
    if (
      unnamed &&
      (await write('Error', () => addHighlight(me, unnamed, 'image', title), { reload: highlights }))
    )
      setUnnamed(null);
  }

  // Reached from the `Removable` wrapper as well as by a long press on the tile, so the question
  // is asked here, once for both ways.
  async function remove(id: string) {
    if (await confirmDestructive('Remove highlight?', undefined, 'Remove'))
      await write('Could not remove it', () => removeHighlight(id), { key: id, reload: highlights });
  }

  return (
    <>
      <TileField
        label="Story highlights"
        load={highlights}
        hint="Pin permanent stories to your profile. Long-press to remove."
      >
        {highlights.data?.map(({ id, media_url, title }, index) => (
          <Removable key={id} label={`Remove highlight ${title ?? index + 1}`} onRemove={() => remove(id)}>
            <Pressable
              accessible={false}
              tabIndex={-1}
              delayLongPress={400}
              onLongPress={() => remove(id)}
              style={styles.tile}
            >
              <Picture url={media_url} alt="" style={styles.tile} />
              {!!title && (
                <Text numberOfLines={1} style={styles.title}>
                  {title}
                </Text>
              )}
            </Pressable>
          </Removable>
        ))}
        <AddTile
          label="Add a highlight"
          busy={uploading}
          onPress={() => upload().then(setUnnamed)}
          style={styles.tile}
        />
      </TileField>
      <TextPromptModal
        visible={!!unnamed}
        title="Name this highlight"
        preview={<Picture url={unnamed} alt="" style={styles.preview} />}
        placeholder="Title (optional)…"
        maxLength={30}
        optional
        submitLabel="Pin"
        onSubmit={pin}
        onClose={() => setUnnamed(null)}
      />
    </>
  );
}

/**
 * `tile` sizes the pressable, the picture in it and the add tile, which keeps the row even. Its
 * hidden overflow cuts the title strip to the rounded corners.
 */
const styles = StyleSheet.create({
  tile: { width: 90, height: 130, borderRadius: radius.s, overflow: 'hidden' },
  title: {
    ...type.caption,
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    padding: space.xs,
    textAlign: 'center',
    fontWeight: '600',
    color: theme.white,
    backgroundColor: SCRIM,
  },
  preview: { height: 220, marginTop: space.s, borderRadius: radius.m },
});
