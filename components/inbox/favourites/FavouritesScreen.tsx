/*
 * Lists the starred contacts of the signed-in user, reloading on focus, in the order the query
 * returns them. A tap on a row finds or creates the direct chat with that person and opens it. The
 * star takes the row away first, then removes the favourite and loads again, so the screen ends up
 * showing what is stored.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { useLatest } from '@/lib/async/latest';
import { useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { getCurrentUser } from '@/lib/user/session';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { type FavouriteContact, listFavourites, removeFavourite } from '@/queries/inbox/favourites';

/** People I starred, the newest first. */
export function FavouritesScreen() {
  const router = useRouter();
  const { accent } = useSurfaceColors();
  const requests = useLatest();
  // `null` means not loaded yet and shows the loader, whereas an empty array shows the empty
  // state.
  const [rows, setRows] = useState<FavouriteContact[] | null>(null);

  const load = useCallback(async () => {
    const isLatest = requests.start();
    const { data: current } = await getCurrentUser();
    if (!current.user) return;
    const { data } = await listFavourites(current.user.id);
    // Missing data becomes an empty array, since leaving `null` here would keep the loader
    // turning.
    if (isLatest()) setRows(data ?? []);
  }, [requests]);

  // The braces keep the promise of `load` from being returned, as a focus effect takes a returned
  // value for its cleanup.
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  // Expects the id of the starred person, not `row.id`, which identifies the favourite itself and
  // serves as the list key.
  const remove = async (contactId: string) => {
    const { data } = await getCurrentUser();
    if (!data.user) return;
    // Done after the user check, so that a row does not vanish when there is nobody to remove it
    // for.
    setRows((held) => held?.filter((row) => row.contact_id !== contactId) ?? null);
    await removeFavourite(data.user.id, contactId);
    // Waits for the removal; an earlier load could still find the favourite and put it back.
    load();
  };

  // The chat has to exist before the route can be built, because its id is a parameter. Without an
  // id the screen stays where it is. A person without a usable name gets the title "Chat".
  const openChat = async (person: NonNullable<FavouriteContact['user']>) => {
    const { id } = await getOrCreateDM(person.id);
    if (!id) return;
    const title = personName(person, 'Chat');
    router.push({ pathname: '/(app)/chat/[id]', params: { id, title, otherUserId: person.id } } as never);
  };

  return (
    <Screen>
      <FlatList
        data={rows ?? []}
        keyExtractor={(row) => row.id}
        contentContainerStyle={{ flexGrow: 1 }}
        ListEmptyComponent={
          rows ? (
            <EmptyState
              icon="star-outline"
              title="No favourites yet"
              body="Tap the star on anyone's profile to add them here for quick access."
            />
          ) : (
            <ZelkoLoader style={{ flex: 1 }} />
          )
        }
        renderItem={({ item: { user } }) => {
          // The joined user can be missing. Such a row draws nothing, since its name, picture and
          // both actions depend on that user.
          if (!user) return null;
          const name = personName(user, 'Unknown');
          return (
            <Row
              title={name}
              subtitle={user.status_text ?? undefined}
              subtitleColor={accent}
              oneLine
              leading={<Avatar url={user.avatar_url} name={name} size={46} />}
              accessory={
                <IconButton
                  icon="star"
                  color="#F59E0B"
                  label={`Remove ${name} from favourites`}
                  onPress={() => remove(user.id)}
                />
              }
              onPress={() => openChat(user)}
            />
          );
        }}
      />
    </Screen>
  );
}
