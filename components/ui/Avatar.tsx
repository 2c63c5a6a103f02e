import { StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { textOn, theme } from '@/lib/look/theme';
import { initialOf } from '@/lib/text/initialOf';

interface AvatarProps {
  url?: string | null;
  name?: string | null;
  size?: number;
  /** The circle behind the initial when there is no picture. */
  color?: string;
}

/** The round picture of a person or chat, or the first letter of the name. */
export function Avatar({ url, name, size = 52, color = theme.purple }: AvatarProps) {
  const circle = { width: size, height: size, borderRadius: size / 2 };
  const initial = (
    <View aria-hidden style={[styles.initial, circle, { backgroundColor: color }]}>
      <Text
        allowFontScaling={false}
        style={{ color: textOn(color), fontWeight: '700', fontSize: Math.round(size * 0.38) }}
      >
        {initialOf(name)}
      </Text>
    </View>
  );
  return <Picture url={url} alt="" fallback={initial} style={circle} />;
}

const styles = StyleSheet.create({
  initial: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
