import * as Haptics from 'expo-haptics';
import { Vibration } from 'react-native';

// Feedback is a courtesy: it is started and forgotten, and a phone without it stays quiet.

const start = (feedback: () => Promise<unknown>) => {
  try {
    feedback().catch(() => {});
  } catch {
    // A phone that cannot vibrate stays still.
  }
};

export const impact = (strength: 'light' | 'medium' | 'heavy') =>
  start(() =>
    Haptics.impactAsync(
      {
        light: Haptics.ImpactFeedbackStyle.Light,
        medium: Haptics.ImpactFeedbackStyle.Medium,
        heavy: Haptics.ImpactFeedbackStyle.Heavy,
      }[strength],
    ),
  );

export const notice = (kind: 'success' | 'warning' | 'error') =>
  start(() =>
    Haptics.notificationAsync(
      {
        success: Haptics.NotificationFeedbackType.Success,
        warning: Haptics.NotificationFeedbackType.Warning,
        error: Haptics.NotificationFeedbackType.Error,
      }[kind],
    ),
  );

export const selectionTick = () => start(() => Haptics.selectionAsync());

/** Milliseconds of wait, buzz, wait, buzz …; `repeat` goes on until `stopVibrating`. */
export function vibrate(pattern: number[], repeat = false) {
  try {
    Vibration.vibrate(pattern, repeat);
  } catch {
    // A phone that cannot vibrate stays still.
  }
}

export function stopVibrating() {
  try {
    Vibration.cancel();
  } catch {
    // A phone that cannot vibrate stays still.
  }
}
