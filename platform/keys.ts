import type { TextInputInstance } from 'react-native';

/** Hears the keys that are pressed in a field of several lines before the field does; `true` keeps a key from it. */
export function onFieldKey(_handler: (key: string) => boolean): () => void {
  return () => {};
}

/** Gives a field the focus, also against a window that is just closing. The result gives that up. */
export function takeFocus(field: TextInputInstance | null): () => void {
  field?.focus();
  return () => {};
}

/** The same for a field that has just appeared, if no keyboard would rise for it and nobody is typing elsewhere. */
export function offerFocus(_field: TextInputInstance | null): () => void {
  return () => {};
}

/** Called when a window begins to open or close, and the result when it has: meanwhile a field keeps the focus. */
export function spareFocus(_window: unknown): () => void {
  return () => {};
}

/** Marks a field that is to have the focus once its window stands. A phone needs no mark. */
export const FIRST_FIELD: object = {};

/** Gives the focus to the marked field of a window, unless somebody is typing in that window already. */
export function focusFirstField(_window: unknown): void {}
