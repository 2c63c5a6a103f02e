/*
 * Shows a short text in a small coloured pill, or nothing when the text is null, undefined or
 * empty. Who gave the tag picks one of two palettes, and the theme's scheme picks the pair of
 * colours within it.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useTheme } from '@/lib/look/theme';

/**
 * The keys must match the values of the theme's `scheme`, which indexes this directly.
 */
const BY_ADMIN = {
  light: { color: '#2563EB', backgroundColor: '#DBEAFE' },
  dark: { color: '#60A5FA', backgroundColor: 'rgba(96,165,250,0.16)' },
};
const OWN = {
  light: { color: '#4B5563', backgroundColor: '#F3F4F6' },
  dark: { color: '#D1D5DB', backgroundColor: 'rgba(255,255,255,0.08)' },
};

/** A word or two beside a member's name; those given by admins stand out. */
export function MemberTag({ tag, admin = false }: { tag?: string | null; admin?: boolean }) {
  const { scheme } = useTheme();
  if (!tag) return null;
  const { color, backgroundColor } = (admin ? BY_ADMIN : OWN)[scheme];
  // The pill is one accessible element, so its label is read in place of the text and also says
  // when admins gave the tag.
  return (
    <View
      accessible
      accessibilityLabel={`${admin ? 'Tag from admins' : 'Tag'}: ${tag}`}
      style={[styles.pill, { backgroundColor }]}
    >
      <Text numberOfLines={1} style={[styles.text, { color }]}>
        {tag}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: { maxWidth: 140, flexShrink: 1, borderRadius: 6, paddingHorizontal: 6, paddingVertical: 1 },
  text: { fontSize: 11, lineHeight: 15, fontWeight: '600' },
});
