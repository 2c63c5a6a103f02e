// What counts as an emoji in a text, the same on every phone: the engines of phones have no segmenter, and
// differ in the emoji they know. Every function takes time in proportion to the text, whatever it holds.

interface EmojiSegment {
  /** One whole emoji; otherwise a run of other text. */
  emoji: boolean;
  value: string;
}

const JOINER = '\u200D';
const AS_TEXT = '\uFE0E';
const AS_EMOJI = '\uFE0F';
const KEYCAP = '\u20E3';

/** Anything that could make an emoji. Most messages hold none of it and are looked at no further. */
const MAY_HOLD_EMOJI =
  /[\u20E3\u00A9\u00AE\u203C\u2049\u2122\u2139\u2194-\u21AA\u231A-\u23FF\u24C2\u25AA-\u27BF\u2934\u2935\u2B05-\u2B55\u3030\u303D\u3297\u3299\uD83C-\uDBFF]/;

// These test one code point each.
const REGIONAL = /[\u{1F1E6}-\u{1F1FF}]/u;
const SKIN = /[\u{1F3FB}-\u{1F3FF}]/u;
const TAG = /[\u{E0020}-\u{E007F}]/u;
/** Drawn as an emoji without being asked. The white smiling face and the heavy heart are, in chats. */
const IS_EMOJI =
  /[\u{1F300}-\u{1F64F}\u{1F680}-\u{1F6FF}\u{1F900}-\u{1F9FF}\u{1FA70}-\u{1FAFF}\u{1F7E0}-\u{1F7EB}\u{1F7F0}\u{1F004}\u{1F0CF}\u{1F18E}\u{1F170}\u{1F171}\u{1F17E}\u{1F17F}\u{1F191}-\u{1F19A}\u{1F201}\u{1F202}\u{1F21A}\u{1F22F}\u{1F232}-\u{1F23A}\u{1F250}\u{1F251}\u231A\u231B\u23E9-\u23EC\u23F0\u23F3\u25FD\u25FE\u2614\u2615\u263A\u2648-\u2653\u267F\u2693\u26A1\u26AA\u26AB\u26BD\u26BE\u26C4\u26C5\u26CE\u26D4\u26EA\u26F2\u26F3\u26F5\u26FA\u26FD\u2705\u270A\u270B\u2728\u274C\u274E\u2753-\u2755\u2757\u2764\u2795-\u2797\u27B0\u27BF\u2B1B\u2B1C\u2B50\u2B55]/u;
/** Drawn as an emoji when a selector, a skin tone or a joiner asks for it. */
const CAN_BE_EMOJI =
  /[\u{1F000}-\u{1FAFF}\u00A9\u00AE\u203C\u2049\u2122\u2139\u2194-\u21AA\u231A-\u23FF\u24C2\u25AA-\u25FE\u2600-\u27BF\u2934\u2935\u2B05-\u2B55\u3030\u303D\u3297\u3299]/u;

/** The end of the emoji whose base ends at `i`: selectors, a skin tone, a keycap and tags belong to it. */
function tailEnd(chars: string[], i: number): number {
  if (chars[i] === AS_EMOJI) i++;
  if (SKIN.test(chars[i] ?? '')) i++;
  if (chars[i] === AS_EMOJI) i++;
  if (chars[i] === KEYCAP) i++;
  while (TAG.test(chars[i] ?? '')) i++;
  return i;
}

/** Where the emoji that begins at `i` ends; `i` itself when none does. */
function emojiEnd(chars: string[], i: number): number {
  const char = chars[i]!;
  const next = chars[i + 1] ?? '';
  if (REGIONAL.test(char)) return REGIONAL.test(next) ? i + 2 : i + 1;
  if (/[0-9#*]/.test(char)) {
    if (next === KEYCAP) return i + 2;
    return next === AS_EMOJI && chars[i + 2] === KEYCAP ? i + 3 : i;
  }
  const asked = next === AS_EMOJI || SKIN.test(next);
  if (next === AS_TEXT || !(IS_EMOJI.test(char) || (asked && CAN_BE_EMOJI.test(char)))) return i;
  let end = tailEnd(chars, i + 1);
  while (chars[end] === JOINER && CAN_BE_EMOJI.test(chars[end + 1] ?? '')) end = tailEnd(chars, end + 2);
  return end;
}

/** Cuts a text into its emoji and what stands between them. Together they are the text again. */
export function splitEmoji(text: string | null | undefined): EmojiSegment[] {
  if (!text) return [];
  if (!MAY_HOLD_EMOJI.test(text)) return [{ emoji: false, value: text }];
  const chars = Array.from(text);
  const segments: EmojiSegment[] = [];
  let from = 0;
  const close = (to: number, emoji: boolean) => {
    if (to > from) segments.push({ emoji, value: chars.slice(from, to).join('') });
    from = to;
  };
  let i = 0;
  while (i < chars.length) {
    const end = emojiEnd(chars, i);
    if (end > i) {
      close(i, false);
      close(end, true);
    }
    i = Math.max(end, i + 1);
  }
  close(chars.length, false);
  return segments;
}

/** Joins the character before it: accents, vowel signs, joiners and selectors. */
const COMBINING =
  // biome-ignore lint/suspicious/noMisleadingCharacterClass: lone marks are what it looks for.
  /[\uFE00-\uFE0F\uFE20-\uFE2F\u{E0100}-\u{E01EF}\u20D0-\u20FF\u0300-\u036F\u0483-\u0489\u0591-\u05BD\u05BF\u05C1\u05C2\u05C4\u05C5\u05C7\u0610-\u061A\u064B-\u065F\u0670\u06D6-\u06DC\u06DF-\u06E4\u06E7\u06E8\u06EA-\u06ED\u0900-\u0903\u093A-\u094F\u0951-\u0957\u0962\u0963\u0981-\u0983\u09BC-\u09D7\u0E31\u0E34-\u0E3A\u0E47-\u0E4E\u1AB0-\u1AFF\u1DC0-\u1DFF\u200C-\u200D]/u;

/** The text letter by letter, as people count letters. */
export function graphemes(text: string): string[] {
  const found: string[] = [];
  for (const { emoji, value } of splitEmoji(text)) {
    if (emoji) {
      found.push(value);
      continue;
    }
    let current = '';
    for (const char of value) {
      if (current && (COMBINING.test(char) || (char === '\n' && current === '\r'))) current += char;
      else {
        if (current) found.push(current);
        current = char;
      }
    }
    found.push(current);
  }
  return found;
}

export const hasEmoji = (text: string | null | undefined): boolean =>
  splitEmoji(text).some(({ emoji }) => emoji);

const LONGEST_EMOJI_ONLY = 64;

/** How many emoji the text is made of; 0 when it holds anything else but space, or more than `max`. */
export function emojiOnlyCount(text: string | null | undefined, max = 3): number {
  const trimmed = text?.trim() ?? '';
  if (trimmed.length > LONGEST_EMOJI_ONLY || !MAY_HOLD_EMOJI.test(trimmed)) return 0;
  const segments = splitEmoji(trimmed);
  const count = segments.filter(({ emoji }) => emoji).length;
  const isOnly = segments.every(({ emoji, value }) => emoji || !value.trim());
  return isOnly && count <= max ? count : 0;
}

/** Names the picture of an emoji. Selectors are left out: people's keyboards disagree on them. */
export const emojiCode = (emoji: string): string =>
  Array.from(emoji)
    .filter((char) => char !== AS_EMOJI && char !== AS_TEXT)
    .map((char) => char.codePointAt(0)!.toString(16))
    .join('-');

const SKIN_TONES: Record<string, string> = {
  light: '\u{1F3FB}',
  medium_light: '\u{1F3FC}',
  medium: '\u{1F3FD}',
  medium_dark: '\u{1F3FE}',
  dark: '\u{1F3FF}',
};

/** What can have a skin tone. Spelled out, because not every phone's engine knows Unicode's properties. */
const PERSON =
  /[\u261D\u26F9\u270A-\u270D\u{1F385}\u{1F3C2}-\u{1F3C4}\u{1F3C7}\u{1F3CA}-\u{1F3CC}\u{1F442}\u{1F443}\u{1F446}-\u{1F450}\u{1F466}-\u{1F478}\u{1F47C}\u{1F481}-\u{1F483}\u{1F485}-\u{1F487}\u{1F48F}\u{1F491}\u{1F4AA}\u{1F574}\u{1F575}\u{1F57A}\u{1F590}\u{1F595}\u{1F596}\u{1F645}-\u{1F647}\u{1F64B}-\u{1F64F}\u{1F6A3}\u{1F6B4}-\u{1F6B6}\u{1F6C0}\u{1F6CC}\u{1F90C}\u{1F90F}\u{1F918}-\u{1F91F}\u{1F926}\u{1F930}-\u{1F939}\u{1F93C}-\u{1F93E}\u{1F977}\u{1F9B5}\u{1F9B6}\u{1F9B8}\u{1F9B9}\u{1F9BB}\u{1F9CD}-\u{1F9CF}\u{1F9D1}-\u{1F9DD}\u{1FAC3}-\u{1FAC5}\u{1FAF0}-\u{1FAF8}]/u;

/** The emoji in a skin tone. Groups, toned emoji and things stay as they are. */
export function withSkinTone(emoji: string, tone: string | null | undefined): string {
  const skin = Object.hasOwn(SKIN_TONES, tone ?? '') ? SKIN_TONES[tone!] : undefined;
  const [first = '', ...rest] = Array.from(emoji);
  const takesIt = PERSON.test(first) && !rest.some((char) => PERSON.test(char) || SKIN.test(char));
  if (!skin || !takesIt) return emoji;
  return first + skin + rest.slice(rest[0] === AS_EMOJI ? 1 : 0).join('');
}
