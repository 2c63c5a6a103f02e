/*
 * A form that creates a drel and then opens its page. The draft holds the text fields, the game
 * search and the chosen game, so one `set` changes any part of it. The main game is optional and
 * is picked from chips: my own games at first, matches from the catalogue once something is typed.
 * The sheet closes and the new page opens only when the creation gives back an id.
 */
import { router } from 'expo-router';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { SheetBody } from '@/components/ui/FormSheet';
import { Waiting } from '@/components/ui/load/Loaded';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { SearchBox, TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showError } from '@/lib/feedback/dialogs';
import { createDrel } from '@/queries/games/drels';
import { type GameRow, isTaken } from '@/queries/games/games';
import { type Hub, named, useCatalogue } from './useHub';

/**
 * A cap on the chips, so a broad search does not fill the sheet.
 */
const MOST_OFFERED = 8;
/**
 * Counted in code points after spaces are removed and letters are upper-cased.
 */
const LONGEST_TAG = 6;
const BLANK = { name: '', tag: '', description: '', search: '', game: null as GameRow | null };

/**
 * Receives the error as well as the message, which makes it possible to name a duplicate as the
 * reason; a general message would not tell the player to change the name.
 */
const tellFailure = (message: string, error: unknown) =>
  showError('Could not create the drel', isTaken(error) ? 'A drel with that name already exists.' : message);

export function NewDrelForm({ hub, onClose }: { hub: Hub; onClose: () => void }) {
  const [{ name, tag, description, search, game }, set] = useDraft(BLANK);
  const catalogue = useCatalogue();
  const { write, busy } = useWrite();
  const withId = useNewId();
  const text = search.trim();
  // Without text this is my own games, possibly an empty list. With text it is the catalogue's
  // matches, and it stays empty of a value until the catalogue has loaded; that case, not an empty
  // list, is what brings up the waiting notice below.
  const offered = text
    ? catalogue.data && named(catalogue.data, text)
    : hub.myGames.map((entry) => entry.game);

  async function create() {
    // The search text is left out, as it only helps to pick the game. With no game chosen,
    // `gameId` is null.
    const drel = { name, tag, description, gameId: game?.id ?? null };
    // The result sits two levels down: `write` wraps what `createDrel` gave in `value`, and the
    // new row is in its `data`. The optional chaining turns a failed write or a missing row into
    // undefined.
    const id = (await write(tellFailure, () => withId(drel, (newId) => createDrel(hub.me, drel, newId))))
      ?.value.data?.id;
    if (!id) return;
    // Closes the sheet before moving on, so it is not left open over the hub when the player comes
    // back.
    onClose();
    router.push(`/games/drel/${id}`);
  }

  // A name needs two code points after trimming, so “ a ” keeps the button disabled. The tag is
  // tidied with each keystroke: “ab cdefg” becomes “ABCDEF”. Upper-casing comes before the cut
  // because it can lengthen the text, as “ß” turns into “SS”; cutting first could let seven
  // characters through. Picking a game hides the search but keeps its text, so removing the game
  // brings the same matches back.
  return (
    <SheetBody
      title="New drel"
      onClose={onClose}
      footer={
        <Button
          label="Create drel"
          busy={busy}
          busyLabel="Creating…"
          disabled={[...name.trim()].length < 2}
          onPress={create}
        />
      }
    >
      <Line>
        <TextField
          placeholder="Drel name"
          autoFocus
          maxLength={40}
          value={name}
          onChangeText={(name) => set({ name })}
          style={{ flex: 2 }}
        />
        <TextField
          placeholder="Tag"
          autoCapitalize="characters"
          autoCorrect={false}
          value={tag}
          onChangeText={(typed) =>
            set({ tag: [...typed.replace(/\s/g, '').toUpperCase()].slice(0, LONGEST_TAG).join('') })
          }
          style={{ flex: 1 }}
        />
      </Line>
      <TextField
        placeholder="What's the drel about? (optional)"
        multiline
        maxLength={300}
        value={description}
        onChangeText={(description) => set({ description })}
      />
      {game ? (
        <ChipRow label="Main game">
          <Chip label={game.name} icon="close" chosen many onPress={() => set({ game: null })} />
        </ChipRow>
      ) : (
        <>
          <SearchBox
            label="Main game (optional)"
            placeholder="Search for a game"
            value={search}
            onChangeText={(search) => set({ search })}
          />
          {!offered && <Waiting load={catalogue} failure="Could not load games" />}
          <ChipRow>
            {offered?.slice(0, MOST_OFFERED).map((game) => (
              <Chip key={game.id} label={game.name} onPress={() => set({ game })} />
            ))}
          </ChipRow>
        </>
      )}
    </SheetBody>
  );
}
