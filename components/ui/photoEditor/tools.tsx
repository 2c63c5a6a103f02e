/*
 * Renders the controls of the photo editor: the strip of filters, a set of tools each for crop,
 * drawing and text, and the bar that switches between modes. The components keep no state of their
 * own; they show what the editor or their props say and report a press through a callback, and the
 * change comes back with the next render. Aspects, brushes and text sizes are matched by identity
 * against the tables in `edits`, so the editor has to hold those very entries, since an equal copy
 * would show as not chosen.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useMemo } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Chip } from '@/components/ui/Chip';
import { IconButton } from '@/components/ui/IconButton';
import { Swatches } from '@/components/ui/Swatches';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { type ColorMatrix, DrawingView, type Photo } from '@/platform/drawing';
import { drawEdits } from './drawEdits';
import { ASPECTS, BRUSH_SIZES, COLOR_NAMES, DRAW_COLORS, EMPTY_EDITS, fitView, TEXT_SIZES } from './edits';
import { PHOTO_FILTERS } from './filters';
import type { EditorState, Mode } from './useEditor';

/**
 * Side of a thumbnail. The fit and the view that shows it both use it, and have to agree.
 */
const THUMB = 56;

function FilterThumb({ photo, matrix }: { photo: Photo; matrix: ColorMatrix | null }) {
  // The matrices are constants, so choosing another filter renders the strip again without
  // building these drawings anew.
  const drawing = useMemo(() => {
    const side = Math.min(photo.width, photo.height);
    // The largest square in the middle: a photo of 4000 by 3000 gives one of 3000 starting at x
    // 500. `drawEdits` clips to it by default.
    const middle = { x: (photo.width - side) / 2, y: (photo.height - side) / 2, w: side, h: side };
    // Goes through the same `drawEdits` as the stage, but with empty edits: a thumbnail shows the
    // photo unturned and without strokes or texts.
    return drawEdits(photo, EMPTY_EDITS, matrix, fitView(THUMB, THUMB, middle));
  }, [photo, matrix]);
  return <DrawingView drawing={drawing} width={THUMB} height={THUMB} />;
}

/**
 * Reports only the key; `filterByKey` leads from there to the matrix.
 */
export function FilterStrip(props: { photo: Photo; chosen: string; onSelect: (key: string) => void }) {
  const { text, subtle } = useSurfaceColors();
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
      {PHOTO_FILTERS.map(({ key, label, matrix }) => {
        const chosen = key === props.chosen;
        return (
          <Pressable
            key={key}
            accessibilityRole="radio"
            accessibilityLabel={`${label} filter`}
            aria-checked={chosen}
            onPress={() => props.onSelect(key)}
            style={styles.labelled}
          >
            <View style={[styles.thumb, chosen && { borderColor: theme.purple }]}>
              <FilterThumb photo={props.photo} matrix={matrix} />
            </View>
            <Text
              numberOfLines={1}
              style={[styles.label, chosen ? { color: text, fontWeight: '700' } : { color: subtle }]}
            >
              {label}
            </Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

/**
 * Hands all its props on, `disabled` included, and adds the round look shared with `SizeButton`.
 */
const Tool = (props: { icon: IconName; label: string; onPress: () => void; disabled?: boolean }) => (
  <IconButton {...props} color={theme.white} style={styles.round} />
);

/**
 * One choice out of a row, for brushes and text sizes alike. What is inside is just a dot or a
 * letter, so `label` has to say which size it is.
 */
function SizeButton(props: { label: string; chosen: boolean; onPress: () => void; children: ReactNode }) {
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={props.label}
      aria-checked={props.chosen}
      onPress={props.onPress}
      style={[styles.round, props.chosen && { borderColor: theme.purpleLight }]}
    >
      {props.children}
    </Pressable>
  );
}

export function CropTools({ editor }: { editor: EditorState }) {
  // `edits.crop` is null for the whole photo, while `editor.crop` is a rectangle even then. Reset
  // therefore needs this one to know whether there is a crop or a turn to undo; strokes and texts
  // don't count, as a reset keeps them.
  const { crop, rotation } = editor.edits;
  return (
    <>
      <View style={styles.line}>
        {ASPECTS.map((aspect) => (
          <Chip
            key={aspect.key}
            label={aspect.label}
            name={`${aspect.label} crop`}
            chosen={aspect === editor.aspect}
            onPress={() => editor.pickAspect(aspect)}
          />
        ))}
      </View>
      <View style={styles.line}>
        <Tool icon="refresh" label="Rotate 90°" onPress={editor.rotate} />
        <Tool
          icon="scan-outline"
          label="Reset crop"
          onPress={editor.resetCrop}
          disabled={!crop && !rotation}
        />
      </View>
    </>
  );
}

/**
 * The colours are the keys of `COLOR_NAMES`, so no swatch can lack a name.
 */
const Colors = (props: { value: string; onChange: (color: string) => void }) => (
  <View style={styles.line}>
    <Swatches {...props} colors={DRAW_COLORS} names={COLOR_NAMES} />
  </View>
);

/**
 * The dots preview the brush in its current colour. They are two points wider than the stroke, 6,
 * 11 and 20, and `aspectRatio` in the style gives them their height. Undo has nothing to take back
 * while there are no strokes.
 */
export function DrawTools({ editor }: { editor: EditorState }) {
  return (
    <>
      <Colors value={editor.brushColor} onChange={editor.setBrushColor} />
      <View style={styles.line}>
        {BRUSH_SIZES.map((brush) => (
          <SizeButton
            key={brush.key}
            label={`${brush.label} brush`}
            chosen={brush === editor.brush}
            onPress={() => editor.setBrush(brush)}
          >
            <View style={[styles.dot, { width: brush.px + 2, backgroundColor: editor.brushColor }]} />
          </SizeButton>
        ))}
        <Tool
          icon="arrow-undo"
          label="Undo"
          onPress={editor.undoStroke}
          disabled={!editor.edits.strokes.length}
        />
      </View>
    </>
  );
}

export function TextTools({ editor }: { editor: EditorState }) {
  // With a text selected, the colours show that text's own; without one, `editor.textColor`.
  // Editing and deleting need a selection, so their buttons appear only then. The pencil opens the
  // same prompt as a tap on the selected text in the stage, while adding opens it without a layer.
  // The letters of 12, 16 and 20 only show the order of the sizes: the real size is a share of the
  // crop's shorter side.
  const { selected } = editor;
  return (
    <>
      <Colors value={selected?.color ?? editor.textColor} onChange={editor.setColorForText} />
      <View style={styles.line}>
        <Button small label="Add text" onPress={() => editor.setPrompt({})} />
        {TEXT_SIZES.map((size, index) => (
          <SizeButton
            key={size.key}
            label={`${size.label} text`}
            chosen={size === editor.textSize}
            onPress={() => editor.setSizeForText(size)}
          >
            <Text style={[styles.letter, { fontSize: 12 + 4 * index }]}>A</Text>
          </SizeButton>
        ))}
        {selected && (
          <Tool icon="pencil" label="Edit text" onPress={() => editor.setPrompt({ layer: selected })} />
        )}
        {selected && <Tool icon="trash-outline" label="Delete text" onPress={editor.deleteText} />}
      </View>
    </>
  );
}

/**
 * In the order of the tabs. Filters is the one mode for which `Stage` lays no touch layer over the
 * photo.
 */
const MODES: { mode: Mode; label: string; icon: IconName }[] = [
  { mode: 'filters', label: 'Filters', icon: 'color-filter-outline' },
  { mode: 'crop', label: 'Crop', icon: 'crop' },
  { mode: 'draw', label: 'Draw', icon: 'brush-outline' },
  { mode: 'text', label: 'Text', icon: 'text' },
];

/**
 * Changing the mode takes the old touch layer off the stage, which ends a drag still held there as
 * not lifted: a stroke is kept, and a text gets no tap.
 */
export function ModeBar({ editor }: { editor: EditorState }) {
  const { text, subtle } = useSurfaceColors();
  return (
    <View accessibilityRole="tablist" style={styles.line}>
      {MODES.map(({ mode, label, icon }) => {
        const chosen = mode === editor.mode;
        return (
          <Pressable
            key={mode}
            accessibilityRole="tab"
            accessibilityLabel={label}
            aria-selected={chosen}
            hitSlop={touch(4)}
            onPress={() => editor.changeMode(mode)}
            style={[styles.labelled, styles.tab]}
          >
            <Ionicons name={icon} size={21} color={chosen ? theme.purpleLight : subtle} />
            <Text style={[styles.label, { color: chosen ? text : subtle }]}>{label}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The borders of `thumb` and `round` are there from the start, only transparent, so choosing one
 * changes a colour and shifts nothing. `flexGrow` in `strip` centres the filters when they fit,
 * and they still scroll when they don't.
 */
const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
  },
  strip: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
  },
  labelled: { alignItems: 'center', gap: 2 },
  label: { fontSize: type.small.fontSize - 1 },
  thumb: { borderWidth: 2, borderColor: 'transparent', borderRadius: 10, overflow: 'hidden' },
  round: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.full,
    borderWidth: 2,
    borderColor: 'transparent',
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  dot: { aspectRatio: 1, borderRadius: radius.full },
  letter: { color: theme.white, fontWeight: '700' },
  tab: { minWidth: 72, paddingVertical: space.xs },
});
