/*
 * Shows a document's revisions as a list and, once one is pressed, that version's title and text
 * in the same sheet. The editors' ids from the loaded revisions go on to usePeople for names and
 * faces. Which view is drawn hangs on selected: null means the list, and Back returns to it.
 * Restoring is only confirmed here; carrying it out is left to the onRestore callback.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Face } from '@/components/workspace/common/Face';
import { usePeople } from '@/components/workspace/common/usePeople';
import { confirmAction } from '@/lib/feedback/dialogs';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import { type DocRevisionRow, listRevisions } from '@/queries/workspace/docs';

interface DocHistoryProps {
  docId: string;
  /** Absent for who may only read. */
  onRestore?: (revision: DocRevisionRow) => void;
  onClose: () => void;
}

/**
 * Looks for the source among the loaded revisions, to name the time it was saved. If it isn't
 * among them, the wording falls back to "an earlier version".
 */
function kindOf({ patch }: DocRevisionRow, all: DocRevisionRow[]): string {
  if (!patch.restored_from) return 'Saved';
  const source = all.find(({ id }) => id === patch.restored_from);
  return source
    ? `Restored from the ${formatInboxTime(source.created_at)} version`
    : 'Restored from an earlier version';
}

/** The saved versions of a document, and one of them in full. */
export function DocHistory({ docId, onRestore, onClose }: DocHistoryProps) {
  const colors = useSurfaceColors();
  const revisions = useLoadOnce(['doc-revisions', docId], () => listRevisions(docId));
  const all = revisions.data ?? [];
  const people = usePeople(
    all.map((revision) => revision.editor_id),
    'Someone',
  );
  // Holds the row itself, not its id, so the opened version stays as it was when pressed.
  const [selected, setSelected] = useState<DocRevisionRow | null>(null);
  const byline = ({ editor_id, created_at }: DocRevisionRow) =>
    `${people.nameOf(editor_id)} · ${formatInboxTime(created_at)}`;

  // Neither closes the sheet nor clears selected, so declining leaves the version open, and what
  // happens after a yes is up to the callback.
  async function restore(revision: DocRevisionRow) {
    const message = 'It becomes the current text. The version it replaces stays in the history.';
    if (await confirmAction({ title: 'Restore this version?', message, action: 'Restore' }))
      onRestore?.(revision);
  }

  // This return has to stay below the hooks, or their number would change between renders.
  if (selected) {
    const buttons = (
      <Line>
        <Button
          label="Back"
          kind="secondary"
          icon="arrow-back"
          onPress={() => setSelected(null)}
          style={styles.half}
        />
        {onRestore && (
          <Button label="Restore" icon="refresh" onPress={() => restore(selected)} style={styles.half} />
        )}
      </Line>
    );
    // An empty body is an empty string, which `||` replaces with "Empty" and `??` would not.
    return (
      <SheetBody title="Version" onClose={onClose} footer={buttons}>
        <Words kind="muted">{`${kindOf(selected, all)} by ${byline(selected)}`}</Words>
        <Card>
          <Words kind="title">{selected.patch.title}</Words>
          <Words selectable tone={selected.patch.body ? undefined : 'muted'}>
            {selected.patch.body || 'Empty'}
          </Words>
        </Card>
      </SheetBody>
    );
  }

  // Index 0 is called current, so this relies on listRevisions giving the newest first. The size
  // is the string's length in UTF-16 units, so an emoji can count as two.
  const row = (revision: DocRevisionRow, index: number) => (
    <Row
      key={revision.id}
      leading={<Face person={people.get(revision.editor_id)} size={30} />}
      title={byline(revision) + (index ? '' : '  (current)')}
      subtitle={`${kindOf(revision, all)} · ${countOf(revision.patch.body.length, 'character')}`}
      subtitleColor={revision.patch.restored_from ? colors.accent : undefined}
      onPress={() => setSelected(revision)}
    />
  );
  return (
    <SheetBody title="Version history" onClose={onClose} padded={false}>
      <Loaded load={revisions} failure="Could not load the history">
        {(found) =>
          found.length ? (
            found.map(row)
          ) : (
            <Words tone="muted" center style={styles.nothing}>
              No saved versions yet. Each save adds one here.
            </Words>
          )
        }
      </Loaded>
    </SheetBody>
  );
}

const styles = StyleSheet.create({ half: { flex: 1 }, nothing: { padding: space.xl } });
