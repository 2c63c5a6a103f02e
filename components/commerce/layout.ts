import { StyleSheet } from 'react-native';
import { space } from '@/lib/look/theme';

export const layout = StyleSheet.create({
  /** One of several buttons that share a line. */
  share: { flex: 1 },
  /** A form in a padded screen. */
  form: { paddingTop: space.l },
  /** A list of cards in columns, and each card in it: half a gap each. */
  grid: { padding: space.l - space.m / 2 },
  cell: { margin: space.m / 2, flexGrow: 1 },
  /** A tag in the corner of a picture. */
  corner: { position: 'absolute', top: space.s, left: space.s },
  wide: { width: '100%', aspectRatio: 16 / 9 },
  /** A heading that the column around it spaces. */
  heading: { marginTop: space.m, marginBottom: 0 },
  /** A row inside a sheet or a page that has margins already. */
  flush: { paddingHorizontal: 0 },
});
