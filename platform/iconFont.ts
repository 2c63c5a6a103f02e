/** On a phone the font is a part of the app, and the first icon loads it. */
export function loadIconFont(): void {}
