import Ionicons from '@expo/vector-icons/Ionicons';

/**
 * To be called before anything is drawn. Left to the icons, the first ones wait for the font, and on a slow line they
 * give up, throw and stay blank. This way none waits: the browser draws them whenever the font has come.
 */
export function loadIconFont(): void {
  Ionicons.loadFont().catch(() => {});
}
