import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useOnline } from '@/lib/backend/connectivity';
import { NO_INTERNET, NO_INTERNET_HINT } from '@/lib/backend/friendlyError';
import { space } from '@/lib/look/theme';
import type { Load } from './useLoad';

export type EmptyWords = ComponentProps<typeof EmptyState>;

export const NOT_FOUND: EmptyWords = {
  icon: 'help-circle-outline',
  title: 'Not found',
  body: 'It may have been deleted, or it isn’t shared with you.',
};

interface WaitingProps {
  load: Pick<Load<unknown>, 'error' | 'reload' | 'isMalformed'>;
  /** What failed, in the user's words: "Could not load your folders". */
  failure: string;
  /** Shown when the answer is `null`: no such thing, or not for this person. */
  missing?: EmptyWords;
  /** Under the loader. */
  label?: string;
}

/** What stands in for data that isn't there: the loader, or the failure with the way to try again. */
export function Waiting({ load, failure, missing = NOT_FOUND, label }: WaitingProps) {
  const online = useOnline();
  if (load.isMalformed) return <EmptyState {...missing} />;
  if (!load.error) {
    return (
      <View style={styles.loading}>
        <ZelkoLoader label={label} />
      </View>
    );
  }
  return (
    <EmptyState
      icon={online ? 'alert-circle-outline' : 'cloud-offline-outline'}
      title={online ? failure : NO_INTERNET}
      body={online ? 'Something went wrong on the way. Please try again.' : NO_INTERNET_HINT}
      action="Try again"
      onAction={load.reload}
    />
  );
}

interface LoadedProps<T> extends WaitingProps {
  load: Load<T>;
  children: (data: NonNullable<T>) => ReactNode;
}

/** Loading, failure, "not found" or the content. It asks for the failure's words, so that they are never missing. */
export function Loaded<T>({ children, ...props }: LoadedProps<T>) {
  const { data } = props.load;
  if (data === undefined) return <Waiting {...props} />;
  return data === null ? <EmptyState {...(props.missing ?? NOT_FOUND)} /> : children(data);
}

const styles = StyleSheet.create({
  loading: { flexGrow: 1, minHeight: 160, alignItems: 'center', justifyContent: 'center', padding: space.xl },
});
