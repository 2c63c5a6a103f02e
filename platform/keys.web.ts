import type * as phone from './keys';
import { usesTouch } from './touch';

const TICK_MS = 16;
const TICKS_AFTER_WINDOW = 6;

export const onFieldKey: typeof phone.onFieldKey = (handler) => {
  const onKey = (event: KeyboardEvent) => {
    if (!(event.target instanceof HTMLTextAreaElement) || event.shiftKey || event.isComposing) return;
    if (event.target.closest('[role="dialog"]') || !handler(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener('keydown', onKey, true);
  return () => window.removeEventListener('keydown', onKey, true);
};

/** Windows stand beside the app's root in the page. */
const isOtherWindowOpen = (field: Node) =>
  [...document.querySelectorAll('body > :not(#root)')].some(
    (layer) => layer.querySelector('[aria-modal]') && !layer.contains(field),
  );

// A window holds the focus until it has slid away, and then hands it back to what opened it.
export const takeFocus: typeof phone.takeFocus = (field) => {
  if (!(field instanceof HTMLElement)) return () => {};
  field.focus();
  let ticksLeft = isOtherWindowOpen(field) ? TICKS_AFTER_WINDOW : 0;
  const timer = setInterval(() => {
    if (!ticksLeft) return clearInterval(timer);
    if (isOtherWindowOpen(field)) return;
    ticksLeft--;
    field.focus();
  }, TICK_MS);
  return () => clearInterval(timer);
};

export const offerFocus: typeof phone.offerFocus = (field) => {
  const isInWindow = field instanceof HTMLElement && field.closest('[aria-modal]');
  const isTyping = document.activeElement?.matches('input, textarea');
  return takeFocus(usesTouch() || (isTyping && !isInWindow) ? null : field);
};

/** What had the focus when each window opened. */
const openers = new WeakMap<HTMLElement, Element | null>();

// Until a window stands or has gone, the one beneath or before it pulls back any focus that it hears of. When it has
// gone, it hands the focus to what opened it.
export const spareFocus: typeof phone.spareFocus = (moving) => {
  if (!(moving instanceof HTMLElement)) return () => {};
  if (!openers.has(moving)) openers.set(moving, document.activeElement);
  let typedIn: HTMLElement | null = null;
  const hear = (event: Event) => {
    const { target } = event;
    // Between its going and its handing back another field may be chosen, so only the handing back is passed over.
    if (!moving.isConnected && target === openers.get(moving)) return;
    typedIn = target instanceof HTMLElement && target.matches('input, textarea') ? target : null;
    if (typedIn) event.stopPropagation();
  };
  window.addEventListener('focus', hear, true);
  return () => {
    window.removeEventListener('focus', hear, true);
    if (!moving.isConnected) typedIn?.focus();
  };
};

// A field's own `autoFocus` comes too early: until its window stands, the one beneath takes the focus back.
export const FIRST_FIELD: typeof phone.FIRST_FIELD = { dataSet: { firstField: '' } };

export const focusFirstField: typeof phone.focusFirstField = (window) => {
  if (!(window instanceof HTMLElement) || window.querySelector('input:focus, textarea:focus')) return;
  window.querySelector<HTMLElement>('[data-first-field]')?.focus({ preventScroll: true });
};
