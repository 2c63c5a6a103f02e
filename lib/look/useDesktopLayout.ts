/** Whether the layout with two panes is in force. The phone layout always is. */
export function useDesktopLayout(): boolean {
  return false;
}
