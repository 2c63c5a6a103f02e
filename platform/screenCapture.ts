import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture';

// Capture stays blocked while anybody holds it. A blocked window shows no preview among the recent apps either.
// Both are refused while the app has no window, when there is nothing to capture.

export const blockCapture = (holder = 'default'): void =>
  void preventScreenCaptureAsync(holder).catch(() => {});

export const allowCapture = (holder = 'default'): void =>
  void allowScreenCaptureAsync(holder).catch(() => {});

export const canBlockCapture: boolean = true;
