let ringsTamed = false;

/** Dialogs take the focus by script, and the browser would frame them. What people reach by keyboard keeps its ring. */
function tameFocusRings() {
  if (ringsTamed) return;
  ringsTamed = true;
  const style = document.createElement('style');
  style.textContent = ':is(div:not([tabindex]), [tabindex="-1"]):focus-visible { outline: none }';
  document.head.append(style);
}

/** Scroll bars, form controls and the page behind the app follow the app's scheme. */
export function setAppearance(scheme: 'system' | 'light' | 'dark', background: string): void {
  document.documentElement.style.colorScheme = scheme === 'system' ? 'light dark' : scheme;
  document.body.style.backgroundColor = background;
  tameFocusRings();
}
