import * as Sharing from 'expo-sharing';
import { Share } from 'react-native';
import { writeCacheFile } from './files';

export const hasShareSheet = (): boolean => true;

/** Opens the system's share sheet with a text. False when it was closed again or failed. */
export async function shareText(text: string, title?: string): Promise<boolean> {
  try {
    return (
      (await Share.share({ message: text, title }, { dialogTitle: title })).action !== Share.dismissedAction
    );
  } catch {
    return false;
  }
}

export interface SharedFile {
  name: string;
  mimeType?: string;
  /** The type by the name that some systems use. */
  uti?: string;
  title?: string;
}

/** Opens the share sheet with a local file. True once it was shown. */
export async function shareFile(
  uri: string,
  { mimeType, uti, title }: Partial<SharedFile> = {},
): Promise<boolean> {
  try {
    if (!(await Sharing.isAvailableAsync())) return false;
    await Sharing.shareAsync(uri, { mimeType, UTI: uti, dialogTitle: title });
    return true;
  } catch {
    return false;
  }
}

/** The same with a file made from a text. */
export async function shareTextFile(text: string, file: SharedFile): Promise<boolean> {
  try {
    return await shareFile(await writeCacheFile(file.name, text, file.mimeType), file);
  } catch {
    return false;
  }
}
