// How styled texts move and change colour. Everything follows from the text alone, so that the sender and every
// reader see the same.

// ------------------------------------------------------------------------------------------------ on each frame
// These run on the display thread, for every moving piece of every styled message: arithmetic only. `p` is the
// place in the loop, from 0 to 1.

const TURN = 2 * Math.PI;

/** One hop. */
export function hop(p: number): number {
  'worklet';
  return Math.abs(Math.sin(Math.PI * p));
}

/** Two swings to either side. */
export function wobble(p: number): number {
  'worklet';
  return 0.6 * Math.sin(2 * TURN * p);
}

/** Two beats, the second weaker, and silence between. */
export function heartbeat(p: number): number {
  'worklet';
  const beat = Math.sin(2 * TURN * p);
  return beat <= 0 ? 0 : p < 0.5 ? beat : beat * 0.7;
}

/** Swells and sinks once. */
export function breathe(p: number): number {
  'worklet';
  return 0.5 - 0.5 * Math.cos(TURN * p);
}

/** Five bursts. */
export function glitchOn(p: number): number {
  'worklet';
  return (5 * p) % 1 < 0.6 ? 1 : 0;
}

/** -1, 0 or 1, anew 90 times in a loop; each `salt` has a sequence of its own. */
export function glitchShift(p: number, salt: number): number {
  'worklet';
  return ((Math.floor(90 * p) * 7 + 13 * salt) % 3) - 1;
}

/** How many units are there to see, in fractions. */
export function revealed(p: number, units: number, revealEnd: number): number {
  'worklet';
  return revealEnd <= 0 ? units : Math.min(p / revealEnd, 1) * units;
}

export function fadeOut(p: number, fadeStart: number): number {
  'worklet';
  if (p < fadeStart || fadeStart >= 1) return 1;
  return Math.max(0, 1 - (p - fadeStart) / (1 - fadeStart));
}

/** One soft flash in half of the loop, dark in the other; `phase` says when. */
export function twinkle(p: number, phase: number): number {
  'worklet';
  const q = (p + phase) % 1;
  return q > 0.5 ? 0 : Math.sin(TURN * q) ** 2;
}

// ---------------------------------------------------------------------------------------------- once for a text

export interface RevealPlan {
  /** Length of a loop in milliseconds. */
  cycle: number;
  /** When the last unit shows, as a place in the loop. */
  revealEnd: number;
  /** When the text begins to fade; 1 for never. */
  fadeStart: number;
}

const PACE = {
  type: { letter: 75, word: 170, least: 600, most: 2600, fade: 0 },
  write: { letter: 105, word: 230, least: 900, most: 3200, fade: 300 },
};
const REST_MS = 500;

export function revealPlan(
  units: number,
  mode: 'type' | 'write',
  perLetter: boolean,
  speed: number,
): RevealPlan {
  const { letter, word, least, most, fade } = PACE[mode];
  const wanted = units * (perLetter ? letter : word);
  const reveal = Math.min(Math.max(wanted, least), most) / Math.max(0.1, speed);
  const cycle = Math.round(reveal + REST_MS + fade);
  return { cycle, revealEnd: reveal / cycle, fadeStart: (cycle - fade) / cycle };
}

/** FNV-1a over the text's code units. */
export function hashText(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash >>> 0;
}

/** The same numbers from 0 to 1 for the same seed, on every phone. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

function channels(color: string): number[] {
  const digits = color.replace('#', '');
  const full = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  return [0, 2, 4].map((at) => Number.parseInt(full.slice(at, at + 2), 16));
}

/** The colour between two, `f` of the way from the first to the second. */
export function mixHex(a: string, b: string, f: number): string {
  const share = Math.min(Math.max(f, 0), 1);
  const end = channels(b);
  const mixed = channels(a).map((from, i) => Math.round(from + (end[i]! - from) * share));
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}

/** Colours of a text over time: a row for each moment, a colour for each piece. The last row is the first again. */
export type ColorRows = string[][];

const rows = (count: number, pieces: number, color: (row: number, piece: number) => string): ColorRows =>
  Array.from({ length: count }, (_, row) => Array.from({ length: pieces }, (_, piece) => color(row, piece)));

/** A band of light that crosses the text. */
export function shineLayers(pieces: number, steps: number, base: string, band: string): ColorRows {
  const half = Math.max(1.2, pieces / 6);
  return rows(steps + 1, pieces, (row, piece) => {
    const center = -half + ((pieces - 1 + 2 * half) * row) / steps;
    const distance = Math.abs(piece - center);
    return distance >= half ? base : mixHex(base, band, 0.5 + 0.5 * Math.cos((Math.PI * distance) / half));
  });
}

/** Flames: half a slow wave along the text, half chance. */
export function fireLayers(
  pieces: number,
  layers: number,
  palette: readonly string[],
  seed: number,
): ColorRows {
  const draw = randomFrom(seed >>> 0 || 1);
  const flames = rows(layers, pieces, (row, piece) => {
    const wave = 0.5 * Math.sin(0.9 * piece + 1.7 * row);
    const heat = (wave + 0.5) * 0.5 + draw() * 0.5;
    return palette[Math.min(Math.floor(heat * palette.length), palette.length - 1)]!;
  });
  return [...flames, flames[0]!];
}

/** The text in the colours of the rainbow, which move on from row to row. */
export function rainbowLayers(pieces: number, saturation: number, lightness: number): ColorRows {
  const step = 360 / Math.min(14, Math.max(6, pieces));
  return rows(6, pieces, (row, piece) => {
    const hue = Math.round((piece * step + 72 * row) % 360);
    return `hsl(${hue}, ${saturation}%, ${lightness}%)`;
  });
}

export interface SparkleSpot {
  /** Of the star's left and top edge, in percent of the text's box. */
  x: number;
  y: number;
  /** Against the font size. */
  size: number;
  /** When the star flashes. */
  phase: number;
}

/** Stars along the top and bottom edge of a text, from left to right. */
export function sparkleSpots(text: string, count: number): SparkleSpot[] {
  const draw = randomFrom(hashText(text) || 7);
  return Array.from({ length: count }, (_, i) => {
    const x = Math.round(3 + ((i + draw() * 0.8) / count) * 90);
    const y = i % 2 ? Math.round(64 + draw() * 22) : Math.round(draw() * 18);
    const size = 0.5 + draw() * 0.35;
    return { x, y, size, phase: (i / count + draw() * 0.15) % 1 };
  });
}
