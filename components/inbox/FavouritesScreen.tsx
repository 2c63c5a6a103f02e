/*
 * Lists the people the user has starred, and lets them be removed or written to. The star takes a
 * person off the list, while a tap on the row finds or creates the direct chat and then opens it.
 * Both go through the same write helper, each with its own failure text.
 */
import { useRouter } from 'expo-router';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import { useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { type FavouriteContact, listFavourites, removeFavourite } from '@/queries/inbox/favourites';

const NO_FAVOURITES = {
  icon: 'star-outline',
  title: 'No favourites yet',
  body: "Tap the star on anyone's profile to add them here for quick access.",
} as const;

/** People I starred, the newest first. */
export function FavouritesScreen() {
  const router = useRouter();
  const { accent, star } = useSurfaceColors();
  const me = useMyUserId()!;
  const favourites = useLoad(['favourites'], () => unwrap(listFavourites(me)));
  const { write } = useWrite();

  // The id comes from the row's user but is compared with contact_id below, so both must name the
  // same person.
  const remove = (contactId: string) =>
    write('Could not remove', () => removeFavourite(me, contactId), {
      key: contactId,
      // Changes the loaded list by hand, so the row can go without another read.
      atOnce: () => favourites.change((rows) => rows.filter((row) => row.contact_id !== contactId)),
    });

  async function openChat(person: NonNullable<FavouriteContact['user']>) {
    // The chat's id is needed before the route can be built, so opening waits for the write. If
    // that gives no result, the id is undefined and the user stays on this list.
    const id = (await write('Could not open the chat', () => getOrCreateDM(person.id)))?.value.id;
    const title = personName(person, 'Chat');
    if (id) router.push({ pathname: '/chat/[id]', params: { id, title, otherUserId: person.id } });
  }

  // An entry can come without its user, and then has no name or id to work with, so it draws
  // nothing. A user without a usable name is shown as "Unknown" here, but as "Chat" in the title
  // of an opened chat.
  function row({ user }: FavouriteContact) {
    if (!user) return null;
    const name = personName(user, 'Unknown');
    return (
      <Row
        title={name}
        subtitle={user.status_text ?? undefined}
        subtitleColor={accent}
        oneLine
        leading={<Avatar url={user.avatar_url} name={name} size={46} />}
        actions={
          <IconButton
            icon="star"
            color={star}
            label={`Remove ${name} from favourites`}
            onPress={() => remove(user.id)}
          />
        }
        onPress={() => openChat(user)}
      />
    );
  }

  return (
    <Screen>
      <LoadedList
        load={favourites}
        failure="Could not load your favourites"
        empty={NO_FAVOURITES}
        row={row}
      />
    </Screen>
  );
}
