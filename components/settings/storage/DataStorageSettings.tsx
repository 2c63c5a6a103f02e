import { useRouter } from 'expo-router';
import { BackUpNowRow, ShareBackupRow } from '@/components/settings/backups/backupRows';
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { formatBytes } from '@/lib/text/amounts';
import { formatDateAndClock } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { DEVICE_MEDIA_SUPPORTED, deviceCacheUsage } from '@/services/settings/deviceCache';
import { downloadMyData } from '@/services/settings/exports';
import { runAppUpkeep } from '@/services/start/runAppUpkeep';

const chips = (values: number[], labelOf: (value: number) => string) =>
  values.map((value) => ({ value, label: labelOf(value) }));

const AGES = chips([0, 7, 30, 90, 365], (days) =>
  days === 0 ? 'Off' : days === 365 ? '1 year' : `${days} days`,
);
const SIZES = chips([0, 5, 10, 25, 100], (megabytes) => (megabytes ? `${megabytes} MB` : 'Off'));
const LIMITS = chips([0, 100, 500, 1000, 5000], (megabytes) =>
  megabytes === 0 ? 'Unlimited' : megabytes >= 1000 ? `${megabytes / 1000} GB` : `${megabytes} MB`,
);

/** The new limits are applied by then. */
const TIDY_MS = 2500;

export function DataStorageSettings() {
  const router = useRouter();
  const { settings, patch } = useSettings();
  const me = useMyUserId() ?? '';
  const { data: usage, reload: readUsage } = useLoad(['device-usage'], deviceCacheUsage);
  const { write, busy: exporting } = useWrite();

  const using = usage
    ? ` Using ${formatBytes(usage.mediaBytes + usage.chatBytes)} now${
        DEVICE_MEDIA_SUPPORTED
          ? ` (${formatBytes(usage.mediaBytes)} media, ${formatBytes(usage.chatBytes)} chats)`
          : ''
      }.`
    : '';

  return (
    <SettingsPage
      onSaved={() => {
        runAppUpkeep({ force: true });
        setTimeout(readUsage, TIDY_MS);
      }}
    >
      <Section title="AUTO-DOWNLOAD MEDIA">
        <PrefSwitch name="auto_download_wifi" label="On Wi-Fi" />
        <PrefSwitch name="auto_download_cellular" label="On cellular" />
        <PrefSwitch
          name="low_data_mode"
          label="Low data mode"
          description="Pause auto-downloads + prefer text-only previews"
        />
      </Section>
      <PrefRadio
        name="media_quality"
        title="Upload quality"
        options={{ auto: 'Auto', data_saver: 'Data saver', high: 'High' }}
      />
      {DEVICE_MEDIA_SUPPORTED && (
        <ChipSetting
          title="AUTO-CLEAR MEDIA OLDER THAN"
          footer="Photos, videos, voice notes and files this phone downloaded or picked, once you haven't opened them for that long. Your chats and anything saved to your gallery stay."
          chips={AGES}
          isChosen={(days) => days === settings.auto_clear_media_days}
          onPress={(auto_clear_media_days) => patch({ auto_clear_media_days })}
        />
      )}
      <ChipSetting
        title="COMPRESS UPLOADS ABOVE"
        footer={
          settings.keep_originals
            ? 'Off while "Keep original quality" is on.'
            : 'Photos only, re-encoded to suit your upload quality. Videos and GIFs go up as they are.'
        }
        chips={SIZES}
        dimmed={settings.keep_originals}
        isChosen={(megabytes) => megabytes === settings.compress_above_mb}
        onPress={(compress_above_mb) => patch({ compress_above_mb })}
      />
      <ChipSetting
        title="CACHE SIZE LIMIT"
        footer={`Media and saved chats on this phone; the oldest go first.${using}`}
        chips={LIMITS}
        isChosen={(megabytes) => megabytes === settings.cache_limit_mb}
        onPress={(cache_limit_mb) => patch({ cache_limit_mb })}
      />
      <Section title="BEHAVIOUR">
        <PrefSwitch name="keep_originals" label="Keep original quality" />
        <PrefSwitch name="auto_save_to_gallery" label="Auto-save received media to gallery" />
        <PrefSwitch name="save_voice_notes_to_files" label="Save voice notes to Files" />
        <PrefSwitch name="delete_after_view_default" label="Default new media to view-once" />
        <PrefSwitch name="clear_cache_on_logout" label="Clear cache on sign out" />
      </Section>
      <Backups />
      <Section title="TOOLS">
        <Row
          title="View usage & clear cache"
          icon="pie-chart-outline"
          onPress={() => router.push('/(app)/storage')}
        />
        <Row
          title={exporting ? 'Collecting your data…' : 'Download my data'}
          icon="download-outline"
          disabled={exporting}
          onPress={() => write('Export failed', () => downloadMyData(me))}
        />
      </Section>
    </SettingsPage>
  );
}

const kilobytes = (bytes: number) => `${Math.round(bytes / 1024)} KB`;

function Backups() {
  const router = useRouter();
  const { last_backup_at: last, last_backup_size_bytes: bytes } = useSettings().settings;
  return (
    <Section title="BACKUPS & SYNC">
      <PrefSwitch name="backups_enabled" label="Backups enabled" />
      <PrefSwitch
        name="wifi_only_backups"
        label="Wi-Fi only backups"
        description="Automatic backups wait until you're on Wi-Fi"
      />
      <PrefSwitch
        name="sync_paused"
        label="Pause sync"
        description="Skips auto-backups and background sync"
      />
      <BackUpNowRow
        onDone={(saved) => showAlert('Backup complete', `Saved ${kilobytes(saved)} on this phone.`)}
      />
      <Row
        title="Schedule, history & export"
        subtitle="How often, chats to leave out, export chats as text"
        icon="calendar-outline"
        onPress={() => router.push('/(app)/settings/backups')}
      />
      {last && (
        <ShareBackupRow
          title="Share latest backup"
          subtitle={formatDateAndClock(last) + (bytes ? ` · ${kilobytes(bytes)}` : '')}
        />
      )}
    </Section>
  );
}
