// Makes the app's sounds. Run it after changing a tone:
//   node scripts/sounds.ts
import { mkdirSync, writeFileSync } from 'node:fs';

const RATE = 22_050;

/** A soft tone: its overtones die sooner than it does, as on a struck bar. */
type Tone = {
  at: number;
  hertz: number;
  seconds: number;
  volume: number;
  /** Holds its strength to the end, as on a telephone line. */
  steady?: boolean;
};

/** `length` adds silence, for sounds that repeat. */
function render(tones: Tone[], length = 0): Int16Array {
  const end = Math.max(length, ...tones.map((tone) => tone.at + tone.seconds));
  const samples = new Int16Array(Math.ceil(end * RATE));
  for (let i = 0; i < samples.length; i++) {
    let sum = 0;
    for (const { at, hertz, seconds, volume, steady } of tones) {
      const time = i / RATE - at;
      if (time < 0 || time > seconds) continue;
      const rise = Math.min(time / (steady ? 0.03 : 0.006), 1);
      const fade = rise * (steady ? Math.min((seconds - time) / 0.03, 1) : Math.exp((-5 * time) / seconds));
      const turn = 2 * Math.PI * hertz * time;
      const overtone = steady ? 0 : 0.25 * Math.exp((-9 * time) / seconds) * Math.sin(2 * turn);
      sum += volume * fade * (Math.sin(turn) + overtone);
    }
    samples[i] = Math.round(Math.max(-1, Math.min(1, sum)) * 32_767);
  }
  return samples;
}

function save(name: string, tones: Tone[], length?: number) {
  const samples = render(tones, length);
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20); // plain samples
  header.writeUInt16LE(1, 22); // one channel
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(RATE * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  writeFileSync(`assets/sounds/${name}.wav`, Buffer.concat([header, Buffer.from(samples.buffer)]));
}

mkdirSync('assets/sounds', { recursive: true });
save('notify', [
  { at: 0, hertz: 659.3, seconds: 0.22, volume: 0.4 },
  { at: 0.09, hertz: 987.8, seconds: 0.4, volume: 0.42 },
]);

/** Notes one after the other, each beginning `step` seconds after the last. */
const melody = (notes: number[], start: number, step: number, seconds: number, volume: number): Tone[] =>
  notes.map((hertz, index) => ({ at: start + index * step, hertz, seconds, volume }));

const [C5, E5, G5, A5, B5, C6, E6] = [523.3, 659.3, 784, 880, 987.8, 1046.5, 1318.5];

// Ringtones and the caller's ringing repeat as long as a call does, so each ends in a pause.
const trill = Array.from({ length: 12 }, (_, index) => (index % 2 ? B5 : G5));
save('ringtone-classic', [...melody(trill, 0, 0.07, 0.3, 0.28), ...melody(trill, 1.1, 0.07, 0.3, 0.28)], 3.2);
save(
  'ringtone-pulse',
  [...melody([C5, C5, G5], 0, 0.2, 0.35, 0.42), ...melody([C5, C5, A5], 0.9, 0.2, 0.35, 0.42)],
  2.4,
);
save(
  'ringtone-chime',
  [...melody([C6, G5, E5, G5, E6], 0, 0.24, 1.4, 0.3), { at: 0, hertz: C5, seconds: 2.2, volume: 0.2 }],
  3.6,
);
save(
  'ringback',
  [
    { at: 0, hertz: 425, seconds: 1, volume: 0.16, steady: true },
    { at: 0, hertz: 450, seconds: 1, volume: 0.1, steady: true },
  ],
  4,
);
