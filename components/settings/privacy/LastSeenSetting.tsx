import { useEffect, useState } from 'react';
import { type Option, RadioSetting } from '@/components/settings/page/controls';
import { showAlert } from '@/lib/feedback/alerts';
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
  const me = useMyUserId();
  const shown = usePrefs().show_last_seen;
  const [audience, setAudience] = useState<PrivacyAudience | null>(null);
  const current = audience ?? (shown ? 'everyone' : 'nobody');

  useEffect(() => {
    let isHere = true;
    // Without an answer the switch that this phone knows is shown.
    if (me)
      getLastSeenTo(me).then(
        (stored) => isHere && setAudience((chosen) => chosen ?? stored),
        () => {},
      );
    return () => {
      isHere = false;
    };
  }, [me]);

  const chooseLastSeen = async (next: PrivacyAudience) => {
    if (!me) return;
    const before = current;
    setAudience(next);
    const { error } = await setLastSeenTo(me, next);
    if (error) {
      setAudience(before);
      showAlert('Could not save', error.message);
    } else applyPrefs({ show_last_seen: next !== 'nobody' });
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
