/*
 * Screen for automatic backups on the phone, text export, the choice of chats and the history of
 * runs. One load brings the schedule, the runs, the chats and the excluded ids, and the sections
 * are drawn from that result. Changing the frequency or finishing a backup reloads it, while
 * including or excluding a chat edits the loaded copy in place. Whether backups run at all is
 * decided in the shared settings, not here.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { BackUpNowRow, ShareBackupRow } from '@/components/settings/backups/backupRows';
import { optionsOf } from '@/components/settings/page/controls';
import { Inset } from '@/components/settings/page/Inset';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { toast } from '@/components/ui/Toast';
import type { IconName } from '@/lib/look/icons';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatBytes } from '@/lib/text/amounts';
import { formatDateAndClock } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  type BackupFrequency,
  type BackupRunRow,
  type BackupScheduleRow,
  frequencyOf,
  getBackupSchedule,
  listExcludedChats,
  listRecentBackupRuns,
  setBackupFrequency,
  setChatIncluded,
} from '@/queries/settings/backups';
import { type ChatBrief, listMyChatsBrief } from '@/queries/settings/myData';
import { useChatExtras } from '@/services/chat/chatExtras';
import { exportChatsAsText } from '@/services/settings/exports';

const FREQUENCIES = optionsOf({ daily: 'Daily', weekly: 'Weekly', monthly: 'Monthly' });
/**
 * A longer list is cut to this many until it is opened: with 30 chats, 12 rows and a 'Show all 30
 * chats' button; with exactly 12, no button.
 */
const FIRST_CHATS = 12;
/**
 * Looked up by chat type. A type not listed here gets the person icon.
 */
const ICONS: Record<string, IconName> = {
  channel: 'megaphone-outline',
  group: 'people-outline',
  saved: 'bookmark-outline',
};

/**
 * The four requests don't depend on each other and run side by side. One failure fails the whole
 * load, so the screen never shows the chats without knowing which are excluded.
 */
async function readBackups(me: string) {
  const [schedule, runs, chats, excluded] = await Promise.all([
    getBackupSchedule(me),
    listRecentBackupRuns(me),
    listMyChatsBrief(me),
    listExcludedChats(me),
  ]);
  return { schedule, runs, chats, excluded };
}

/** Everything here takes effect at once. */
export function BackupsSettings() {
  const me = useMyUserId() ?? '';
  // Waits for the user id; the empty string above is never used for a read.
  const backups = useLoad(['backups'], () => readBackups(me), { enabled: !!me });
  const refresh = useRefresh(backups.reload);
  const { write, isBusy } = useWrite();

  // The chat id is the key, which keeps the write of one chat apart from those of others and from
  // the export. No reload follows, so the edit made by atOnce is what the switches show.
  const include = (id: string, on: boolean) =>
    write('Could not save', () => setChatIncluded(me, id, on), {
      key: id,
      inTurn: true,
      // The list holds the chats left out, so switching on removes an id and switching off adds
      // it. From ['a'], switching b off gives ['a', 'b'], and switching a on gives an empty list.
      // New objects are built instead of changing the loaded ones.
      atOnce: () =>
        backups.change((now) => ({
          ...now,
          excluded: on ? now.excluded.filter((other) => other !== id) : [...now.excluded, id],
        })),
    });

  return (
    <Screen>
      <Loaded load={backups} failure="Could not load backups">
        {({ schedule, runs, chats, excluded }) => (
          <ScrollView refreshControl={refresh} contentContainerStyle={{ padding: space.l, paddingTop: 0 }}>
            <Automatic me={me} schedule={schedule} reload={backups.reload} />
            <Section title="EXPORT">
              <Row
                icon="document-text-outline"
                title={isBusy('export') ? 'Exporting…' : 'Export my chats as text'}
                subtitle="A readable .txt file with every message, to keep or send anywhere"
                disabled={isBusy('export')}
                onPress={() => write('Export failed', () => exportChatsAsText(me), { key: 'export' })}
              />
            </Section>
            <IncludedChats chats={chats} excluded={excluded} onChange={include} />
            <Section title="HISTORY">
              {runs.length ? (
                runs.map((run) => <RunRow key={run.id} run={run} />)
              ) : (
                <Row title="No backups recorded yet." />
              )}
            </Section>
          </ScrollView>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * Explains the state of automatic backups and sets how often they run. The switch itself lives on
 * the Data & Storage page, so when they are off this section offers a button leading there. Manual
 * backup stays available either way.
 */
function Automatic(props: {
  me: string;
  schedule: BackupScheduleRow | null;
  reload: () => Promise<unknown>;
}) {
  const { me, schedule, reload } = props;
  const router = useRouter();
  const { write } = useWrite();
  const { backups_enabled, sync_paused, last_backup_at } = useSettings().settings;
  // Both settings must agree: a pause of sync stops backups even though they are enabled.
  const isOn = backups_enabled && !sync_paused;
  // The schedule's own last run comes first; the time in the settings fills in when there is no
  // schedule or it has not run yet. The same value goes along when a new frequency is stored.
  const last = schedule?.last_run_at ?? last_backup_at;
  // Becomes a falsy value while backups are off, which hides the 'Next one' sentence even if the
  // schedule still holds a date.
  const next = isOn && schedule?.next_run_at;
  // Read only while backups don't run. A pause is named first, so with both causes present the
  // text speaks of sync.
  const whyOff = sync_paused
    ? 'Automatic backups are paused because sync is paused.'
    : 'Automatic backups are off.';
  // Tapping the frequency already in force writes nothing. The schedule may be null here, and
  // frequencyOf gets it as it is.
  const choose = (cron: BackupFrequency) =>
    cron !== frequencyOf(schedule) &&
    write('Could not save', () => setBackupFrequency(me, cron, last), { reload: { reload } });
  return (
    <Section title="AUTOMATIC BACKUP">
      <Inset>
        <Words>
          {isOn
            ? 'When you open the app and a backup is due, Vantiro saves a copy of your chats and profile on this phone (the newest 3 are kept).'
            : whyOff}
        </Words>
        {!isOn && (
          <Button
            small
            kind="secondary"
            label="Turn them on in Data & Storage"
            onPress={() => router.dismissTo('/(app)/settings/data-storage')}
          />
        )}
        <ChipChoice label="How often" options={FREQUENCIES} value={frequencyOf(schedule)} onChange={choose} />
        <Words kind="muted">
          {last ? `Last backup ${formatDateAndClock(last)}.` : 'No backup yet.'}
          {next && ` Next one from ${formatDateAndClock(next)}.`}
        </Words>
      </Inset>
      <BackUpNowRow
        onDone={(bytes) => toast(`Backed up ${formatBytes(bytes)} on this phone`, 'success')}
        onEnd={reload}
      />
      {last && <ShareBackupRow title="Share latest backup file" />}
    </Section>
  );
}

/**
 * Lists the chats with a switch each, where on means included, the reverse of the excluded list it
 * is given.
 */
function IncludedChats(props: {
  chats: ChatBrief[];
  excluded: string[];
  onChange: (id: string, on: boolean) => unknown;
}) {
  const { chats, excluded, onChange } = props;
  // A PIN lock outranks the stored choice: the row shows off and can't be switched. The excluded
  // list isn't touched by this, so a chat that loses its lock shows the earlier choice again.
  const { locked } = useChatExtras();
  const [showAll, setShowAll] = useState(false);
  return (
    <Section title="CHATS TO INCLUDE" footer="Switch a chat off to leave it out of backups and exports.">
      {!chats.length && <Row title="No chats yet." />}
      {(showAll ? chats : chats.slice(0, FIRST_CHATS)).map(({ id, type, name }) => (
        <Row
          key={id}
          oneLine
          icon={ICONS[type] ?? 'person-outline'}
          title={name}
          subtitle={locked.includes(id) ? 'Locked with a PIN: never included' : undefined}
          disabled={locked.includes(id)}
          on={!excluded.includes(id) && !locked.includes(id)}
          onChange={(on) => onChange(id, on)}
        />
      ))}
      {chats.length > FIRST_CHATS && (
        <Button
          kind="link"
          label={showAll ? 'Show fewer' : `Show all ${chats.length} chats`}
          onPress={() => setShowAll(!showAll)}
        />
      )}
    </Section>
  );
}

/**
 * One line of the history. A run tied to a schedule counts as automatic, one without as manual.
 */
function RunRow({ run }: { run: BackupRunRow }) {
  const { success, danger } = useSurfaceColors();
  // Any status but 'succeeded' gets the alert look, with the run's error as subtitle or 'Failed'
  // if it has none.
  const worked = run.status === 'succeeded';
  // Tests for null and not for falsiness, so a size of 0 is still formatted as bytes. Shown only
  // for a run that worked.
  const size = run.size_bytes === null ? 'Done' : formatBytes(run.size_bytes);
  return (
    <Row
      icon={worked ? 'checkmark' : 'alert'}
      iconColor={worked ? success : danger}
      title={`${formatDateAndClock(run.started_at)} · ${run.schedule_id ? 'Automatic' : 'Manual'}`}
      subtitle={worked ? size : run.error || 'Failed'}
      subtitleLines={2}
    />
  );
}
