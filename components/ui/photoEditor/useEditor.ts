/*
 * Keeps the state of editing one photo and turns each action into a new edits value. Every change
 * to the edits is a functional update of one state, while the rotated size and the crop are worked
 * out from it again on each render. Mode, aspect, selection and text prompt are held beside it;
 * the pens come from the caller, so they can outlast the photo.
 */
import { useState } from 'react';
import type { Photo } from '@/platform/drawing';
import {
  ASPECTS,
  BRUSH_SIZES,
  type CropRect,
  cropOf,
  cropToAspect,
  DRAW_COLORS,
  type EditStroke,
  EMPTY_EDITS,
  newTextId,
  resetCrop,
  rotatedSize,
  rotateEditsCW,
  TEXT_SIZES,
  type TextLayer,
  textSizeIn,
  withCrop,
  withText,
} from './edits';

export type Mode = 'filters' | 'crop' | 'draw' | 'text';
type Aspect = (typeof ASPECTS)[number];
type TextSize = (typeof TEXT_SIZES)[number];

/** The brush and the look of new texts. They stay from one photo to the next. */
export function usePens() {
  const [brushColor, setBrushColor] = useState(DRAW_COLORS[2]!);
  const [brush, setBrush] = useState<(typeof BRUSH_SIZES)[number]>(BRUSH_SIZES[1]);
  const [textColor, setTextColor] = useState(DRAW_COLORS[0]!);
  const [textSize, setTextSize] = useState<TextSize>(TEXT_SIZES[1]);
  return { brushColor, setBrushColor, brush, setBrush, textColor, setTextColor, textSize, setTextSize };
}
export type Pens = ReturnType<typeof usePens>;

/** What has been done to one photo, and all that can be done to it. */
export function useEditor({ width, height }: Photo, pens: Pens, editsSoFar = () => EMPTY_EDITS) {
  const [mode, setMode] = useState<Mode>('filters');
  // The function itself is handed to useState, so its result counts only as the initial value.
  const [edits, setEdits] = useState(editsSoFar);
  const [aspect, setAspect] = useState<Aspect>(ASPECTS[0]);
  const [selectedId, select] = useState<string | null>(null);
  /** With no layer it asks for a new text. */
  const [prompt, setPrompt] = useState<{ layer?: TextLayer } | null>(null);

  const { w, h } = rotatedSize(width, height, edits.rotation);
  const crop = cropOf(edits, w, h);
  const setCrop = (to: CropRect) => setEdits((now) => withCrop(now, to, w, h));
  const changeText = (id: string | null, patch: Partial<TextLayer>) =>
    id && setEdits((now) => withText(now, id, patch));

  return {
    ...pens,
    mode,
    edits,
    aspect,
    whole: { x: 0, y: 0, w, h },
    crop,
    selected: edits.texts.find(({ id }) => id === selectedId),
    prompt,
    setCrop,
    select,
    setPrompt,
    changeText,
    changeMode(to: Mode) {
      select(null);
      setMode(to);
    },
    pickAspect(to: Aspect) {
      setAspect(to);
      if (to.ratio) setCrop(cropToAspect(crop, to.ratio, w, h));
    },
    rotate() {
      // The height comes from the rotation in `now`, not from this render's `h`, so two quick
      // turns each use their own.
      setEdits((now) => rotateEditsCW(now, rotatedSize(width, height, now.rotation).h));
      // A square is still square after a quarter turn; any other ratio would be turned over, so
      // the choice falls back to the first.
      if (aspect.key !== 'square') setAspect(ASPECTS[0]);
    },
    resetCrop() {
      // This calls the imported function, as a method in an object literal adds no name to its own
      // scope.
      setEdits((now) => resetCrop(now, width, height));
      setAspect(ASPECTS[0]);
    },
    addStroke: (stroke: EditStroke) => setEdits((now) => ({ ...now, strokes: [...now.strokes, stroke] })),
    undoStroke: () => setEdits((now) => ({ ...now, strokes: now.strokes.slice(0, -1) })),
    setColorForText(color: string) {
      pens.setTextColor(color);
      changeText(selectedId, { color });
    },
    setSizeForText(size: TextSize) {
      pens.setTextSize(size);
      changeText(selectedId, { size: textSizeIn(crop, size.share) });
    },
    submitText(text: string) {
      setPrompt(null);
      // `prompt` is still this render's value, although it was set to null just above.
      if (prompt?.layer) return changeText(prompt.layer.id, { text });
      // A new text starts at the middle of the crop: with x 100 and w 400 it gets x 300.
      const layer = {
        id: newTextId(),
        text,
        color: pens.textColor,
        size: textSizeIn(crop, pens.textSize.share),
        x: crop.x + crop.w / 2,
        y: crop.y + crop.h / 2,
      };
      setEdits((now) => ({ ...now, texts: [...now.texts, layer] }));
      select(layer.id);
    },
    deleteText() {
      setEdits((now) => ({ ...now, texts: now.texts.filter(({ id }) => id !== selectedId) }));
      select(null);
    },
  };
}
export type EditorState = ReturnType<typeof useEditor>;
