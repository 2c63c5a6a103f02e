/*
 * Collects the settings for how the app and its chats look. Most controls are bound to a
 * preference by name and rely on the settings page around them. The wallpaper is the exception: it
 * isn't a preference of this page but is written to the person's chats as soon as one is picked,
 * with its own success and error messages.
 */
import { useState } from 'react';
import { WallpaperPicker } from '@/components/chat/wallpaper/WallpaperPicker';
import { AccentChips } from '@/components/settings/appearance/AccentChips';
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { Row, Section } from '@/components/ui/Row';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { getWallpaper } from '@/lib/settings/wallpapers';
import { useMyUserId } from '@/lib/user/session';
import { setWallpaperEverywhere } from '@/queries/chat/conversations';

/**
 * The option keys are the preference values, as in `xl` for "Extra large"; the order written here
 * is the order given to the control. The two link preview switches are separate preferences: one
 * chooses between a card and a compact line, the other removes previews entirely.
 */
export function AppearanceSettings() {
  return (
    <SettingsPage>
      <PrefRadio
        name="dark_mode_pref"
        title="Appearance"
        options={{ system: 'Match system', light: 'Light', dark: 'Dark' }}
      />
      <AccentChips />
      <Wallpaper />
      <PrefRadio
        name="text_size"
        title="Text size"
        options={{ small: 'Small', medium: 'Medium', large: 'Large', xl: 'Extra large' }}
      />
      <PrefRadio
        name="bubble_style"
        title="Bubble style"
        options={{ rounded: 'Rounded', square: 'Square', balloon: 'Balloon' }}
      />
      <PrefRadio
        name="chat_density"
        title="Chat density"
        options={{ comfortable: 'Comfortable', cozy: 'Cozy', compact: 'Compact' }}
      />
      <Section title="CHAT DISPLAY">
        <PrefSwitch name="compact_inbox" label="Compact inbox rows" />
        <PrefSwitch name="show_timestamps_always" label="Always show timestamps" />
        <PrefSwitch
          name="show_link_previews_inline"
          label="Show link previews inline"
          description="A card with the page's picture under links; off = one compact line"
        />
        <PrefSwitch name="show_member_avatars_inline" label="Show member avatars in groups" />
        <PrefSwitch
          name="hide_link_previews"
          label="Hide link previews entirely"
          description="Links stay plain text"
        />
        <PrefSwitch name="hide_forward_count" label="Hide forward count badges" />
        <PrefSwitch name="show_unread_count_badge" label="Show unread badge on icon" />
      </Section>
    </SettingsPage>
  );
}

/** Each chat keeps its own wallpaper; here all of them get the same, at once. */
function Wallpaper() {
  // Can be missing; the row and the picker still show then, but a choice is not written.
  const me = useMyUserId();
  const [open, setOpen] = useState(false);

  const choose = async (id: string) => {
    // The picker closes before the write starts, so the outcome appears over the page as a toast
    // or a dialog.
    setOpen(false);
    if (!me) return;
    // The picker's `default` is stored as `null`, meaning no wallpaper of its own; other ids are
    // passed on unchanged. The call reports failure through `error`, so that has to be checked
    // before the success toast.
    const { error } = await setWallpaperEverywhere(me, id === 'default' ? null : id);
    if (error) showAlert('Could not change the wallpaper', error.message);
    else toast(`${getWallpaper(id).name} wallpaper in all your chats`, 'success');
  };
  // `currentId` is `null` because the chats may have different wallpapers, so there is no single
  // current one to pass to the picker.
  return (
    <Section>
      <Row
        title="Chat wallpaper"
        subtitle="Replaces each chat’s wallpaper. You can still change one chat later."
        icon="image-outline"
        onPress={() => setOpen(true)}
      />
      <WallpaperPicker visible={open} currentId={null} onClose={() => setOpen(false)} onSelect={choose} />
    </Section>
  );
}
