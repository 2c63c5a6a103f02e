/*
 * Shows the edited photo as large as its space allows, with the marks and the touch surface of the
 * current mode over it. The measured size and the shown rectangle give one `fit`, and the drawing,
 * the overlays and the drags all work from it, so a touch lands on the pixel seen under it.
 * Results go to `editor` and come back as new props; only the view's size and the unfinished
 * stroke are kept here.
 */
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ColorMatrix, DrawingView, type Photo } from '@/platform/drawing';
import { cropDrag, strokeDrag, textAt, textDrag } from './drags';
import { drawEdits } from './drawEdits';
import { type EditStroke, fitView, type Point } from './edits';
import { CropFrame, SelectedTextBox, TouchLayer } from './layers';
import type { EditorState } from './useEditor';

/** Room for the marks at the corners. */
const CROP_MARGIN = 22;

/** The photo as it will be sent, and what fingers do on it. */
export function Stage(props: { photo: Photo; matrix: ColorMatrix | null; editor: EditorState }) {
  const { photo, matrix, editor } = props;
  const { mode, edits, crop, selected } = editor;
  // Zero until the first layout, and nothing is drawn or touchable before that.
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  /** Under the finger, and not yet one of the edits. */
  const [stroke, setStroke] = useState<EditStroke | null>(null);

  const isCropping = mode === 'crop';
  // Crop mode shows the whole photo, so the frame can grow again. Taken apart into numbers, an
  // equal rectangle in a new object doesn't make a new `fit`.
  const { x, y, w, h } = isCropping ? editor.whole : crop;
  const fit = useMemo(
    () => fitView(width, height, { x, y, w, h }, isCropping ? CROP_MARGIN : 0),
    [width, height, x, y, w, h, isCropping],
  );
  const drawing = useMemo(() => {
    const shown = stroke ? { ...edits, strokes: [...edits.strokes, stroke] } : edits;
    return drawEdits(photo, shown, matrix, fit, !isCropping);
  }, [photo, edits, stroke, matrix, fit, isCropping]);

  const beginStroke = (touch: Point) =>
    strokeDrag(
      touch,
      fit,
      { color: editor.brushColor, px: editor.brush.px },
      {
        grow: setStroke,
        done(finished) {
          editor.addStroke(finished);
          // Left in place, the stroke would be drawn twice: from here and from the edits.
          setStroke(null);
        },
      },
    );

  // A touch beside all texts clears the selection and starts no drag. `layer` and `selected` stay
  // as they were when the finger came down, so the selecting done here doesn't turn this same tap
  // into the second one.
  function beginText(touch: Point) {
    const layer = textAt(touch, fit, edits.texts);
    editor.select(layer?.id ?? null);
    if (!layer) return null;
    return textDrag(layer, fit, {
      move: (to) => editor.changeText(layer.id, to),
      // The first tap selects, the second edits.
      tap: () => layer === selected && editor.setPrompt({ layer }),
    });
  }

  return (
    <View style={styles.stage} onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>
      {width > 0 && height > 0 && (
        <View style={StyleSheet.absoluteFill}>
          <View accessible role="img" accessibilityLabel="Photo">
            <DrawingView drawing={drawing} width={width} height={height} />
          </View>
          {isCropping && <CropFrame fit={fit} crop={crop} />}
          {isCropping && (
            <TouchLayer
              label="Crop area. Drag the corners to resize, drag inside to move."
              begin={(touch) => cropDrag(touch, fit, crop, editor.aspect.ratio, editor.setCrop)}
            />
          )}
          {mode === 'draw' && <TouchLayer label="Drawing area" begin={beginStroke} />}
          {selected && <SelectedTextBox fit={fit} layer={selected} />}
          {mode === 'text' && (
            <TouchLayer
              label="Text layer. Drag a text to move it, tap a selected text to edit it."
              begin={beginText}
            />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ stage: { flex: 1, overflow: 'hidden' } });
