/*
 * Draws the translation of a received message in italics, set off from the original by a hairline
 * and a small tag that names the language. The translation hook alone decides whether there is
 * anything to draw.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useTheme } from '@/lib/look/theme';
import { myLanguageName } from '@/lib/settings/languages';
import { useIncomingTranslation } from '@/services/message/translation';

/** A received text in the reader's own language, under the original. */
export const IncomingTranslation = memo(function IncomingTranslation(props: {
  messageId: string;
  text: string;
  fontSize?: number;
}) {
  // The line height follows from the size: 15 gives 21.
  const { messageId, text, fontSize = 15 } = props;
  const theme = useTheme();
  const translation = useIncomingTranslation(messageId, text);
  // Without a translation not even the hairline shows. The hooks stand above this return because
  // React needs the same ones on each render.
  if (!translation) return null;
  const language = myLanguageName();
  // Half transparent, so the line takes on the colour of whatever lies behind it.
  const line = theme.scheme === 'dark' ? 'rgba(255,255,255,0.12)' : 'rgba(17,24,39,0.08)';
  return (
    <View
      accessible
      accessibilityLabel={`Translated to ${language}: ${translation}`}
      style={[styles.block, { borderTopColor: line }]}
    >
      <View style={styles.tag}>
        <Ionicons name="language-outline" size={12} color={theme.textMuted} />
        <Text style={[styles.tagText, { color: theme.textMuted }]}>Translated · {language}</Text>
      </View>
      <Text style={[styles.text, { color: theme.text, fontSize, lineHeight: Math.round(fontSize * 1.4) }]}>
        {translation}
      </Text>
    </View>
  );
});

const styles = StyleSheet.create({
  block: { borderTopWidth: StyleSheet.hairlineWidth, marginHorizontal: 6, marginBottom: 8, paddingTop: 5 },
  tag: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  tagText: { fontSize: 11, fontWeight: '700' },
  text: { fontStyle: 'italic', marginTop: 1 },
});
