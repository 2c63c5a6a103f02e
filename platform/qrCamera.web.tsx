import jsQR from 'jsqr';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

// The camera library's own reader for browsers fetches its code from another host, so this one is used instead.

const LOOK_EVERY_MS = 200;
const WIDEST = 720;

const openCamera = async () => navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });

function close(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}

/** Whether the camera may be used (`null` until that is known), and the way to ask for it, which gives the answer. */
export function useCameraAccess(): [allowed: boolean | null, ask: () => Promise<boolean>] {
  const [allowed, setAllowed] = useState<boolean | null>(null);
  useEffect(() => {
    navigator.permissions.query({ name: 'camera' }).then(
      ({ state }) => setAllowed(state === 'granted'),
      // Some browsers tell only when they are asked for it.
      () => setAllowed(false),
    );
  }, []);
  async function ask() {
    const stream = await openCamera().catch(() => null);
    if (stream) close(stream);
    setAllowed(!!stream);
    return !!stream;
  }
  return [allowed, ask];
}

function codeIn(video: HTMLVideoElement, canvas: HTMLCanvasElement): string | undefined {
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen || !video.videoWidth) return;
  canvas.width = Math.min(video.videoWidth, WIDEST);
  canvas.height = (video.videoHeight * canvas.width) / video.videoWidth;
  pen.drawImage(video, 0, 0, canvas.width, canvas.height);
  const { data, width, height } = pen.getImageData(0, 0, canvas.width, canvas.height);
  return jsQR(data, width, height)?.data;
}

/** The back camera, filling its parent. It tells the text of a QR code again and again while that is in view. */
export function QrCamera({ onCode }: { onCode: (text: string) => void }) {
  const element = useRef<HTMLVideoElement>(null);
  const tell = useEffectEvent(onCode);

  useEffect(() => {
    const video = element.current;
    if (!video) return;
    // A camera that another program holds leaves the screen dark.
    const opening = openCamera().catch(() => null);
    opening.then((stream) => {
      video.srcObject = stream;
    });
    const canvas = document.createElement('canvas');
    const timer = setInterval(() => {
      const text = codeIn(video, canvas);
      if (text) tell(text);
    }, LOOK_EVERY_MS);
    return () => {
      clearInterval(timer);
      opening.then((stream) => stream && close(stream));
    };
  }, []);

  return (
    <video
      ref={element}
      autoPlay
      muted
      playsInline
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' }}
    />
  );
}
