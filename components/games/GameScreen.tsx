/*
 * Shows one game with the viewer's own record, a form for new results, the leaderboard and a way
 * to invite a friend. One load supplies all of it, and it is passed to the form and the result
 * list so that they can refresh the whole page after a change. Inviting takes two writes, a chat
 * message and then an invite in Games, and the notice at the end depends on how far that got.
 */
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { COMPANY_WORDS, PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { appLink } from '@/lib/navigation/links';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { messageUser } from '@/queries/chat/messageUser';
import { getGame, listUserGames, saveUserGame } from '@/queries/games/games';
import { createGameInvite } from '@/queries/games/invites';
import { getLeaderboard, listMyMatches } from '@/queries/games/matches';
import type { UserBrief } from '@/queries/people/people';
import { Emblem } from './Emblem';
import { Panel } from './Panel';
import { RankRow } from './RankRow';
import { MyResults, ResultForm } from './Results';
import { gameInvitation, playSummary } from './words';

const MISSING = {
  icon: 'game-controller-outline',
  title: 'Not found',
  body: 'This game is no longer listed.',
} as const;

/**
 * The four reads don't depend on each other, so they run together; if one rejects, the whole load
 * fails.
 */
async function readGame(id: string, me: string) {
  const [game, mine, board, results] = await Promise.all([
    getGame(id),
    listUserGames(me),
    getLeaderboard(id),
    listMyMatches(me, id),
  ]);
  // `entry` is undefined when the game isn't among the person's own, and the card then offers to
  // add it instead of showing a summary.
  return game && { game, entry: mine.find(({ game_id }) => game_id === id), board, results };
}

export function GameScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // Waits for a user id, because the person's games and matches can't be read without one. The id
  // is also in the key, which keeps one person's results from being shown to another on the same
  // device.
  const load = useLoad(['game', id, me], () => readGame(id, me), { enabled: !!me });
  const { write, isBusy } = useWrite();
  const [isPicking, setPicking] = useState(false);
  const pick = () => setPicking(true);

  // Adds the game without a handle or platform. The reload then finds the new entry, which swaps
  // the button for the summary.
  const add = () =>
    write('Could not add', () => saveUserGame(me, id, { handle: null, platform: null }), { reload: load });

  function invite(person: UserBrief) {
    setPicking(false);
    // The picker is drawn only with loaded data; this check also lets the compiler treat
    // `load.data` as present below.
    if (!load.data) return;
    const name = personName(person, 'them');
    // Built once and used in both the message and the invite, so the two carry the same wording.
    const question = gameInvitation(load.data.game.name, load.data.entry?.handle);
    // The message goes first. If it fails, no invite is created; if only the invite fails, the
    // message is already out, so that case gets its own notice and isn't reported as a failure of
    // the whole.
    const send = async () => {
      const link = appLink('/games?tab=invites');
      const sent = await messageUser(me, person.id, `${question}\nAnswer my invite in Games: ${link}`);
      // `messageUser` reports this failure in its result. Throwing turns it into a rejection of
      // `send`, so the invite step isn't reached.
      if (sent.error) throw new Error(sent.error);
      const { error } = await createGameInvite(me, person.id, id, question);
      if (!error) return showAlert('Invite sent', `${name} got a message and an invite in Games.`);
      showAlert(
        'Message sent',
        `${name} got your message, but the invite couldn't be added to their Games page.`,
      );
    };
    // One key covers both requests, so the card's button shows "Sending…" by way of
    // `isBusy('invite')`. No reload follows, as nothing this page displays is changed by an
    // invite.
    write('Could not invite', send, { key: 'invite' });
  }

  return (
    <Screen>
      <ToolHeader
        title={load.data?.game.name ?? 'Game'}
        action={load.data && { icon: 'person-add-outline', label: 'Invite a friend to play', onPress: pick }}
      />
      <ToolPage load={load} failure="Could not load the game" missing={MISSING}>
        {({ game, entry, board, results }) => (
          <>
            <Card>
              <Column>
                <Line gap="m">
                  <Emblem size={56} />
                  <Column gap="xs" grow>
                    <Words kind="heading" numberOfLines={2}>
                      {game.name}
                    </Words>
                    {!!game.publisher && <Words kind="muted">{game.publisher}</Words>}
                  </Column>
                </Line>
                {entry ? (
                  <Words>{playSummary(entry, results)}</Words>
                ) : (
                  <Button label="Add to my games" kind="secondary" icon="add" onPress={add} />
                )}
                <Button
                  label="Invite a friend to play"
                  busy={isBusy('invite')}
                  busyLabel="Sending…"
                  onPress={pick}
                />
              </Column>
            </Card>
            <ResultForm me={me} gameId={id} reload={load} />
            <Panel
              title="Leaderboard"
              caption="Ranked by wins, then best score. Players record their own results."
              empty="No results yet. Record one to get on the board."
            >
              {board.map((player, index) => (
                <RankRow
                  key={player.user_id}
                  entry={player}
                  rank={index + 1}
                  isMine={player.user_id === me}
                  detailed
                />
              ))}
            </Panel>
            <MyResults results={results} reload={load} />
            <PeoplePicker
              words={COMPANY_WORDS}
              visible={isPicking}
              title={`Invite to ${game.name}`}
              onPick={invite}
              onClose={() => setPicking(false)}
            />
          </>
        )}
      </ToolPage>
    </Screen>
  );
}
