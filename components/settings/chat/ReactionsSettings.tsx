/*
 * Groups the switches that govern reactions and, below them, the user's own reaction pictures. A
 * switch is tied to its setting by the `name` it is given, so no handlers are needed here.
 */
import { MyCustomReactions } from '@/components/settings/chat/MyCustomReactions';
import { PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Section } from '@/components/ui/Row';

export function ReactionsSettings() {
  // Read only to decide whether the picture grid is mounted. Turning custom reactions off takes
  // the grid away, and nothing on this page deletes the pictures.
  const { settings } = useSettings();
  return (
    <SettingsPage>
      <Section>
        <PrefSwitch
          name="custom_reactions_enabled"
          label="Allow custom reactions"
          description="React with your own pictures (✨ tab in the emoji picker) and see other people's"
        />
        <PrefSwitch name="animated_reactions" label="Animated reactions" />
        <PrefSwitch name="reaction_sound_effects" label="Sound effects" />
        <PrefSwitch
          name="super_reactions_enabled"
          label="Super reactions"
          description="Hold an emoji in the message menu to send a big animated one; see them when others send you one"
        />
        <PrefSwitch name="reaction_count_visible" label="Show reaction counts" />
      </Section>
      {settings.custom_reactions_enabled && <MyCustomReactions />}
    </SettingsPage>
  );
}
