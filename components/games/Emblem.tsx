import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { radius, useSurfaceColors } from '@/lib/look/theme';

/** The tinted square that stands for a game or a drel: a few letters, or a controller without any. */
export function Emblem({ text, size = 46 }: { text?: string; size?: number }) {
  const colors = useSurfaceColors();
  const fontSize = size * Math.min(0.42, 1.1 / [...(text ?? ' ')].length);
  return (
    <View aria-hidden style={[styles.emblem, { width: size, height: size, backgroundColor: colors.tint }]}>
      {text ? (
        <Text
          allowFontScaling={false}
          style={{ color: colors.accent, fontSize, fontWeight: '800', textAlign: 'center', maxWidth: size }}
        >
          {text}
        </Text>
      ) : (
        <Ionicons name="game-controller" size={size * 0.55} color={colors.accent} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  emblem: { borderRadius: radius.m, alignItems: 'center', justifyContent: 'center' },
});
