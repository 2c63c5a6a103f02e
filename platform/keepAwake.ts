import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

/** Keeps the screen on until the returned function is called. Each holder counts by itself. */
export function keepAwake(holder: string): () => void {
  activateKeepAwakeAsync(holder).catch(() => {});
  return () => void deactivateKeepAwake(holder).catch(() => {});
}
