/*
 * Centres a large avatar, a name and a line of status in the room that its parent leaves. It keeps
 * no state, so the status changes only when the parent passes another.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Words } from '@/components/ui/display/Words';
import { space } from '@/lib/look/theme';

/** Who is at the other end, and how things stand, where there is no picture to show. */
export function Portrait(props: {
  name: string;
  avatarUrl?: string | null;
  status: string;
  /**
   * Goes below the status, in the same centred column.
   */
  children?: ReactNode;
}) {
  return (
    <View style={styles.portrait}>
      <Avatar url={props.avatarUrl} name={props.name} size={128} />
      <Words kind="large" center numberOfLines={2} style={styles.name}>
        {props.name}
      </Words>
      <Words tone="muted" center>
        {props.status}
      </Words>
      {props.children}
    </View>
  );
}

const styles = StyleSheet.create({
  portrait: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.s, padding: space.xl },
  name: { marginTop: space.m },
});
