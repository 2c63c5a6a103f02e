import { useEffect, useRef } from 'react';
import { expectBackPress, onBackPress } from '@/platform/backButton';
import { platformName } from '@/platform/device';

interface Layer {
  close: () => void;
  isWindow: boolean;
}

const layers: Layer[] = [];

/** Closes the newest open layer. `false` when there is none. */
export function closeTopBackLayer(): boolean {
  const top = layers.at(-1);
  top?.close();
  return top !== undefined;
}

/** Puts a layer on the stack; the result takes it off again, wherever it stands by then. */
export function pushBackLayer(close: () => void, isWindow = false): () => void {
  const layer: Layer = { close, isWindow };
  layers.push(layer);
  expectBackPress();
  const stopListening = onBackPress(closeTopBackLayer);
  return () => {
    stopListening();
    const at = layers.indexOf(layer);
    if (at >= 0) layers.splice(at, 1);
  };
}

/** While `active`, the back button closes this layer (a search field, a selection, a sheet) before it goes back. */
export function useBackLayer(active: boolean, onClose: () => void, isWindow = false): void {
  const latest = useRef(onClose);
  latest.current = onClose;
  useEffect(() => (active ? pushBackLayer(() => latest.current(), isWindow) : undefined), [active, isWindow]);
}

const closeTopWindow = () => layers.findLast((layer) => layer.isWindow)?.close();

/**
 * The same for a modal window. On a phone it gets the press by itself; a browser's Back knows nothing of it.
 * Gives the window's `onRequestClose`: while a new window still fades in, a browser hands Escape to the one beneath.
 */
export function useWindowLayer(active: boolean, onClose: () => void): () => void {
  const inBrowser = platformName === 'web';
  useBackLayer(active && inBrowser, onClose, true);
  return inBrowser ? closeTopWindow : onClose;
}
