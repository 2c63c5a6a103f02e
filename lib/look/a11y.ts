import { getPrefs } from '@/lib/settings/prefs';
import { openSystemSettings } from '@/platform/intents';

/** The extra touchable area around a control: `n`, and more for people who asked for larger targets. */
export function touch(n = 0): number {
  return getPrefs().a11y_larger_touch_targets ? n + 10 : n;
}

/** A screen reader's hint, unless the user switched hints off. */
export function a11yHint(text?: string): string | undefined {
  return getPrefs().a11y_screen_reader_hints === false ? undefined : text;
}

/** The phone's accessibility settings, where voice control is switched on. */
export function openVoiceControlSettings(): void {
  openSystemSettings('android.settings.ACCESSIBILITY_SETTINGS');
}

/** Whether a mouse rests on a control, which only a browser tells. */
export const isHovered = (state: { pressed: boolean; hovered?: boolean }): boolean => state.hovered === true;
