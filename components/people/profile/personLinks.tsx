/*
 * Holds the ways that lead from a person to their profile, their photos or a chat with them, and a
 * list row that uses the first of these.
 */
import { router, useNavigation } from 'expo-router';
import type { ComponentProps } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { personName } from '@/lib/user/personName';
import { getOrCreateDM } from '@/queries/chat/conversations';
import type { UserBrief } from '@/queries/people/people';
import { isAboveChat } from '@/services/start/navigation';

export const openPerson = (id: string) => router.push({ pathname: '/(app)/user/[id]', params: { id } });

/**
 * Route parameters are text, so the list travels as JSON and index 2 as "2"; photosFrom and
 * startIndex accept this form.
 */
export const openPhotos = (urls: string[], index = 0) =>
  router.push({
    pathname: '/(app)/avatar-viewer',
    params: { urls: JSON.stringify(urls), index: String(index) },
  });

/** Goes to the chat with somebody, in place of this screen. */
export function useMessagePerson() {
  const navigation = useNavigation();
  const { write, busy } = useWrite();
  async function message(person: UserBrief) {
    const id = (await write('Error', () => getOrCreateDM(person.id)))?.value.id;
    // Making the chat takes time, and the user may have gone elsewhere meanwhile; without the
    // focus check they would be pulled away from there. Without an id the screen stays as it is.
    if (!id || !navigation.isFocused()) return;
    // Where isAboveChat says yes for this id, going back is enough and the chat is not opened a
    // second time.
    if (isAboveChat(navigation, id)) return router.back();
    const params = { id, title: personName(person, 'Chat'), otherUserId: person.id };
    router.replace({ pathname: '/(app)/chat/[id]', params });
  }
  return { message, busy };
}

/**
 * The id stands apart from the person because the row must still lead somewhere when the person is
 * null.
 */
interface PersonLinkProps extends Partial<ComponentProps<typeof Row>> {
  id: string;
  /** `null` for somebody who hides from me. */
  person: UserBrief | null;
  /** What somebody without a name is called here. */
  otherwise?: string;
  size?: number;
}

/** A person in a list, leading to their profile. */
export function PersonLink({ id, person, otherwise, size = 46, ...row }: PersonLinkProps) {
  const name = personName(person, otherwise);
  // The caller's row props come last, so a title, subtitle or onPress given there replaces the one
  // set here.
  return (
    <Row
      title={name}
      subtitle={person?.username && `@${person.username}`}
      oneLine
      leading={<Avatar url={person?.avatar_url} name={name} size={size} />}
      onPress={() => openPerson(id)}
      {...row}
    />
  );
}
