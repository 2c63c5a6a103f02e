/*
 * Draws a small line with an arrow, a text and an optional bold name, in the muted colour of the
 * bubble's side.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { useCardColors } from '@/lib/look/cardColors';

/** Where a message came from, or how far it went. */
export function ForwardNote({ text, name, isMine }: { text: string; name?: string | null; isMine: boolean }) {
  const { muted } = useCardColors(isMine);
  // The name is nested in the text so that both share one line and are cut off together. Nothing
  // separates them, so a text followed by a name has to bring its own space.
  return (
    <View style={styles.note}>
      <Ionicons name="arrow-redo-outline" size={12} color={muted} />
      <Text style={[styles.text, { color: muted }]} numberOfLines={1}>
        {text}
        {!!name && <Text style={styles.name}>{name}</Text>}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 12, paddingTop: 6 },
  text: { fontSize: 12, lineHeight: 16, fontStyle: 'italic', flexShrink: 1 },
  name: { fontWeight: '700' },
});
