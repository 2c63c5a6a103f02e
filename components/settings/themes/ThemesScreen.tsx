/*
 * Lists store themes and the user's own in a two-tab grid, and opens sheets to view, apply or make
 * one. One load fills both tabs, the installed ids and the names known to the current-look card,
 * so one reload refreshes them together. A tapped card goes into shown and opens ThemeSheet; its
 * apply button and the reset button share apply, the reset passing null. The sheet state holds a
 * single value, so the two sheets are not open together.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { MakeTheme } from '@/components/settings/themes/MakeTheme';
import { ThemePreview } from '@/components/settings/themes/ThemePreview';
import { ThemeSheet } from '@/components/settings/themes/ThemeSheet';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { toast } from '@/components/ui/Toast';
import { confirmAction } from '@/lib/feedback/dialogs';
import { READABLE_WIDTH, space, useSurfaceColors } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { useMyUserId } from '@/lib/user/session';
import { listMyThemes, listStoreThemes, type ThemeRow } from '@/queries/settings/themes';
import { applyTheme } from '@/services/settings/applyTheme';

const WIDEST = 960;

/**
 * Reads both lists at once; if either fails, Promise.all rejects and the whole load fails with it.
 */
async function readThemes(me: string) {
  const [store, { themes: mine, installed }] = await Promise.all([listStoreThemes(), listMyThemes(me)]);
  return { store, mine, installed };
}

export function ThemesScreen() {
  // Empty until the user id is known, which keeps enabled false on the load below.
  const me = useMyUserId() ?? '';
  const themes = useLoad(['themes'], () => readThemes(me), { enabled: !!me });
  const { write, busy: applying } = useWrite();
  // Also the key of the list: crossing READABLE_WIDTH mounts a new list instead of changing
  // numColumns on the mounted one.
  const columns = useWindowDimensions().width >= READABLE_WIDTH ? 3 : 2;
  const [tab, setTab] = useState<'store' | 'mine'>('store');
  const [sheet, setSheet] = useState<'theme' | 'make' | null>(null);
  // The row as it was when tapped. A reload does not replace it, while isInstalled is worked out
  // anew from the installed ids. Closing leaves it set and only hides the sheet.
  const [shown, setShown] = useState<ThemeRow>();
  // Lives here because apply needs it; the choice carries over from one theme to the next and also
  // goes along with a reset.
  const [everywhere, setEverywhere] = useState(true);
  const { store = [], mine = [], installed = [] } = themes.data ?? {};
  const close = () => setSheet(null);

  // Applies a theme, or the default look for null. The sheet closes and the lists are read again
  // after a failed write too, because, as its message says, the colours may be in place although
  // the wallpaper is not.
  const apply = async (theme: ThemeRow | null) => {
    const work = () => applyTheme(me, theme, { wallpaperEverywhere: everywhere });
    if (await write('Colours applied, wallpaper not changed', work))
      toast(theme ? `${theme.name} is on` : 'Back to the default look', 'success');
    close();
    await themes.reload();
  };
  const empty: Record<typeof tab, Omit<EmptyWords, 'icon'>> = {
    store: {
      title: 'No themes in the store yet',
      body: 'Make one and share it.',
      action: 'Make a theme',
      onAction: () => setSheet('make'),
    },
    mine: {
      title: 'No themes saved yet',
      body: 'Add one from the store, or make your own.',
      action: 'Browse the store',
      onAction: () => setTab('store'),
    },
  };

  return (
    <Screen width={WIDEST}>
      <Stack.Screen
        options={{
          title: 'Themes',
          headerRight: () => <HeaderIcon icon="add" label="Make a theme" onPress={() => setSheet('make')} />,
        }}
      />
      <Tabs
        tabs={[
          { key: 'store', label: 'Store' },
          { key: 'mine', label: mine.length ? `My themes (${mine.length})` : 'My themes' },
        ]}
        value={tab}
        onChange={setTab}
      />
      <LoadedList
        key={columns}
        load={themes}
        rows={(lists) => lists[tab]}
        numColumns={columns}
        contentContainerStyle={styles.grid}
        failure="Could not load themes"
        header={themes.data && <CurrentLook known={[...store, ...mine]} onReset={() => apply(null)} />}
        empty={{ icon: 'color-palette-outline', ...empty[tab] }}
        row={(theme) => (
          <ThemeCard
            theme={theme}
            isMine={theme.author_id === me}
            isInstalled={installed.includes(theme.id)}
            onPress={() => {
              setShown(theme);
              setSheet('theme');
            }}
          />
        )}
      />
      <Sheet visible={sheet === 'theme'} onClose={close}>
        {shown && (
          <ThemeSheet
            me={me}
            theme={shown}
            isInstalled={installed.includes(shown.id)}
            everywhere={everywhere}
            onEverywhere={setEverywhere}
            applying={applying}
            onApply={() => apply(shown)}
            reload={themes}
            onClose={close}
          />
        )}
      </Sheet>
      <Sheet visible={sheet === 'make'} onClose={close}>
        <MakeTheme
          me={me}
          onClose={close}
          onMade={() => {
            // Moves to the user's own tab right away, without waiting for the reload to finish.
            close();
            setTab('mine');
            themes.reload();
          }}
        />
      </Sheet>
    </Screen>
  );
}

/**
 * Names the look in use. An active id found in neither list gives the text about a theme no longer
 * shared; no active id gives Default and hides the reset button.
 */
function CurrentLook({ known, onReset }: { known: ThemeRow[]; onReset: () => unknown }) {
  const activeId = usePrefs().active_theme_id;
  const name = activeId
    ? (known.find(({ id }) => id === activeId)?.name ?? 'A theme that’s no longer shared')
    : 'Default';
  const reset = async () => {
    const message = 'Purple accent, light or dark like your phone, plain chat background.';
    if (await confirmAction({ title: 'Back to the default look?', message, action: 'Reset' }))
      await onReset();
  };
  return (
    <Card
      style={styles.card}
      actions={activeId ? <Button small kind="secondary" label="Reset" onPress={reset} /> : undefined}
    >
      <Words kind="caption">Current look</Words>
      <Words kind="title">{name}</Words>
    </Card>
  );
}

/**
 * The order matters: an official theme is labelled so even for its author, and only the user's own
 * themes tell whether they are shared.
 */
function originOf({ is_official, is_public }: ThemeRow, isMine: boolean): string {
  if (is_official) return 'Vantiro';
  if (!isMine) return 'Shared by a member';
  return is_public ? 'Yours · shared' : 'Yours · private';
}

/**
 * Being in use outranks being installed: an active theme shows the check mark and accent border, a
 * merely installed one the muted download icon. The label adds “, in use” so that a screen reader
 * tells it too.
 */
function ThemeCard(props: { theme: ThemeRow; isMine: boolean; isInstalled: boolean; onPress: () => void }) {
  const { theme, isMine, isInstalled, onPress } = props;
  const { accent, muted, border } = useSurfaceColors();
  const isActive = usePrefs().active_theme_id === theme.id;
  return (
    <Card
      label={`${theme.name} theme${isActive ? ', in use' : ''}`}
      onPress={onPress}
      padded={false}
      style={[styles.card, styles.framed, { borderColor: isActive ? accent : border }]}
    >
      <Column gap="xs" style={{ padding: space.s }}>
        <ThemePreview config={theme.config} height={96} />
        <Line gap="xs">
          <Words kind="title" numberOfLines={1} style={{ flexShrink: 1 }}>
            {theme.name}
          </Words>
          {(isActive || isInstalled) && (
            <Ionicons
              name={isActive ? 'checkmark-circle' : 'download-outline'}
              size={16}
              color={isActive ? accent : muted}
            />
          )}
        </Line>
        <Words kind="caption">{originOf(theme, isMine)}</Words>
      </Column>
    </Card>
  );
}

/**
 * The border is 2 wide on active and other cards alike and only its colour changes, so applying a
 * theme does not shift the grid.
 */
const styles = StyleSheet.create({
  grid: { padding: space.s },
  card: { margin: space.s },
  framed: { borderWidth: 2 },
});
