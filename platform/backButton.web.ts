const handlers: (() => boolean)[] = [];

// A browser has no back button of the app's own; Escape does the same work. Open modals take the key on the
// document and stop it there, so it gets here only when none is open.
function onKey(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.isComposing) return;
  for (const handler of [...handlers].reverse()) if (handler()) return;
}

/** Escape, as the back button. The newest handler is asked first; `true` ends the press there. */
export function onBackPress(handler: () => boolean): () => void {
  if (!handlers.length) window.addEventListener('keyup', onKey);
  handlers.push(handler);
  return () => {
    const at = handlers.indexOf(handler);
    if (at >= 0) handlers.splice(at, 1);
    if (!handlers.length) window.removeEventListener('keyup', onKey);
  };
}
