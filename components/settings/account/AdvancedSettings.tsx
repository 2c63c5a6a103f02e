/*
 * Shows two chip settings, the automation switch and the reset button on one settings page. The
 * chips read `settings` and write through `patch`, both from the settings provider. Automation
 * also reads the preferences in force and a count of the person's scheduled messages, and can
 * release those that are held. Its count is loaded under the key `scheduled-count`, which the page
 * reloads after a save.
 */
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { Inset } from '@/components/settings/page/Inset';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { useMyUserId } from '@/lib/user/session';
import { countMyScheduled, releaseAllHeld } from '@/queries/interactive/scheduled';

/**
 * Values are days. 1 gives "1 day", 365 gives "1 year", and the rest take the plural, such as "30
 * days".
 */
const DRAFT_DAYS = [1, 7, 30, 90, 365].map((value) => ({
  value,
  label: value === 1 ? '1 day' : value === 365 ? '1 year' : `${value} days`,
}));
/**
 * 0 is falsy and so gets the label "Off"; 25 becomes "25+ members".
 */
const THRESHOLDS = [0, 5, 25, 100, 500].map((value) => ({
  value,
  label: value ? `${value}+ members` : 'Off',
}));

export function AdvancedSettings() {
  const { settings, patch, resetToDefaults } = useSettings();
  // The key must stay the same as the one Automation loads its count under, or the waiting and
  // held numbers would stay stale after a save.
  return (
    <SettingsPage onSaved={() => reloadAll(['scheduled-count'])}>
      <Automation />
      <ChipSetting
        title="KEEP DRAFTS FOR"
        chips={DRAFT_DAYS}
        isChosen={(days) => days === settings.drafts_retention_days}
        onPress={(drafts_retention_days) => patch({ drafts_retention_days })}
      />
      <ChipSetting
        title="CONFIRM-SEND THRESHOLD"
        chips={THRESHOLDS}
        isChosen={(members) => members === settings.confirm_send_large_group_threshold}
        onPress={(members) => patch({ confirm_send_large_group_threshold: members })}
      />
      <Button
        kind="danger"
        label="Reset all settings to defaults"
        onPress={resetToDefaults}
        style={{ marginTop: space.xl }}
      />
    </SettingsPage>
  );
}

/** Whether scheduled messages go out by themselves, and what became of those that came due while they didn't. */
function Automation() {
  // Without a user the id is an empty string, and `enabled` below keeps the count from being
  // loaded with it.
  const me = useMyUserId() ?? '';
  const { settings } = useSettings();
  // Two sources on purpose: `settings` holds the value on this page, `isOn` the one in force.
  // While they differ, the hint to tap Save shows. The warning and the send row follow `isOn`, so
  // flipping the switch without saving doesn't change them.
  const isOn = usePrefs().allow_automation;
  const count = useLoad(['scheduled-count'], () => countMyScheduled(me), { enabled: !!me });
  const { write, busy: sending } = useWrite();

  // Releases the held messages and has `write` reload the count, so the row goes away once none is
  // held.
  const sendPaused = async () => {
    const released = await write('Could not send', () => releaseAllHeld(me), { reload: count });
    // The result is an object around the number, so a release of 0 messages still passes this
    // check; a falsy result ends here without the success dialog.
    if (!released) return;
    const sent = released.value;
    showAlert('Sent', sent === 1 ? '1 scheduled message was sent.' : `${sent} scheduled messages were sent.`);
  };

  // Until the count has loaded both numbers are 0, which hides the send row and leaves the waiting
  // number out of the warning.
  const { waiting = 0, held = 0 } = count.data ?? {};
  const heldText =
    held === 1
      ? '1 scheduled message is waiting for you (it came due while paused, or could not be sent).'
      : `${held} scheduled messages are waiting for you (they came due while paused, or could not be sent).`;
  return (
    <Section title="AUTOMATION">
      <PrefSwitch
        name="allow_automation"
        label="Allow workflows + scheduled jobs"
        description="Scheduled messages go out at their time, even while the app is closed"
      />
      {settings.allow_automation !== isOn && (
        <Inset>
          <Words kind="muted">Tap Save to apply.</Words>
        </Inset>
      )}
      {!isOn && (
        <Inset>
          <Notice
            tone="warning"
            title="Paused"
            text={`Scheduled messages aren't being sent${waiting ? ` (${waiting} waiting)` : ''}. When you switch this back on, anything that came due meanwhile waits for you to send or reschedule it, so nothing old goes out unexpectedly.`}
          />
        </Inset>
      )}
      {isOn && held > 0 && (
        <Row
          title={sending ? 'Sending…' : 'Send paused ones now'}
          subtitle={`${heldText} Review them from the chat's scheduled list, or send the paused ones now.`}
          disabled={sending}
          accessory={null}
          onPress={sendPaused}
        />
      )}
    </Section>
  );
}
