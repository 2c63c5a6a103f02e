import { parseRichText } from '@/lib/text/richText';
import { phoneStore, usePhoneStore } from '@/lib/user/phoneStore';

// A plain text message can be sent in a style, which travels with it together with the sender's look: how bold
// and how lively any style is drawn.

export const TEXT_STYLES = [
  { id: 'normal', label: 'Normal' },
  { id: 'neon', label: 'Neon glow' },
  { id: 'rainbow', label: 'Rainbow' },
  { id: 'shine', label: 'Shine' },
  { id: 'fire', label: 'Fire' },
  { id: 'sparkle', label: 'Sparkle' },
  { id: 'bounce', label: 'Bounce' },
  { id: 'wave', label: 'Wave' },
  { id: 'jelly', label: 'Jelly' },
  { id: 'heartbeat', label: 'Heartbeat' },
  { id: 'glitch', label: 'Glitch' },
  { id: 'typewriter', label: 'Typewriter' },
  { id: 'big', label: 'Big & bold' },
  { id: 'handwritten', label: 'Handwritten' },
] as const;

type TextStyleId = (typeof TEXT_STYLES)[number]['id'];

/** From light to heavy: a style may ask for some steps more. */
export const WEIGHT_OPTIONS = [
  { value: 'light', label: 'Light', font: '300' },
  { value: 'regular', label: 'Regular', font: '400' },
  { value: 'bold', label: 'Bold', font: '700' },
  { value: 'heavy', label: 'Heavy', font: '900' },
] as const;

export const INTENSITY_OPTIONS = [
  { value: 'subtle', label: 'Subtle' },
  { value: 'normal', label: 'Normal' },
  { value: 'strong', label: 'Strong' },
] as const;

export type TextWeight = (typeof WEIGHT_OPTIONS)[number]['value'];
export type TextIntensity = (typeof INTENSITY_OPTIONS)[number]['value'];

interface TextLook {
  weight: TextWeight;
  intensity: TextIntensity;
}

const DEFAULT_TEXT_LOOK: TextLook = { weight: 'regular', intensity: 'normal' };

/** Longer texts are drawn still. */
export const ANIMATED_STYLE_MAX = 300;

const isTextWeight = (value: unknown): value is TextWeight =>
  WEIGHT_OPTIONS.some((option) => option.value === value);
const isTextIntensity = (value: unknown): value is TextIntensity =>
  INTENSITY_OPTIONS.some((option) => option.value === value);

const optionOf = (id: unknown) => TEXT_STYLES.find((style) => style.id === id);
export const textStyleLabel = (id: string | null): string => optionOf(id)?.label ?? 'Normal';

export function fontWeightFor(weight: TextWeight, styleId: string) {
  const step = WEIGHT_OPTIONS.findIndex(({ value }) => value === weight) + (styleId === 'big' ? 2 : 0);
  return WEIGHT_OPTIONS[Math.min(step, WEIGHT_OPTIONS.length - 1)]!.font;
}

export interface IntensityParams {
  /** Multiplies how far things move. */
  amp: number;
  /** Divides how long a loop takes. */
  speed: number;
  /** Multiplies the radius of a glow. */
  glow: number;
}

export function intensityParams(intensity: TextIntensity): IntensityParams {
  if (intensity === 'subtle') return { amp: 0.6, speed: 0.8, glow: 0.6 };
  if (intensity === 'strong') return { amp: 1.5, speed: 1.3, glow: 1.5 };
  return { amp: 1, speed: 1, glow: 1 };
}

/** Only plain text takes a style: links, names, tags and marks need to look like themselves. */
export const canStyleText = (text: string): boolean =>
  !!text.trim() && parseRichText(text, { hashtags: true }).every(({ type }) => type === 'text');

const labelOf = <T>(options: readonly { value: T; label: string }[], value: T) =>
  options.find((option) => option.value === value)!.label;

/** Tells under the field how the draft will be sent. */
export function styleNote(styleId: string, look: TextLook, draft: string): string {
  const label = textStyleLabel(styleId);
  if (draft.trim() && !canStyleText(draft)) {
    return `${label} · sends as normal text (link, mention or hashtag)`;
  }
  const { weight, intensity } = look;
  return [
    label,
    weight !== DEFAULT_TEXT_LOOK.weight && labelOf(WEIGHT_OPTIONS, weight),
    intensity !== DEFAULT_TEXT_LOOK.intensity && labelOf(INTENSITY_OPTIONS, intensity),
    !draft.trim() && 'for your next message',
  ]
    .filter(Boolean)
    .join(' · ');
}

// What comes with a message was written by another phone, of whatever version.
const field = (metadata: unknown, key: string): unknown =>
  metadata && typeof metadata === 'object' ? (metadata as Record<string, unknown>)[key] : undefined;

export function readTextStyle(clientMetadata: unknown): TextStyleId | null {
  const id = optionOf(field(clientMetadata, 'text_style'))?.id;
  return id && id !== 'normal' ? id : null;
}

const lookOf = (weight: unknown, intensity: unknown): TextLook => ({
  weight: isTextWeight(weight) ? weight : DEFAULT_TEXT_LOOK.weight,
  intensity: isTextIntensity(intensity) ? intensity : DEFAULT_TEXT_LOOK.intensity,
});

export const readTextLook = (clientMetadata: unknown): TextLook =>
  lookOf(field(clientMetadata, 'text_weight'), field(clientMetadata, 'text_intensity'));

// ---------------------------------------------------------------------------------------------- the sender's look

const store = phoneStore<TextLook>({
  key: 'zelko:textLook:v1',
  initial: DEFAULT_TEXT_LOOK,
  parse(text) {
    const stored: unknown = JSON.parse(text);
    return lookOf(field(stored, 'weight'), field(stored, 'intensity'));
  },
});

export const getTextLook = store.get;
export const useTextLook = (): TextLook => usePhoneStore(store);
export const setTextLook = (patch: Partial<TextLook>): void => store.set({ ...store.get(), ...patch });
