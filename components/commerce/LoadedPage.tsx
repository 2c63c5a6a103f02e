import type { ComponentProps, ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import { Loaded } from '@/components/ui/load/Loaded';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { Screen } from '@/components/ui/Screen';
import { space } from '@/lib/look/theme';

/** A page of one loaded thing that scrolls and can be pulled down. `above` stays in place over it. */
export function LoadedPage<T>({
  above,
  ...loaded
}: ComponentProps<typeof Loaded<T>> & { above?: ReactNode }) {
  const refresh = useRefresh(loaded.load.reload);
  return (
    <Screen>
      {above}
      <ScrollView
        refreshControl={refresh}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.page}
      >
        <Loaded {...loaded} />
      </ScrollView>
    </Screen>
  );
}

/** What stands on such a page, within its margins. */
export const PageBody = ({ children }: { children: ReactNode }) => (
  <Column style={styles.body}>{children}</Column>
);

const styles = StyleSheet.create({
  page: { flexGrow: 1 },
  body: { padding: space.l, paddingBottom: space.xxl },
});
