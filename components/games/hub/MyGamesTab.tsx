import Ionicons from '@expo/vector-icons/Ionicons';
import { router } from 'expo-router';
import { useState } from 'react';
import { Emblem } from '@/components/games/Emblem';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showError } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { initialOf } from '@/lib/text/initialOf';
import { dotted, orNull } from '@/lib/text/words';
import { type GameRow, isTaken, saveGameProfile } from '@/queries/games/games';
import { GameEntryForm } from './GameForms';
import type { HubProps } from './useHub';

export function MyGamesTab({ hub, load, onAdd }: HubProps & { onAdd: () => void }) {
  const colors = useSurfaceColors();
  const [editsProfile, setEditsProfile] = useState(false);
  // Holds the game being edited and is also what opens the sheet: null means closed. The whole
  // game is kept, since the form needs its id and its name.
  const [edited, setEdited] = useState<GameRow | null>(null);

  // The placeholders on the profile card come in through `??`, which catches null and undefined
  // but not ''. An emptied gamertag or bio therefore has to be stored as null, or the card would
  // show a blank line.
  return (
    <>
      <Card row onPress={() => setEditsProfile(true)}>
        <Emblem size={52} />
        <Column gap="xs" grow>
          <Words kind="heading" numberOfLines={1}>
            {hub.profile?.gamertag ?? 'Set your gamertag'}
          </Words>
          <Words kind="muted" numberOfLines={2}>
            {hub.profile?.bio ?? 'Tell people what you play and when you are on.'}
          </Words>
        </Column>
        <Ionicons name="create-outline" size={22} color={colors.muted} />
      </Card>
      <SectionLabel>GAMES I PLAY</SectionLabel>
      {hub.myGames.map(({ game, handle, platform }) => (
        <Card key={game.id} padded={false}>
          <Row
            title={game.name}
            subtitle={dotted(handle ? `@${handle}` : 'No handle yet', platform)}
            oneLine
            leading={<Emblem text={initialOf(game.name)} />}
            onPress={() => router.push(`/games/${game.id}`)}
            actions={
              <IconButton icon="create-outline" label={`Edit ${game.name}`} onPress={() => setEdited(game)} />
            }
          />
        </Card>
      ))}
      {!hub.myGames.length && (
        <EmptyState
          icon="game-controller-outline"
          title="No games yet"
          body="Add the games you play and your handle in each, so friends can find you."
          action="Add a game"
          onAction={onAdd}
        />
      )}
      <Sheet visible={editsProfile} onClose={() => setEditsProfile(false)}>
        <ProfileForm hub={hub} load={load} onClose={() => setEditsProfile(false)} />
      </Sheet>
      <EditorSheet subject={edited} onClose={() => setEdited(null)}>
        {(game) => <GameEntryForm hub={hub} load={load} game={game} onClose={() => setEdited(null)} />}
      </EditorSheet>
    </>
  );
}

/**
 * Given to `write` in place of a fixed message, so the error itself can be looked at. A taken
 * gamertag gets advice the player can act on; other errors show the message that was passed in.
 */
const tellFailure = (message: string, error: unknown) =>
  showError(
    'Could not save',
    isTaken(error) ? 'Someone already uses that gamertag. Try another one.' : message,
  );

/**
 * Edits gamertag and bio together. Both are sent on each save, so a field left alone goes out
 * again with its old value.
 */
function ProfileForm({ hub: { me, profile }, load, onClose }: HubProps & { onClose: () => void }) {
  // Neither a missing profile nor a null field can go into a text field, so both start as ''. The
  // draft is filled from the hub as it is when the form mounts.
  const [{ gamertag, bio }, set] = useDraft({ gamertag: profile?.gamertag ?? '', bio: profile?.bio ?? '' });
  const { write, busy } = useWrite();

  async function save() {
    // Both fields pass through `orNull`, the counterpart of the '' they started from. These values
    // are used twice, for the write and for the hub, so the two cannot differ.
    const values = { gamertag: orNull(gamertag), bio: orNull(bio) };
    // A failed save returns here, with the sheet still open and the input kept. The hub must not
    // change before this point, or the card would show a gamertag that was refused.
    if (!(await write(tellFailure, () => saveGameProfile(me, values)))) return;
    // Puts the saved values into the hub without reading it again. The profile is built whole, not
    // merged, so this also works when there was none before; a field added to the profile later
    // must be added here too.
    load.change((hub) => ({ ...hub, profile: { user_id: me, ...values } }));
    onClose();
  }

  // The button shows “Saving…” while the write runs. Both fields may be left empty, so nothing
  // here disables it.
  return (
    <SheetBody
      title="Gamer profile"
      onClose={onClose}
      footer={<Button label="Save" busy={busy} busyLabel="Saving…" onPress={save} />}
    >
      <TextField
        placeholder="Gamertag"
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={40}
        value={gamertag}
        onChangeText={(gamertag) => set({ gamertag })}
      />
      <TextField
        placeholder="About you as a player (optional)"
        multiline
        maxLength={300}
        value={bio}
        onChangeText={(bio) => set({ bio })}
      />
    </SheetBody>
  );
}
