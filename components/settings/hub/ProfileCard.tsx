/*
 * Draws the card with picture, name and contact line that opens the profile page when pressed. The
 * values come from the account load, and each has a fallback, so the card can be drawn before that
 * load has finished. The camera badge is decoration inside the same pressable and has no action of
 * its own.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useMyAccount } from '@/components/settings/account/useMyAccount';
import { Arrow } from '@/components/ui/Arrow';
import { Avatar } from '@/components/ui/Avatar';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/** Who is signed in, and the way to change how others see them. */
export function ProfileCard() {
  const router = useRouter();
  const colors = useSurfaceColors();
  const { profile, email = '' } = useMyAccount().data ?? {};
  // `||` rather than `??`, because trimming a name of spaces gives an empty text, which must also
  // fall through: '  ' with the username 'ana' shows 'ana'.
  const name = profile?.display_name?.trim() || profile?.username || 'You';
  // The email stands in only when there is no username. Below, empty parts are filtered out before
  // joining, so a missing phone leaves no stray dot.
  const handle = profile?.username ? `@${profile.username}` : email;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}. Your profile`}
      onPress={() => router.push('/(app)/profile')}
      style={({ pressed }) => [styles.card, { opacity: pressed ? 0.7 : 1 }]}
    >
      <View>
        <Avatar url={profile?.avatar_url} name={name} size={84} />
        <View style={[styles.badge, { backgroundColor: colors.button, borderColor: colors.bg }]}>
          <Ionicons name="camera" size={14} color={colors.onButton} />
        </View>
      </View>
      <View style={styles.text}>
        <Text numberOfLines={2} style={[styles.name, { color: colors.text }]}>
          {name}
        </Text>
        <Text numberOfLines={2} style={[type.body, { color: colors.muted }]}>
          {[profile?.phone, handle].filter(Boolean).join('  ·  ')}
        </Text>
      </View>
      <Arrow name="chevron-forward" size={18} color={colors.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: space.l, paddingTop: space.xl },
  badge: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 28,
    height: 28,
    borderRadius: radius.full,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, gap: 2 },
  name: { ...type.large, fontWeight: '700' },
});
