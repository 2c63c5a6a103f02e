/*
 * Defines the photo filters as colour matrices and finds them by key. `mixing` lays them out as
 * four rows of five numbers, for red, green, blue and alpha, with the offset last in each row.
 */
import type { ColorMatrix } from '@/platform/drawing';

export interface PhotoFilter {
  key: string;
  label: string;
  /** `null` changes nothing. */
  matrix: ColorMatrix | null;
}

/** What a colour is made of: so much red, green and blue, and an offset. */
type Mix = [number, number, number, number];

/**
 * Given one mix, all three channels get the same value, which makes grey. The last row leaves
 * alpha as it is.
 */
const mixing = (red: Mix, green = red, blue = red): ColorMatrix => [
  ...[red, green, blue].flatMap(([r, g, b, offset]) => [r, g, b, 0, offset]),
  ...[0, 0, 0, 1, 0],
];

/**
 * The entry without a matrix must stay first: `filterByKey` falls back to it for a missing or
 * unknown key.
 */
export const PHOTO_FILTERS: PhotoFilter[] = [
  { key: 'original', label: 'Original', matrix: null },
  { key: 'mono', label: 'Mono', matrix: mixing([0.33, 0.33, 0.33, 0]) },
  // Grey, with 1.6 times the contrast around its middle.
  { key: 'noir', label: 'Noir', matrix: mixing([0.53, 0.53, 0.53, -0.3]) },
  {
    key: 'sepia',
    label: 'Sepia',
    matrix: mixing([0.393, 0.769, 0.189, 0], [0.349, 0.686, 0.168, 0], [0.272, 0.534, 0.131, 0]),
  },
  {
    key: 'vivid',
    label: 'Vivid',
    matrix: mixing([1.35, 0, 0, -0.07], [0, 1.35, 0, -0.07], [0, 0, 1.35, -0.07]),
  },
  { key: 'warm', label: 'Warm', matrix: mixing([1.15, 0, 0, 0.047], [0, 1.02, 0, 0], [0, 0, 0.9, 0]) },
  { key: 'cool', label: 'Cool', matrix: mixing([0.95, 0, 0, 0], [0, 1, 0, 0], [0, 0, 1.18, 0.047]) },
  { key: 'fade', label: 'Fade', matrix: mixing([0.9, 0, 0, 0.086], [0, 0.9, 0, 0.086], [0, 0, 0.9, 0.086]) },
];

export const filterByKey = (key?: string): PhotoFilter =>
  PHOTO_FILTERS.find((filter) => filter.key === key) ?? PHOTO_FILTERS[0]!;
