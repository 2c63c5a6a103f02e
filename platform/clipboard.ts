import * as Clipboard from 'expo-clipboard';

/** Puts a text on the clipboard; false when the system refuses, so that nobody says "Copied" for nothing. */
export async function copyText(text: string): Promise<boolean> {
  try {
    return await Clipboard.setStringAsync(text);
  } catch {
    return false;
  }
}

/** The clipboard's text, empty when there is none or it may not be read. */
export async function pasteText(): Promise<string> {
  try {
    return await Clipboard.getStringAsync();
  } catch {
    return '';
  }
}
