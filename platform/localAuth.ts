import * as LocalAuthentication from 'expo-local-authentication';

/** Whether the phone knows its owner's finger or face. */
export async function hasBiometrics(): Promise<boolean> {
  return (await LocalAuthentication.hasHardwareAsync()) && (await LocalAuthentication.isEnrolledAsync());
}

/** Asks the phone's owner to show who they are, by finger, face or the phone's own code. */
export async function askOwner(prompt: string): Promise<boolean> {
  const { success } = await LocalAuthentication.authenticateAsync({
    promptMessage: prompt,
    fallbackLabel: 'Use passcode',
    cancelLabel: 'Cancel',
    disableDeviceFallback: false,
  });
  return success;
}
