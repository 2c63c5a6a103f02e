/*
 * Catches what a screen throws while it renders and puts a failure view in its place. One flag
 * drives it: a throw sets it, and "Try again" clears it, so that the children are rendered once
 * more.
 */
import { Component, type ReactElement, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { useTheme } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';

/** A screen that throws costs that screen, not the app. */
class ScreenBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  state = { hasFailed: false };

  /**
   * React calls this for errors from rendering, lifecycle methods and effects below; those from
   * event handlers or rejected promises do not get here.
   */
  static getDerivedStateFromError = () => ({ hasFailed: true });

  render() {
    if (!this.state.hasFailed) return this.props.children;
    // Clearing the flag mounts the children afresh, with their local state lost. If they throw
    // again, this view returns.
    return <ScreenFailure retry={() => this.setState({ hasFailed: false })} goBack={() => leave('/')} />;
  }
}

/** The `screenLayout` of a stack. */
export const withBoundary = ({ children }: { children: ReactElement }) => (
  <ScreenBoundary>{children}</ScreenBoundary>
);

/**
 * Works without the boundary too: a caller with nowhere to go back to omits goBack, and the link
 * is left out.
 */
export function ScreenFailure({ retry, goBack }: { retry: () => unknown; goBack?: () => void }) {
  return (
    <View style={[styles.screen, { backgroundColor: useTheme().surface }]}>
      <EmptyState
        icon="alert-circle-outline"
        title="Something went wrong"
        body="This screen could not be shown."
        action="Try again"
        onAction={retry}
      />
      {goBack && <Button label="Go back" kind="link" onPress={goBack} />}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1, alignItems: 'center', justifyContent: 'center' } });
