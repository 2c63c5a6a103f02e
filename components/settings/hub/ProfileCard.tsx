import Ionicons from '@expo/vector-icons/Ionicons';
import { type Href, useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { hasRoute } from '@/lib/navigation/routeTable';
import { getCurrentUser } from '@/lib/user/session';
import { type BasicProfile, getProfile } from '@/queries/people/users';

/** Who is signed in, and the way to change how others see them. */
export function ProfileCard() {
  const router = useRouter();
  const colors = useSurfaceColors();
  const [profile, setProfile] = useState<BasicProfile | null>(null);
  const [email, setEmail] = useState('');

  useFocusEffect(
    useCallback(() => {
      const load = async () => {
        const { data } = await getCurrentUser();
        if (!data.user) return;
        setEmail(data.user.email ?? '');
        const answer = await getProfile(data.user.id);
        if (answer.data) setProfile(answer.data);
      };
      load().catch(() => {});
    }, []),
  );

  const name = profile?.display_name?.trim() || profile?.username || 'You';
  const handle = profile?.username ? `@${profile.username}` : email;
  const to = hasRoute('(app)/profile') ? '/(app)/profile' : '/(app)/settings/account';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}. Your profile`}
      onPress={() => router.push(to as Href)}
      style={({ pressed }) => [styles.card, { opacity: pressed ? 0.7 : 1 }]}
    >
      <Avatar url={profile?.avatar_url} name={name} size={84} />
      <View style={styles.text}>
        <Text numberOfLines={2} style={[styles.name, { color: colors.text }]}>
          {name}
        </Text>
        <Text numberOfLines={2} style={[type.body, { color: colors.muted }]}>
          {[profile?.phone, handle].filter(Boolean).join('  ·  ')}
        </Text>
      </View>
      <Ionicons name="chevron-forward" size={18} color={colors.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: space.l, paddingTop: space.xl },
  text: { flex: 1, gap: 2 },
  name: { ...type.large, fontWeight: '700' },
});
