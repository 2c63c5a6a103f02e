import { BackHandler } from 'react-native';

/** The hardware back button. The newest handler is asked first; `true` ends the press there. */
export function onBackPress(handler: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
  return () => subscription.remove();
}

/** Something lies on top that Back is to close. A phone asks the app before it leaves it, so nothing is to prepare. */
export function expectBackPress() {}

/** The Escape key, where no handler of the back button has taken it. A phone has none. */
export function onEscape(_handler: () => void): () => void {
  return () => {};
}
