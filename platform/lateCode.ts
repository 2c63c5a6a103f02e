/** On phones all code comes with the app. */
export function waitForCode(_onWaiting: () => void): void {}
