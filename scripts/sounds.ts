// Makes the app's sounds. Run it after changing a tone:
//   node scripts/sounds.ts
import { mkdirSync, writeFileSync } from 'node:fs';

const RATE = 22_050;

/** A soft tone: its overtones die sooner than it does, as on a struck bar. */
type Tone = { at: number; hertz: number; seconds: number; volume: number };

function render(tones: Tone[]): Int16Array {
  const end = Math.max(...tones.map((tone) => tone.at + tone.seconds));
  const samples = new Int16Array(Math.ceil(end * RATE));
  for (let i = 0; i < samples.length; i++) {
    let sum = 0;
    for (const { at, hertz, seconds, volume } of tones) {
      const time = i / RATE - at;
      if (time < 0 || time > seconds) continue;
      const fade = Math.min(time / 0.006, 1) * Math.exp((-5 * time) / seconds);
      const turn = 2 * Math.PI * hertz * time;
      const overtone = 0.25 * Math.exp((-9 * time) / seconds) * Math.sin(2 * turn);
      sum += volume * fade * (Math.sin(turn) + overtone);
    }
    samples[i] = Math.round(Math.max(-1, Math.min(1, sum)) * 32_767);
  }
  return samples;
}

function save(name: string, tones: Tone[]) {
  const samples = render(tones);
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
