/** Window width of a layout with the list beside the chat, and the width of its list. */
export const DESKTOP_MIN_WIDTH = 900;
export const DESKTOP_SIDEBAR_WIDTH = 400;

/** Whether the layout with two panes is in force. The phone layout always is. */
export function useDesktopLayout(): boolean {
  return false;
}

/** What a bottom sheet adds to its styles in the layout in force, and how it comes in. */
export const desktopSheet = {
  backdrop: () => undefined,
  sheet: () => undefined,
  floating: () => undefined,
  animation: () => 'slide' as const,
};
