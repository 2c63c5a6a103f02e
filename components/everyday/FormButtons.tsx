/*
 * Lays out a save button and, given `onRemove`, a danger button to its left with half the width.
 * Both act through the caller's callbacks, and the caller also says when a write is under way.
 */
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';

/** Below a form that makes a thing or changes one; only one that exists can be removed. */
export function FormButtons(props: {
  onSave: () => unknown;
  saveLabel?: string;
  /**
   * Holds back saving alone: an entry whose fields can't be saved as they stand can still be
   * removed.
   */
  canSave?: boolean;
  busy: boolean;
  onRemove?: (() => unknown) | null;
  removeLabel?: string;
}) {
  const { onSave, saveLabel = 'Save', canSave = true, busy, onRemove, removeLabel = 'Remove' } = props;
  return (
    <Line>
      {onRemove && (
        <Button label={removeLabel} kind="danger" disabled={busy} onPress={onRemove} style={styles.remove} />
      )}
      <Button
        label={saveLabel}
        disabled={!canSave}
        busy={busy}
        busyLabel="Please wait…"
        onPress={onSave}
        style={styles.save}
      />
    </Line>
  );
}

const styles = StyleSheet.create({ remove: { flex: 1 }, save: { flex: 2 } });
