import { Stack } from 'expo-router';
import type { ComponentProps } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { space } from '@/lib/look/theme';

/** The button at the right of the header, and the title where it depends on what is shown. */
export function ToolHeader({
  title,
  action,
}: {
  title?: string;
  action?: ComponentProps<typeof HeaderIcon> | null;
}) {
  return (
    <Stack.Screen
      options={{ ...(title && { title }), headerRight: () => action && <HeaderIcon {...action} /> }}
    />
  );
}

type Props<T> = ComponentProps<typeof Loaded<T>> & {
  /** What pulling down reads again, where that is more than `load`. */
  onRefresh?: () => Promise<unknown>;
  /** False for what reaches from edge to edge. */
  padded?: boolean;
};

/** A column of cards that is loaded as a whole, and again when it is pulled down. */
export function ToolPage<T>({ onRefresh, padded = true, ...loaded }: Props<T>) {
  const refresh = useRefresh(onRefresh ?? loaded.load.reload);
  return (
    <ScrollView
      refreshControl={refresh}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.page, padded && styles.padded]}
    >
      <Loaded {...loaded} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1 },
  padded: { padding: space.l, paddingBottom: space.xxl, gap: space.s },
});
