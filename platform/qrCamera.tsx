import { CameraView, useCameraPermissions } from 'expo-camera';
import { StyleSheet } from 'react-native';

/** Whether the camera may be used (`null` until that is known), and the way to ask for it, which gives the answer. */
export function useCameraAccess(): [allowed: boolean | null, ask: () => Promise<boolean>] {
  const [permission, ask] = useCameraPermissions();
  return [permission ? permission.granted : null, async () => (await ask()).granted];
}

/** The back camera, filling its parent. It tells the text of a QR code again and again while that is in view. */
export function QrCamera({ onCode }: { onCode: (text: string) => void }) {
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ data }) => onCode(data)}
      style={StyleSheet.absoluteFill}
    />
  );
}
