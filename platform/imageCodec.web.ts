/** A picture's size no longer than `maxDim` on its longer side, never larger than it was. */
export function fitWithin(width: number, height: number, maxDim: number): { width: number; height: number } {
  const scale = Math.min(1, maxDim / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Shrinks a picture and encodes it as JPEG, transparent parts in white. `null` when it can't be read. */
export async function encodeJpeg(
  uri: string,
  { maxDim, quality }: { maxDim: number; quality: number },
): Promise<Uint8Array | null> {
  const image = await createImageBitmap(await (await fetch(uri)).blob());
  const canvas = document.createElement('canvas');
  Object.assign(canvas, fitWithin(image.width, image.height, maxDim));
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality / 100));
  return blob && new Uint8Array(await blob.arrayBuffer());
}
