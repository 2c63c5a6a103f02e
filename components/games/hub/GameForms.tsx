import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { ChipChoice } from '@/components/ui/Chip';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { SearchBox, TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { orNull } from '@/lib/text/words';
import {
  addCustomGame,
  cleanGameName,
  GAME_PLATFORMS,
  type GameRow,
  removeUserGame,
  saveUserGame,
} from '@/queries/games/games';
import { type HubProps, named, useCatalogue } from './useHub';

type FormProps = HubProps & { onClose: () => void };

/**
 * The stored value doubles as the chip's label.
 */
const PLATFORMS = GAME_PLATFORMS.map((value) => ({ value, label: value }));

/** Finds a game in the catalogue or adds it there, and goes on to how I play it. */
export function AddGameForm(props: FormProps) {
  const colors = useSurfaceColors();
  const catalogue = useCatalogue();
  const [typed, setTyped] = useState('');
  // Once set, this swaps the search for the entry form. Nothing sets it back to null, so the way
  // out is to close the sheet.
  const [chosen, choose] = useState<GameRow | null>(null);
  const { write, busy } = useWrite();
  // This early return must stay below all the hooks, since React needs the same hooks in the same
  // order on each render.
  if (chosen) return <GameEntryForm {...props} game={chosen} />;

  // The cleaned text is used for the filter, the duplicate check and the new entry alike, so the
  // name offered in the “Add” row is the very one that gets sent.
  const text = cleanGameName(typed);
  // Offers adding only when no catalogue name equals the text, ignoring case: with “Chess” listed,
  // “chess” offers nothing, but “ches” does. Spreading the string counts code points, so a single
  // emoji is 1 and falls short of 2.
  const isMissing = (games: GameRow[]) =>
    [...text].length >= 2 && !games.some(({ name }) => name.toLowerCase() === text.toLowerCase());
  const isMine = ({ id }: GameRow) => props.hub.myGames.some(({ game_id }) => game_id === id);

  // Adds to the shared catalogue only. Choosing the returned game leads on to the entry form,
  // where saving puts it in my list; after a failure the search stays as it was.
  async function addMissing() {
    const added = await write('Could not add the game', () => addCustomGame(props.hub.me, text));
    if (added) choose(added.value);
  }

  return (
    <SheetBody title="Add a game" onClose={props.onClose} scroll={false} padded={false}>
      <SearchBox
        placeholder="Search games"
        autoFocus
        maxLength={80}
        value={typed}
        onChangeText={setTyped}
        style={styles.search}
      />
      <Loaded load={catalogue} failure="Could not load games">
        {(games) => (
          <>
            <FlatList
              data={named(games, text)}
              keyboardShouldPersistTaps="handled"
              style={styles.list}
              renderItem={({ item: game }) => (
                <Row
                  title={game.name}
                  subtitle={game.publisher}
                  oneLine
                  accessory={
                    isMine(game) ? <Ionicons name="checkmark" size={20} color={colors.accent} /> : null
                  }
                  onPress={() => choose(game)}
                />
              )}
            />
            {isMissing(games) && (
              <Row icon="add" title={`Add “${text}”`} disabled={busy} onPress={addMissing} />
            )}
          </>
        )}
      </Loaded>
    </SheetBody>
  );
}

/** My handle and platform in one game. */
export function GameEntryForm({ hub: { me, myGames }, load, game, onClose }: FormProps & { game: GameRow }) {
  // As it was at the opening: the form doesn't change its face between saving and closing.
  const [entry] = useState(myGames.find(({ game_id }) => game_id === game.id));
  // The text field needs a string, so a missing handle starts as ''. The platform stays null when
  // there is none, which leaves no chip chosen.
  const [{ handle, platform }, set] = useDraft({
    handle: entry?.handle ?? '',
    platform: entry?.platform ?? null,
  });
  const { write, busy } = useWrite();

  // The sheet closes only after a successful write, so a failure leaves the input in place.
  async function save() {
    const values = { handle: orNull(handle), platform };
    if (await write('Could not save', () => saveUserGame(me, game.id, values), { reload: load })) onClose();
  }

  async function remove() {
    const sure = await confirmDestructive(
      `Remove ${game.name}?`,
      'Your recorded results stay on the leaderboard.',
      'Remove',
    );
    // The order matters: `removeUserGame` runs only after a yes, and the sheet closes only if the
    // removal worked. Declining leaves the form open.
    if (sure && (await write('Could not remove', () => removeUserGame(me, game.id), { reload: load })))
      onClose();
  }

  // `entry` decides between adding and editing: without it the button reads “Add to my games” and
  // there is nothing to remove. Tapping the chosen platform again sets it back to null, the only
  // way to clear it here.
  return (
    <SheetBody
      title={game.name}
      onClose={onClose}
      footer={
        <>
          <Button label={entry ? 'Save' : 'Add to my games'} disabled={busy} onPress={save} />
          {entry && <Button label="Remove from my games" kind="danger" disabled={busy} onPress={remove} />}
        </>
      }
    >
      <TextField
        placeholder="Your handle in this game (optional)"
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={60}
        value={handle}
        onChangeText={(handle) => set({ handle })}
      />
      <ChipChoice<string>
        label="Where do you play?"
        options={PLATFORMS}
        value={platform}
        onChange={(tapped) => set({ platform: tapped === platform ? null : tapped })}
      />
    </SheetBody>
  );
}

/**
 * The search sheet does not scroll as a whole, so the list scrolls within 340 points, and the
 * “Add” row below it stays in reach.
 */
const styles = StyleSheet.create({
  search: { marginHorizontal: space.l, marginVertical: space.s },
  list: { maxHeight: 340, flexGrow: 0 },
});
