import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

/** Keeps the screen on until the answer is called. Where that is refused, the screen dims as it always does. */
export function keepAwake(tag: string): () => void {
  const awake = activateKeepAwakeAsync(tag);
  awake.catch(() => {});
  return () => void awake.then(() => deactivateKeepAwake(tag)).catch(() => {});
}
