/*
 * Scrolls a column of cards and ties reload to the pull gesture. With taps "handled", a press on a
 * card works at once while the keyboard is open, instead of just closing it.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { space } from '@/lib/look/theme';

/** Cards below each other, which a pull loads again. */
export function Page({ reload, children }: { reload: () => Promise<unknown>; children: ReactNode }) {
  const refresh = useRefresh(reload);
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      refreshControl={refresh}
      contentContainerStyle={styles.page}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ page: { padding: space.l, gap: space.m } });
