import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useOnline } from '@/lib/backend/connectivity';
import { NO_INTERNET, NO_INTERNET_HINT } from '@/lib/backend/friendlyError';
import { space } from '@/lib/look/theme';

interface LoadViewProps<T> {
  /** `undefined` while it loads, `null` when it could not be read: as the queries answer. */
  value: T | undefined | null;
  /** What failed, in the user's words: "Could not load your folders". */
  failure: string;
  onRetry: () => unknown;
  label?: string;
  children: (value: T) => ReactNode;
}

/** Loading, failure or content. It asks for the failure's words and the way to try again, so that neither is missing. */
export function LoadView<T>({ value, failure, onRetry, label, children }: LoadViewProps<T>) {
  const online = useOnline();
  if (value === undefined) {
    return (
      <View style={styles.loading}>
        <ZelkoLoader label={label} />
      </View>
    );
  }
  if (value === null) {
    return (
      <EmptyState
        icon={online ? 'alert-circle-outline' : 'cloud-offline-outline'}
        title={online ? failure : NO_INTERNET}
        body={online ? 'Something went wrong on the way. Please try again.' : NO_INTERNET_HINT}
        action="Try again"
        onAction={onRetry}
      />
    );
  }
  return children(value);
}

const styles = StyleSheet.create({
  loading: { flexGrow: 1, minHeight: 160, alignItems: 'center', justifyContent: 'center', padding: space.xl },
});
