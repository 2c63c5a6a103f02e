/** Scroll bars, form controls and the page behind the app follow the app's scheme. */
export function setAppearance(scheme: 'system' | 'light' | 'dark', background: string): void {
  document.documentElement.style.colorScheme = scheme === 'system' ? 'light dark' : scheme;
  document.body.style.backgroundColor = background;
}
