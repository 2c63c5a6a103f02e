/*
 * Lists the profiles linked to the user's own and lets them add, unlink or choose a default. The
 * links load is the single source for the rows and for the ids that the add sheet leaves out.
 * Changes go through write with that load as the one to reload, and a new link reloads it
 * directly, so the rows come from the backend and not from local edits.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LinkAccountSheet } from '@/components/account/security/LinkAccountSheet';
import { Avatar } from '@/components/ui/Avatar';
import { Pill } from '@/components/ui/display/Pill';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, theme, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  type LinkedAccountRow,
  listLinkedAccounts,
  setDefaultLink,
  unlinkAccount,
} from '@/queries/account/linkedAccounts';

/**
 * An empty display name falls through to the username. With no linked profile there is no name at
 * all, so each caller brings its own fallback.
 */
const nameOf = ({ linked }: LinkedAccountRow) => linked?.display_name || linked?.username;

/** Other profiles of the same person, as their own note. */
export function LinkedAccountsScreen() {
  const me = useMyUserId() ?? '';
  const links = useLoad(['linkedAccounts'], () => listLinkedAccounts(me));
  // Shared by the header icon and the empty list's action, which open the same sheet.
  const [adding, setAdding] = useState(false);
  const { write } = useWrite();

  // Asks first and stops on a refusal, before anything is written.
  async function unlink({ id }: LinkedAccountRow) {
    if (!(await confirmDestructive('Unlink this account?', 'You can re-link any time.', 'Unlink'))) return;
    // The row's own id identifies the write, and links is passed along to be read again.
    await write('Could not unlink', () => unlinkAccount(id), { key: id, reload: links });
  }
  // Saves without a question, unlike unlink: another star tap moves the default elsewhere.
  const makeDefault = ({ id }: LinkedAccountRow) =>
    write('Could not save', () => setDefaultLink(id), { key: id, reload: links });

  // Before the list has loaded, links.data is undefined and the sheet gets an empty linkedIds, so
  // it hides only the user's own profile until then.
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Linked accounts',
          headerRight: () => (
            <HeaderIcon icon="add" label="Link an account" onPress={() => setAdding(true)} />
          ),
        }}
      />
      <LoadedList
        load={links}
        failure="Could not load your linked accounts"
        empty={{
          icon: 'people-outline',
          title: 'No linked accounts yet',
          body: 'Link a second profile to share notifications and switch quickly.',
          action: 'Link an account',
          onAction: () => setAdding(true),
        }}
        row={(link: LinkedAccountRow) => (
          <LinkRow link={link} onUnlink={() => unlink(link)} onSetDefault={() => makeDefault(link)} />
        )}
      />
      <LinkAccountSheet
        visible={adding}
        me={me}
        linkedIds={links.data?.map((link) => link.linked_user_id) ?? []}
        onClose={() => setAdding(false)}
        onLinked={() => {
          // The sheet only reports success, so it is closed here, and the reload then brings the
          // new link into the list.
          setAdding(false);
          links.reload();
        }}
      />
    </Screen>
  );
}

/**
 * Draws one link. The row itself does nothing on a tap; the actions sit in the icon buttons.
 */
function LinkRow(props: { link: LinkedAccountRow; onUnlink: () => void; onSetDefault: () => void }) {
  const { link, onUnlink, onSetDefault } = props;
  const colors = useSurfaceColors();
  // The dash stands in for a missing name in the title and in the button labels, while the avatar
  // uses a question mark.
  const name = nameOf(link) ?? '—';
  const note = link.label || `@${link.linked?.username ?? ''}`;
  // The default link shows a pill where the others have a star button, so it can't be made the
  // default again. Button labels include the name so that screen readers can tell the rows apart.
  return (
    <Row
      leading={<Avatar url={link.linked?.avatar_url} name={nameOf(link) ?? '?'} size={46} />}
      title={name}
      subtitle={note}
      oneLine
      accessory={
        <View style={styles.buttons}>
          {link.is_default ? (
            <Pill label="Default" tone="accent" />
          ) : (
            <IconButton
              size={24}
              icon="star-outline"
              label={`Make ${name} the default`}
              color={colors.accent}
              onPress={onSetDefault}
            />
          )}
          <IconButton
            size={24}
            icon="unlink-outline"
            label={`Unlink ${name}`}
            color={theme.danger}
            onPress={onUnlink}
          />
        </View>
      }
    />
  );
}

/**
 * Spacing keeps the default marker and the unlink button apart.
 */
const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.l },
});
