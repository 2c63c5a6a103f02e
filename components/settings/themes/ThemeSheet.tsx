/*
 * Shows one theme and offers what this user can do with it: apply it, choose its wallpaper for all
 * chats, and either delete it as its author or add and remove it as anyone else. Applying and the
 * wallpaper switch belong to the parent and arrive as props, while installing and deleting write
 * from here and hand reload to write.
 */
import { MODES } from '@/components/settings/themes/MakeTheme';
import { ThemePreview } from '@/components/settings/themes/ThemePreview';
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { toast } from '@/components/ui/Toast';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { usePrefs } from '@/lib/settings/prefs';
import { getWallpaper } from '@/lib/settings/wallpapers';
import { deleteTheme, installTheme, type ThemeRow, uninstallTheme } from '@/queries/settings/themes';

interface Props {
  me: string;
  theme: ThemeRow;
  isInstalled: boolean;
  /**
   * Held by the parent, which reads it when the theme is applied; flipping the switch alone saves
   * nothing.
   */
  everywhere: boolean;
  onEverywhere: (on: boolean) => void;
  applying: boolean;
  onApply: () => unknown;
  /** The lists, to be read again after a change. */
  reload: { reload(): Promise<unknown> };
  onClose: () => void;
}

export function ThemeSheet(props: Props) {
  const { me, theme, isInstalled, reload, onClose } = props;
  const { write, busy } = useWrite();
  const isActive = usePrefs().active_theme_id === theme.id;
  const mode = MODES.find(({ value }) => value === theme.config.mode)?.label;

  const toggleInstall = async () => {
    // Picked by the isInstalled of the render that made this handler. The toast below reads the
    // same value, so it names the change made even if a reload has flipped the prop by then.
    const change = isInstalled ? uninstallTheme : installTheme;
    if (await write('Something went wrong', () => change(me, theme.id), { reload }))
      toast(isInstalled ? 'Removed from My themes' : 'Added to My themes', 'success');
  };
  const remove = async () => {
    const effect = theme.is_public ? 'It also leaves the store for everyone.' : undefined;
    // Ends here on a refusal. A private theme passes undefined, as it has no store entry to warn
    // about.
    if (!(await confirmDestructive(`Delete “${theme.name}”?`, effect))) return;
    // Closes only after a successful delete, as the theme shown is then gone; installing leaves
    // the sheet open.
    if (await write('Could not delete', () => deleteTheme(theme.id), { reload })) onClose();
  };

  return (
    <SheetBody title={theme.name} onClose={onClose}>
      <ThemePreview config={theme.config} height={170} />
      <Words kind="muted">{`${mode} · ${getWallpaper(theme.config.wallpaper).name} wallpaper`}</Words>
      <Row
        title="Use its wallpaper in all my chats"
        subtitle="Replaces each chat’s wallpaper. You can still change one chat later."
        on={props.everywhere}
        onChange={props.onEverywhere}
        style={{ paddingHorizontal: 0 }}
      />
      <Button
        label={isActive ? 'Apply again' : 'Apply theme'}
        busy={props.applying}
        busyLabel="Applying…"
        onPress={props.onApply}
      />
      {theme.author_id === me ? (
        <Button kind="danger" icon="trash-outline" label="Delete theme" disabled={busy} onPress={remove} />
      ) : (
        <Button
          kind="secondary"
          icon={isInstalled ? 'remove-circle-outline' : 'download-outline'}
          label={isInstalled ? 'Remove from My themes' : 'Add to My themes'}
          disabled={busy}
          onPress={toggleInstall}
        />
      )}
    </SheetBody>
  );
}
