import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Column } from '@/components/ui/display/layout';
import type { Loaded } from '@/components/ui/load/Loaded';
import { ToolPage } from '@/components/ui/load/ToolPage';
import { Screen } from '@/components/ui/Screen';
import { space } from '@/lib/look/theme';

/** A page of one loaded thing that scrolls and can be pulled down. `above` stays in place over it. */
export function LoadedPage<T>({
  above,
  ...loaded
}: ComponentProps<typeof Loaded<T>> & { above?: ReactNode }) {
  return (
    <Screen>
      {above}
      <ToolPage {...loaded} padded={false} />
    </Screen>
  );
}

/** What stands on such a page, within its margins. */
export const PageBody = ({ children }: { children: ReactNode }) => (
  <Column style={styles.body}>{children}</Column>
);

const styles = StyleSheet.create({
  body: { padding: space.l, paddingBottom: space.xxl },
});
