import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet } from 'react-native';
import { Words } from '@/components/ui/display/Words';
import { space } from '@/lib/look/theme';

/** Things side by side that scroll from edge to edge of a page with margins. */
export const Strip = ({ children }: { children: ReactNode }) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    style={styles.strip}
    contentContainerStyle={styles.row}
  >
    {children}
  </ScrollView>
);

/** A round picture in a strip, with a name and maybe more below it. */
export function StripItem(props: {
  picture: ReactNode;
  name?: string | null;
  lines?: number;
  label: string;
  onPress: () => unknown;
  children?: ReactNode;
}) {
  const { picture, name, lines = 1, label, onPress, children } = props;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => onPress()}
      style={styles.item}
    >
      {picture}
      {!!name && (
        <Words center numberOfLines={lines} style={styles.name}>
          {name}
        </Words>
      )}
      {children}
    </Pressable>
  );
}

export const ring = (color: string) => ({
  padding: 2,
  borderWidth: 2,
  borderColor: color,
  borderRadius: 999,
});

const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginHorizontal: -space.l },
  row: { paddingHorizontal: space.l, gap: space.s },
  item: { width: 96, alignItems: 'center', gap: space.xs },
  name: { fontSize: 13, lineHeight: 17, maxWidth: '100%' },
});
