/*
 * Lists the accessibility preferences: a group of switches and a choice of colour palette. Each
 * control is tied to its preference by `name`, so no state or handler is needed here. The voice
 * control row is different: it changes no preference but calls `openVoiceControlSettings`, and it
 * appears on Android only.
 */
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { Row, Section } from '@/components/ui/Row';
import { openVoiceControlSettings } from '@/lib/look/a11y';
import { platformName } from '@/platform/device';

/**
 * The names must match the preference keys. In the palette the keys, such as `deuteranopia`, are
 * the values and the texts are labels, so rewording a label leaves a saved choice intact.
 */
export function AccessibilitySettings() {
  return (
    <SettingsPage>
      <Section>
        <PrefSwitch name="a11y_high_contrast" label="High contrast" />
        <PrefSwitch name="a11y_reduce_motion" label="Reduce motion" />
        <PrefSwitch name="a11y_reduce_transparency" label="Reduce transparency" />
        <PrefSwitch
          name="a11y_larger_touch_targets"
          label="Larger touch targets"
          description="Small buttons answer to taps further from their edges"
        />
        <PrefSwitch
          name="a11y_screen_reader_hints"
          label="Screen-reader hints"
          description="TalkBack / Narrator also says what a button does, not just its name"
        />
      </Section>
      {platformName === 'android' && (
        <Section>
          <Row
            title="Voice control"
            subtitle="Android Voice Access — say a button's name to press it"
            icon="mic-outline"
            onPress={openVoiceControlSettings}
          />
        </Section>
      )}
      <PrefRadio
        name="a11y_color_palette"
        title="Color-blind palette"
        options={{
          default: 'Default',
          deuteranopia: 'Deuteranopia (red-green)',
          protanopia: 'Protanopia (red-green)',
          tritanopia: 'Tritanopia (blue-yellow)',
          monochrome: 'Monochrome',
        }}
      />
    </SettingsPage>
  );
}
