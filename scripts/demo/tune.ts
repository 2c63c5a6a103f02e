const RATE = 8000;

/** A small tune as a WAV file: each pitch, in hertz, fades out over `secondsEach`. */
export function tune(pitches: number[], secondsEach: number): Buffer {
  const perNote = Math.round(RATE * secondsEach);
  const sound = Buffer.alloc(pitches.length * perNote * 2);
  for (let at = 0; at < sound.length / 2; at++) {
    const into = at % perNote;
    const wave = Math.sin((2 * Math.PI * pitches[Math.floor(at / perNote)]! * into) / RATE);
    sound.writeInt16LE(Math.round(wave * 6000 * (1 - into / perNote)), at * 2);
  }
  const head = Buffer.from('RIFF....WAVEfmt ....................data....');
  head.writeUInt32LE(36 + sound.length, 4);
  head.writeUInt32LE(16, 16);
  // Plain samples, one channel; two bytes each.
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(RATE, 24);
  head.writeUInt32LE(RATE * 2, 28);
  head.writeUInt16LE(2, 32);
  head.writeUInt16LE(16, 34);
  head.writeUInt32LE(sound.length, 40);
  return Buffer.concat([head, sound]);
}
