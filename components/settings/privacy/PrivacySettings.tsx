/*
 * Lays out the privacy page as one long column inside SettingsPage. The switches and radios are
 * given a `name`, the setting they edit, and no value or change handler, so this component holds
 * no setting itself. Last seen, stories, app lock and data rights are blocks of their own, placed
 * between or after the plain controls. The security rows near the end edit nothing here; they push
 * other screens.
 */
import { useRouter } from 'expo-router';
import { AppLockSettings } from '@/components/settings/account/AppLockSettings';
import { PrefRadio, PrefSwitch, SettingsPage, WHO_LABELS } from '@/components/settings/page/controls';
import { CheckupBanner } from '@/components/settings/privacy/CheckupBanner';
import { DataRights } from '@/components/settings/privacy/DataRights';
import { LastSeenSetting } from '@/components/settings/privacy/LastSeenSetting';
import { StorySettings } from '@/components/settings/privacy/StorySettings';
import { Row, Section } from '@/components/ui/Row';
import type { IconName } from '@/lib/look/icons';
import { usePageTips } from '@/lib/tips/pageTips';
import { platformName } from '@/platform/device';

/**
 * The order here is the order on screen. The route doubles as the React key of its row, so two
 * entries must not share one.
 */
const SECURITY: [title: string, icon: IconName, to: string][] = [
  ['Two-step verification', 'shield-checkmark-outline', '/(app)/two-factor'],
  ['Recovery codes', 'key-outline', '/(app)/recovery-codes'],
  ['Active sessions', 'phone-portrait-outline', '/(app)/sessions'],
  ['Login activity', 'time-outline', '/(app)/login-log'],
  ['Blocked users', 'ban-outline', '/(app)/blocked-users'],
];

/**
 * The six audience radios all take WHO_LABELS, so a changed label shows in each of them. The app
 * lock block is drawn only when the platform name is exactly 'android'; elsewhere the condition
 * gives `false`, which React renders as nothing.
 */
export function PrivacySettings() {
  // Used only by the SECURITY rows. A push keeps this page on the stack, so going back from one of
  // those screens returns here.
  const router = useRouter();
  usePageTips('privacy');
  return (
    <SettingsPage>
      <CheckupBanner />
      <Section title="VISIBILITY">
        <PrefSwitch
          name="show_read_receipts"
          label="Show read receipts"
          description="Off: you also won't see when others read your messages"
        />
        <PrefSwitch name="hide_online_status" label="Hide online status" />
        <PrefSwitch name="hide_typing_indicator" label="Hide typing indicator" />
        <PrefSwitch
          name="block_screenshots"
          label="Block screenshots"
          description="Best-effort: prevent screenshots inside Vantiro on supported devices"
        />
        <PrefSwitch
          name="anonymous_in_groups"
          label="Anonymous in groups"
          description="Anyone who isn't your contact sees you as “Member”, with no name, photo, bio or last seen, and can't open your profile. Your contacts: people you follow, have in your phone contacts or have messaged 1:1"
        />
        <PrefSwitch name="hide_from_search" label="Hide from search" />
        <PrefSwitch
          name="require_contact_match"
          label="Require contact match"
          description="Hide your profile from people who don't already have your number or chat with you (1:1 or in a group). Numbers count once they use Find contacts"
        />
      </Section>
      <LastSeenSetting />
      <PrefRadio name="who_can_message" title="Who can message me" options={WHO_LABELS} />
      <PrefRadio name="show_photo_to" title="Who can see my profile photo" options={WHO_LABELS} />
      <PrefRadio name="show_phone_to" title="Who can see my phone number" options={WHO_LABELS} />
      <PrefRadio name="show_bio_to" title="Who can see my bio" options={WHO_LABELS} />
      <PrefRadio name="who_can_call_me" title="Who can call me" options={WHO_LABELS} />
      <PrefRadio name="who_can_add_to_groups" title="Who can add me to groups" options={WHO_LABELS} />
      <StorySettings />
      {platformName === 'android' && <AppLockSettings />}
      <Section title="SECURITY">
        {SECURITY.map(([title, icon, to]) => (
          <Row key={to} title={title} icon={icon} onPress={() => router.push(to)} />
        ))}
      </Section>
      <DataRights />
    </SettingsPage>
  );
}
