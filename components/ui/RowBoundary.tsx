import { Component, type ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';
import { space, type, useTheme } from '@/lib/look/theme';

interface Props {
  /** What the row shows. A list hands its rows on, so the next thing gets a try of its own. */
  shows: unknown;
  draw: () => ReactNode;
  fallback?: string;
}

interface State {
  shows: unknown;
  hasFailed: boolean;
}

/** A row that throws costs that row, not the screen. */
export class RowBoundary extends Component<Props, State> {
  state: State = { shows: this.props.shows, hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  static getDerivedStateFromProps = ({ shows }: Props, state: State) =>
    shows === state.shows ? null : { shows, hasFailed: false };

  render() {
    const { draw, fallback = 'This can’t be shown.' } = this.props;
    return this.state.hasFailed ? <Fallback text={fallback} /> : <Drawn draw={draw} />;
  }
}

/** A boundary catches what its children throw, not what it throws itself. */
const Drawn = ({ draw }: Pick<Props, 'draw'>) => draw();

function Fallback({ text }: { text: string }) {
  return <Text style={[styles.fallback, { color: useTheme().textMuted }]}>{text}</Text>;
}

const styles = StyleSheet.create({
  fallback: { ...type.small, fontStyle: 'italic', textAlign: 'center', padding: space.m },
});
