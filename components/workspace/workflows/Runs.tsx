/*
 * Shows what came of workflow runs, both the one just started and the stored earlier ones. Both
 * views hand an outcome to the same log component, which lists the steps that were reached or
 * falls back on the error text. Nothing is fetched here: the runs come in as props, and the only
 * state is which card is open.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import type { Tone } from '@/components/ui/display/tones';
import { Words } from '@/components/ui/display/Words';
import type { IconName } from '@/lib/look/icons';
import { useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import type { RunOutcome, WorkflowRunRow } from '@/queries/workspace/workflows';

/**
 * Statuses missing from this table are shown with the failed look, so a new status that isn't a
 * failure needs an entry here.
 */
const LOOKS: Record<string, { word: string; icon: IconName; tone: Tone }> = {
  succeeded: { word: 'Worked', icon: 'checkmark-circle', tone: 'success' },
  running: { word: 'Running', icon: 'time-outline', tone: 'muted' },
};
const FAILED = { word: 'Failed', icon: 'close-circle', tone: 'danger' } as const;

/** What came of the run that was just started. */
export function RunResult({ outcome }: { outcome: RunOutcome }) {
  const colors = useSurfaceColors();
  // Only 'succeeded' counts as success here; a status of 'running' would also be shown as stopped.
  const tone = outcome.status === 'succeeded' ? 'success' : 'danger';
  return (
    <Card style={{ borderColor: colors[tone] }}>
      <Words kind="title" tone={tone} accessibilityLiveRegion="polite">
        {tone === 'success' ? 'Done. Every step worked.' : 'Stopped: a step failed.'}
      </Words>
      <RunLog outcome={outcome} />
    </Card>
  );
}

export function RecentRuns({ runs }: { runs: WorkflowRunRow[] }) {
  const colors = useSurfaceColors();
  // Holding one id rather than a flag per card means that opening a run closes the one that was
  // open.
  const [openId, setOpenId] = useState<string | null>(null);
  if (!runs.length) return null;
  return (
    <>
      <SectionLabel>Recent runs</SectionLabel>
      {runs.map((run) => {
        const { word, icon, tone } = LOOKS[run.status] ?? FAILED;
        const isOpen = run.id === openId;
        return (
          <Card key={run.id} onPress={() => setOpenId(isOpen ? null : run.id)}>
            <Line>
              <Ionicons name={icon} size={20} color={colors[tone]} />
              <Words style={styles.grow}>{`${word} · ${formatInboxTime(run.started_at)}`}</Words>
              <Ionicons name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color={colors.muted} />
            </Line>
            {isOpen && <RunLog outcome={run} />}
          </Card>
        );
      })}
    </>
  );
}

/**
 * The error is shown only when there is no log to show and the run did not succeed. Once the log
 * has an entry, its lines stand alone and the error is left out.
 */
function RunLog({ outcome: { status, log, error } }: { outcome: RunOutcome }) {
  const colors = useSurfaceColors();
  if (!log?.length) return status !== 'succeeded' && error ? <Words kind="muted">{error}</Words> : null;
  return log.map(({ ok, detail }, index) => (
    <Line key={index}>
      <Ionicons name={ok ? 'checkmark' : 'close'} size={16} color={ok ? colors.success : colors.danger} />
      <Words kind="muted" style={styles.grow}>
        {detail}
      </Words>
    </Line>
  ));
}

const styles = StyleSheet.create({ grow: { flex: 1 } });
