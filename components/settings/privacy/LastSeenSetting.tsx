/*
 * Lets the user choose who sees their last seen, writing the choice to the server directly. The
 * finer audience lives there, while the preferences hold only an on/off value, so a successful
 * choice updates that value too and clears any unsaved change to it.
 */
import { type Option, RadioSetting } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { applyPrefs, usePrefs } from '@/lib/settings/prefs';
import type { PrivacyAudience } from '@/lib/settings/userPrefs';
import { useMyUserId } from '@/lib/user/session';
import { getLastSeenTo, setLastSeenTo } from '@/queries/people/presence';

const OPTIONS: Option<PrivacyAudience>[] = [
  { value: 'everyone', label: 'Everyone' },
  { value: 'contacts_only', label: 'My contacts', description: 'People you share a chat with' },
  { value: 'nobody', label: 'Nobody' },
];

/** Takes effect at once, without a save. */
export function LastSeenSetting() {
  const me = useMyUserId() ?? '';
  const shown = usePrefs().show_last_seen;
  const audience = useLoad(['last-seen-to'], () => getLastSeenTo(me), { enabled: !!me });
  const { write } = useWrite();
  const { settle } = useSettings();
  // Without an answer the switch that this phone knows is shown.
  const current = audience.data ?? (shown ? 'everyone' : 'nobody');

  const chooseLastSeen = async (next: PrivacyAudience) => {
    // The change callback puts the choice into the loaded audience, which is what the radio reads.
    const options = { inTurn: true, atOnce: () => audience.change(() => next), reload: audience };
    if (!(await write('Could not save', () => setLastSeenTo(me, next), options))) return;
    // Three audiences become two values: 'everyone' and 'contacts_only' give true, 'nobody' gives
    // false.
    applyPrefs({ show_last_seen: next !== 'nobody' });
    // An unsaved show_last_seen left among the shared changes would be written by the next save,
    // over this choice.
    settle('show_last_seen');
  };

  return (
    <RadioSetting
      title="Who can see my last seen"
      options={OPTIONS}
      value={current}
      onChange={chooseLastSeen}
    />
  );
}
