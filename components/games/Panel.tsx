/*
 * Draws a card with a title, an optional caption and the given rows below them. The rows are laid
 * out as they come, and their number alone decides whether the `empty` text shows.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { space } from '@/lib/look/theme';

/** A card of rows under a heading; `empty` stands there while it has none. */
export function Panel(props: { title: string; caption?: string; empty: string; children: ReactNode[] }) {
  // `children` has to be one array, such as the result of a single `map`: its length is the row
  // count. Two mapped lists side by side would give length 2 even with no rows in them.
  const { title, caption, empty, children } = props;
  return (
    <Card padded={false} style={styles.card}>
      <Column gap="xs" style={styles.head}>
        <Words kind="title" accessibilityRole="header">
          {title}
        </Words>
        {!!caption && <Words kind="muted">{caption}</Words>}
        {!children.length && <Words tone="muted">{empty}</Words>}
      </Column>
      {children}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { paddingBottom: space.s },
  head: { padding: space.l, paddingBottom: space.s },
});
