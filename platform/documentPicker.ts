import * as DocumentPicker from 'expo-document-picker';

interface PickedDocument {
  uri: string;
  name: string;
  mimeType: string;
  /** Bytes, when the system tells. */
  size?: number;
}

/** Files of the given types; none when the person changed their mind. */
export async function pickDocuments({
  types = ['*/*'],
  multiple = false,
}: {
  types?: string[];
  multiple?: boolean;
} = {}): Promise<PickedDocument[]> {
  // Copied, since the right to read the original ends with the picker.
  const { assets } = await DocumentPicker.getDocumentAsync({
    type: types,
    multiple,
    copyToCacheDirectory: true,
  });
  return (assets ?? []).map(({ uri, name, mimeType, size }) => ({
    uri,
    name,
    mimeType: mimeType || 'application/octet-stream',
    size,
  }));
}
