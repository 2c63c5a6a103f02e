/*
 * Shows one drel with its leaderboard and members, and lets people join, leave, invite others or,
 * as the founder, remove members and delete it. `DrelScreen` owns the single load and passes its
 * data down to `Head` and `Members`. Those two keep no copy of the membership: they write a change
 * and hand the load to `write` as `reload`, so what they show comes from the next read. Which
 * buttons appear follows from `founder_id`, the member list and each member's role.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { PersonLink } from '@/components/people/profile/personLinks';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { COMPANY_WORDS, PeoplePicker } from '@/components/ui/pickers/PeoplePicker';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { appLink } from '@/lib/navigation/links';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { messageUser } from '@/queries/chat/messageUser';
import {
  type DrelMember,
  deleteDrel,
  type GameDrel,
  getDrel,
  joinDrel,
  listDrelMembers,
  removeDrelMember,
} from '@/queries/games/drels';
import { getLeaderboard } from '@/queries/games/matches';
import type { UserBrief } from '@/queries/people/people';
import { Emblem } from './Emblem';
import { Panel } from './Panel';
import { RankRow } from './RankRow';
import { drelBadge, drelInvitation, drelLine } from './words';

const MISSING = { icon: 'people-outline', title: 'Not found', body: 'This drel no longer exists.' } as const;
const BOARD_SIZE = 20;

/**
 * Gathers what the whole screen needs in one result, so the header, the board and the member list
 * come from the same load.
 */
async function readDrel(id: string) {
  const [drel, members] = await Promise.all([getDrel(id), listDrelMembers(id)]);
  // Has to wait for the drel, since the game's id comes from it. A drel without a game gets an
  // empty board and no request is made.
  const board = drel?.game_id ? await getLeaderboard(drel.game_id, id, BOARD_SIZE) : [];
  // When there is no drel its empty value is passed on as it is, not wrapped in an object, so
  // `load.data` is filled only if the drel exists.
  return drel && { drel, members, board };
}

export function DrelScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // The id is part of the key, so one drel's result isn't shown for another.
  const load = useLoad(['drel', id], () => readDrel(id));
  const { write } = useWrite();
  const name = load.data?.drel.name;

  // Offered only once the loaded drel names this person as founder, so `name` is known by the time
  // the question is put.
  async function remove() {
    const sure = await confirmDestructive(
      `Delete ${name}?`,
      'Everyone is removed from it. Recorded results stay.',
    );
    // The order matters: a refusal stops before the write, and a write that doesn't succeed keeps
    // the person on this screen. Nothing is reloaded, because the drel shown here is gone after a
    // successful delete.
    if (sure && (await write('Could not delete', () => deleteDrel(id)))) leave('/games?tab=drels');
  }

  return (
    <Screen>
      <ToolHeader
        title={name ?? 'Drel'}
        action={
          load.data?.drel.founder_id === me
            ? { icon: 'trash-outline', label: 'Delete drel', onPress: remove }
            : null
        }
      />
      <ToolPage load={load} failure="Could not load the drel" missing={MISSING}>
        {({ drel, members, board }) => (
          <>
            <Head drel={drel} members={members} me={me} reload={load} />
            {drel.game && (
              <Panel
                title="Drel leaderboard"
                caption={`${drel.game.name} results recorded by members.`}
                empty="No results yet."
              >
                {board.map((entry, index) => (
                  <RankRow key={entry.user_id} entry={entry} rank={index + 1} />
                ))}
              </Panel>
            )}
            <Members drel={drel} members={members} me={me} reload={load} />
          </>
        )}
      </ToolPage>
    </Screen>
  );
}

interface PartProps {
  drel: GameDrel;
  members: DrelMember[];
  me: string;
  /**
   * The parts need only the means to load again, not the state of the load; their data comes in
   * the other props.
   */
  reload: Pick<Load<unknown>, 'reload'>;
}

function Head({ drel, members, me, reload }: PartProps) {
  const router = useRouter();
  const { write, isBusy } = useWrite();
  const [isPicking, setPicking] = useState(false);
  // Used twice: to tell whether the viewer belongs to the drel, and to keep present members out of
  // the invitation picker.
  const memberIds = members.map(({ user_id }) => user_id);
  const isMember = memberIds.includes(me);

  // The key is the one `isBusy('join')` asks for below, which ties the button's "Joining…" state
  // to this write.
  const join = () => write('Could not join', () => joinDrel(drel.id, me), { key: 'join', reload });

  // Leaving is the same call as being removed by the founder, made with one's own id. The button
  // is withheld from the founder, who has the delete action in the header instead.
  async function quit() {
    if (await confirmDestructive(`Leave ${drel.name}?`, undefined, 'Leave'))
      await write('Could not leave', () => removeDrelMember(drel.id, me), { reload });
  }

  // An invitation is only a chat message with a link to this screen. It adds nobody to the drel,
  // so nothing is reloaded; the person joins with the button they find here.
  async function invite(person: UserBrief) {
    setPicking(false);
    const text = `${drelInvitation(drel)}\n${appLink(`/games/drel/${drel.id}`)}`;
    // The confirmation waits for the write to succeed, so it doesn't announce a message that
    // failed to go out.
    if (await write('Could not invite', () => messageUser(me, person.id, text), { key: person.id }))
      showAlert('Invite sent', `${personName(person, 'them')} got a message with a link to the drel.`);
  }

  return (
    <Card>
      <Column gap="s" style={{ alignItems: 'center' }}>
        <Emblem text={drelBadge(drel)} size={72} />
        <Words kind="heading" center>
          {drel.name}
        </Words>
        <Words kind="muted" center>
          {drelLine(drel, members.length)}
        </Words>
        {!!drel.description && <Words center>{drel.description}</Words>}
        <Column gap="s" style={{ alignSelf: 'stretch' }}>
          {isMember ? (
            <Button label="Invite a friend" icon="person-add-outline" onPress={() => setPicking(true)} />
          ) : (
            <Button label="Join drel" busy={isBusy('join')} busyLabel="Joining…" onPress={join} />
          )}
          {isMember && drel.founder_id !== me && <Button label="Leave" kind="cancel" onPress={quit} />}
          {drel.game && (
            <Button
              label={`Open ${drel.game.name}`}
              kind="link"
              onPress={() => router.push(`/games/${drel.game_id}`)}
            />
          )}
        </Column>
      </Column>
      <PeoplePicker
        words={COMPANY_WORDS}
        visible={isPicking}
        title={`Invite to ${drel.name}`}
        excludeIds={memberIds}
        onPick={invite}
        onClose={() => setPicking(false)}
      />
    </Card>
  );
}

function Members({ drel, members, me, reload }: PartProps) {
  const colors = useSurfaceColors();
  const { write } = useWrite();

  // The member's id serves both as the target and as the key of the write. The row stays until the
  // reload brings a list without it, as there is no local list to edit.
  async function remove({ user_id, user }: DrelMember) {
    if (
      await confirmDestructive(
        `Remove ${personName(user, 'this member')} from the drel?`,
        undefined,
        'Remove',
      )
    )
      await write('Could not remove', () => removeDrelMember(drel.id, user_id), { key: user_id, reload });
  }

  return (
    <Panel title="Members" empty="No members.">
      {members.map((member) => {
        // The fallback "Member" stands alone as a title, whereas the question in `remove` uses
        // "this member" to fit its sentence.
        const name = personName(member.user, 'Member');
        // Leading is read from the member's role and founding from the drel, and the two are
        // tested apart. The remove button needs a viewer who is the founder and a row that isn't a
        // leader's, so a leader's row has no such button even for the founder.
        const leads = member.role === 'leader';
        return (
          <PersonLink
            key={member.user_id}
            id={member.user_id}
            person={member.user}
            otherwise="Member"
            size={38}
            title={member.user_id === me ? `${name} (you)` : name}
            accessory={
              leads ? (
                <Column>
                  <Pill label="Leader" icon="star" tone="warning" />
                </Column>
              ) : null
            }
            actions={
              !leads &&
              drel.founder_id === me && (
                <IconButton
                  icon="remove-circle-outline"
                  label={`Remove ${name}`}
                  color={colors.danger}
                  onPress={() => remove(member)}
                />
              )
            }
          />
        );
      })}
    </Panel>
  );
}
