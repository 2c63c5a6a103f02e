import { Children, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions } from 'react-native';

/** The rows of a menu, all of one height. Where not all fit it ends in the middle of one, which shows that it goes on. */
export function ChoiceList({ children }: { children: ReactNode }) {
  const rows = Children.count(children);
  // Another window, or other rows, are measured anew.
  return (
    <CutList key={`${useWindowDimensions().height} ${rows}`} rows={rows}>
      {children}
    </CutList>
  );
}

function CutList({ rows, children }: { rows: number; children: ReactNode }) {
  const [room, setRoom] = useState(0);
  const [content, setContent] = useState(0);
  const row = content / rows;
  const isCut = room > row && content > room + 1;
  return (
    <ScrollView
      onLayout={({ nativeEvent: { layout } }) => setRoom((first) => first || layout.height)}
      onContentSizeChange={(_, height) => setContent(height)}
      style={[styles.list, isCut && { maxHeight: (Math.floor(room / row - 0.5) + 0.5) * row }]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ list: { flexGrow: 0, flexShrink: 1 } });
