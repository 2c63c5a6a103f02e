// A page can't ask for the phone's owner, so the app lock isn't offered in a browser.

export const hasBiometrics = async (): Promise<boolean> => false;

export const askOwner = async (_prompt: string): Promise<boolean> => false;
