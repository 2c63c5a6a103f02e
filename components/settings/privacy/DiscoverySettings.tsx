/*
 * Builds the page of settings for the feed, for being found by others and for invites. Nearly
 * every control is a PrefSwitch or PrefRadio that reads its setting by name and patches the shared
 * changes; SettingsPage supplies the button that saves them together. People-nearby is the
 * exception, as it needs the location permission before it may be turned on. Its change still ends
 * in the same patch, so it too waits for the save.
 */
import { PrefRadio, PrefSwitch, SettingsPage, WHO_LABELS } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { askLocationPermission } from '@/services/people/nearby';

/**
 * Must be rendered inside SettingsProvider, since useSettings throws without it. The settings read
 * here already include unsaved changes, so the nearby switch moves as soon as it is patched.
 */
export function DiscoverySettings() {
  const { settings, patch } = useSettings();
  // Turning off skips the permission question, because the check stops at !on; it works even when
  // location has been blocked. Turning on patches only after permission was given. If it is
  // refused, allow_nearby stays false, the switch remains off and the alert explains why.
  const setNearby = async (on: boolean) => {
    if (!on || (await askLocationPermission())) patch({ allow_nearby: on });
    else
      showAlert(
        'Location needed',
        "People nearby needs your location. You can allow it for Vantiro in your phone's settings.",
      );
  };
  // The nearby setting is a plain Row because PrefSwitch would patch directly, with no room for
  // the permission question in between. The radio at the end takes its choices from WHO_LABELS,
  // whose keys are the stored values: picking "Contacts only" patches allow_event_invites_from to
  // 'contacts_only'.
  return (
    <SettingsPage>
      <Section title="FEED & SEARCH">
        <PrefSwitch name="search_history_enabled" label="Keep search history" />
        <PrefSwitch
          name="show_trending"
          label="Show trending"
          description="Public channels, communities and events with the most new joins and posts lately, in Explore"
        />
        <PrefSwitch
          name="show_for_you_feed"
          label={'Show "For You" feed'}
          description="Public channels, communities and events picked for your interests, in Explore"
        />
        <PrefSwitch
          name="personalize_with_history"
          label="Personalise with history"
          description="For You also uses what you joined and the events you went to. Off: only the interests you picked"
        />
        <PrefSwitch
          name="exclude_from_indexing"
          label="Exclude my content from indexing"
          description="Keep you and your public channels, communities and events out of Trending, For You, People you may know, People nearby and search by strangers"
        />
      </Section>
      <Section title="FINDABILITY">
        <PrefSwitch
          name="discoverable_by_email"
          label="Discoverable by email"
          description="People who type your exact email address in search can find you. Your address is never shown"
        />
        <PrefSwitch name="discoverable_by_phone" label="Discoverable by phone" />
        <PrefSwitch
          name="allow_friend_suggestions"
          label="Show me as a friend suggestion"
          description="Suggest you to people who picked the same interests, even if you have nothing else in common"
        />
        <PrefSwitch
          name="show_in_people_you_may_know"
          label={'Appear in "people you may know"'}
          description="Suggest you to people you share groups or mutual contacts with, and to people who have your number saved"
        />
        <PrefSwitch
          name="mutual_contacts_visible"
          label="Show mutual contacts on my profile"
          description="Others see how many contacts and groups you have in common with them"
        />
        <Row
          title="Allow people-nearby"
          subtitle="Share your rough area (to about 1 km, kept 24 hours) and see others nearby who share theirs. Off deletes it"
          on={settings.allow_nearby}
          onChange={setNearby}
        />
      </Section>
      <Section title="INVITES">
        <PrefSwitch name="allow_gift_messages" label="Allow gift messages" />
        <PrefSwitch name="allow_polls_in_dms" label="Allow polls in DMs" />
        <PrefSwitch
          name="allow_external_link_unfurls"
          label="Auto-expand external link previews"
          description="Off: links show a “Show preview” button and load their card only when you tap it"
        />
      </Section>
      <PrefRadio name="allow_event_invites_from" title="Accept event invites from" options={WHO_LABELS} />
    </SettingsPage>
  );
}
