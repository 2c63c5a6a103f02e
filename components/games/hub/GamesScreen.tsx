/*
 * The games hub: three tabs over one load, with the sheets for adding a game and creating a drel.
 * The hub data is loaded once here and handed down with its load, so that a change made in one tab
 * shows in the others and in the invite count. The parent owns the tab, while the open sheet and
 * the drel search are state of this screen.
 */
import { useState } from 'react';
import { Tabs } from '@/components/ui/display/Tabs';
import { reloadAll } from '@/components/ui/load/loads';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { useMyUserId } from '@/lib/user/session';
import { DrelsTab } from './DrelsTab';
import { AddGameForm } from './GameForms';
import { InvitesTab } from './InvitesTab';
import { MyGamesTab } from './MyGamesTab';
import { NewDrelForm } from './NewDrelForm';
import { useHub } from './useHub';

/** The tab is kept in the address, so that the link in an invitation always leads to the invites. */
export function GamesScreen({ tab: wanted, onTab }: { tab?: string; onTab: (tab: string) => void }) {
  const load = useHub(useMyUserId() ?? '');
  // One value for both sheets, so they cannot be open together.
  const [sheet, setSheet] = useState<'game' | 'drel' | null>(null);
  // Kept here and not in the drels tab, which unmounts on a switch; the search text is still there
  // on return.
  const [search, setSearch] = useState('');
  const close = () => setSheet(null);
  // An unknown or missing value from the address falls back to the games tab.
  const tab = wanted === 'drels' || wanted === 'invites' ? wanted : 'games';
  // Undefined before the data arrives and 0 without invites; both give the plain label, while 3
  // gives “Invites (3)”.
  const waiting = load.data?.incoming.length;
  const addGame = { icon: 'add', label: 'Add a game', onPress: () => setSheet('game') } as const;
  const createDrel = { icon: 'add', label: 'Create a drel', onPress: () => setSheet('drel') } as const;
  // The drel search has its own load, so it is refreshed along with the hub. Both run at once, and
  // the answer passed on is the second one, from the hub's own reload.
  const refresh = () =>
    Promise.all([reloadAll(['games', 'search']), load.reload()]).then(([, worked]) => worked);

  // The header has no action until the hub has loaded, because the sheets it opens are rendered
  // inside the loaded page and need its data. The invites tab has none at all.
  return (
    <Screen>
      <ToolHeader action={load.data && { games: addGame, drels: createDrel, invites: null }[tab]} />
      <Tabs
        tabs={[
          { key: 'games', label: 'My games' },
          { key: 'drels', label: 'Drels' },
          { key: 'invites', label: waiting ? `Invites (${waiting})` : 'Invites' },
        ]}
        value={tab}
        onChange={onTab}
      />
      <ToolPage load={load} onRefresh={refresh} failure="Could not load games">
        {(hub) => (
          <>
            {tab === 'games' && <MyGamesTab hub={hub} load={load} onAdd={addGame.onPress} />}
            {tab === 'drels' && (
              <DrelsTab
                myDrels={hub.myDrels}
                typed={search}
                onType={setSearch}
                onCreate={createDrel.onPress}
              />
            )}
            {tab === 'invites' && <InvitesTab hub={hub} load={load} />}
            <Sheet visible={sheet === 'game'} onClose={close}>
              <AddGameForm hub={hub} load={load} onClose={close} />
            </Sheet>
            <Sheet visible={sheet === 'drel'} onClose={close}>
              <NewDrelForm hub={hub} onClose={close} />
            </Sheet>
          </>
        )}
      </ToolPage>
    </Screen>
  );
}
