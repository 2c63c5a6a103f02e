/*
 * Collects a name, an accent colour, a light or dark mode, a chat wallpaper and a sharing choice,
 * and saves them as a new theme. The fields are local state; each change to the look replaces
 * config, which ThemePreview draws at once. Saving checks the name first, then runs createTheme
 * through the write hook, and onMade tells the parent to go on.
 */
import { useState } from 'react';
import { ThemePreview } from '@/components/settings/themes/ThemePreview';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { SheetBody } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Swatches } from '@/components/ui/Swatches';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { useTheme } from '@/lib/look/theme';
import { WALLPAPERS } from '@/lib/settings/wallpapers';
import { createTheme, type ThemeConfig } from '@/queries/settings/themes';

/**
 * Exported because ThemeSheet looks up the label of a stored mode here; as const keeps each value
 * a literal type.
 */
export const MODES = [
  { value: 'system', label: 'Match phone', icon: 'phone-portrait-outline' },
  { value: 'light', label: 'Light', icon: 'sunny-outline' },
  { value: 'dark', label: 'Dark', icon: 'moon-outline' },
] as const;
const ACCENTS = [
  '#2563EB',
  '#14B8A6',
  '#3B82F6',
  '#0EA5E9',
  '#9333EA',
  '#C084FC',
  '#FF2D9B',
  '#10B981',
  '#65A30D',
  '#F59E0B',
  '#EF4444',
  '#E11D48',
];
const PAPERS = WALLPAPERS.map(({ id, name }) => ({ value: id, label: name }));

export function MakeTheme({
  me,
  onMade,
  onClose,
}: {
  me: string;
  onMade: () => unknown;
  onClose: () => void;
}) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [name, setName] = useState('');
  const [isPublic, setPublic] = useState(false);
  // The accent starts as the purple of the theme in use. useTheme is a hook and runs on each
  // render, but useState keeps only the first value, so a later scheme change does not overwrite
  // the choice.
  const [config, setConfig] = useState<ThemeConfig>({
    accent: useTheme().purple,
    mode: 'system',
    wallpaper: 'default',
  });

  const save = async () => {
    // Counts without outer spaces: “ a ” has length 1 and stops here, before any write.
    if (name.trim().length < 2) return showAlert('Name your theme', 'Use at least two characters.');
    const theme = { name, config, isPublic };
    // onMade runs only after a truthy result; otherwise the fields stay as they are for another
    // try.
    if (await write('Could not save the theme', () => withId(theme, (id) => createTheme(me, theme, id))))
      onMade();
  };

  return (
    <SheetBody
      title="Make a theme"
      onClose={onClose}
      footer={<Button label="Save theme" busy={busy} busyLabel="Saving…" onPress={save} />}
    >
      <ThemePreview config={config} height={130} />
      <TextField placeholder="Theme name" maxLength={40} value={name} onChangeText={setName} />
      <Swatches
        label="Accent colour"
        colors={ACCENTS}
        value={config.accent}
        onChange={(accent) => setConfig({ ...config, accent })}
      />
      <ChipChoice
        label="Light or dark"
        options={MODES}
        value={config.mode}
        onChange={(mode) => setConfig({ ...config, mode })}
      />
      <ChipChoice
        label="Chat wallpaper"
        options={PAPERS}
        value={config.wallpaper}
        onChange={(wallpaper) => setConfig({ ...config, wallpaper })}
      />
      <Row
        title="Share in the store"
        subtitle="Other members can find and use it."
        on={isPublic}
        onChange={setPublic}
        style={{ paddingHorizontal: 0 }}
      />
    </SheetBody>
  );
}
