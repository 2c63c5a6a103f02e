/*
 * Draws the frame that the parts of a page share: a card with a heading, at most one thing at its
 * right, and the content below. `PartNote` goes inside such a card as text with an optional
 * button, and both take the same kind of action.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { space, useSurfaceColors } from '@/lib/look/theme';

interface Action {
  label: string;
  /**
   * The result is ignored, so an async function fits too.
   */
  onPress: () => unknown;
}

/** One titled card of a community's or an organisation's page. `right` stands in place of the plus. */
export function PagePart(props: {
  title: string;
  /**
   * `false` is allowed so that a caller can write a condition before the action. When an action is
   * given, `right` is not drawn.
   */
  add?: Action | false;
  right?: ReactNode;
  children: ReactNode;
}) {
  const { title, add, right, children } = props;
  const colors = useSurfaceColors();
  // The card has no padding of its own, so children can reach its edges; the head and `PartNote`
  // bring theirs.
  return (
    <Card padded={false}>
      <Line style={styles.head}>
        <Words kind="title" accessibilityRole="header" style={styles.title}>
          {title}
        </Words>
        {add ? <IconButton {...add} icon="add-circle" size={26} color={colors.accent} /> : right}
      </Line>
      <View style={styles.body}>{children}</View>
    </Card>
  );
}

/** What a part says in place of its list, or below it. */
export function PartNote({ text, action }: { text: string; action?: Action }) {
  return (
    <Column style={styles.note}>
      <Words kind="muted">{text}</Words>
      {action && <Button {...action} small kind="secondary" style={styles.action} />}
    </Column>
  );
}

const styles = StyleSheet.create({
  head: { minHeight: 48, paddingHorizontal: space.l, paddingTop: space.s },
  title: { flex: 1, fontWeight: '700' },
  body: { paddingBottom: space.s },
  note: { paddingHorizontal: space.l, paddingBottom: space.s },
  action: { alignSelf: 'flex-start' },
});
