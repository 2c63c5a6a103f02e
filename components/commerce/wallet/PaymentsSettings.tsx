/*
 * A settings page with a single switch, tied by name to `allow_tips`; the component keeps no state
 * of its own.
 */
import { PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { Section } from '@/components/ui/Row';

export function PaymentsSettings() {
  return (
    <SettingsPage>
      <Section>
        <PrefSwitch
          name="allow_tips"
          label="Allow tips"
          description="Others can send small tips from your messages"
        />
      </Section>
    </SettingsPage>
  );
}
