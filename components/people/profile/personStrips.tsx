/*
 * Draws two sideways strips of a profile from a loaded Person: groups we share, which open as
 * chats, and story highlights, which open in the media viewer. Each strip disappears together with
 * its heading when it has nothing to show.
 */
import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { ChatAvatar } from '@/components/ui/Avatar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Picture } from '@/components/ui/pictures/Picture';
import { useSurfaceColors } from '@/lib/look/theme';
import type { StoryHighlightRow } from '@/queries/people/highlights';
import { nameOfPerson, type Person } from './loadPerson';
import { ring, Strip, StripItem } from './Strip';

export function GroupsInCommon({ person }: { person: Person }) {
  const { groups } = person.mutuals;
  // loadPerson falls back to mutuals without a groups field, on my own profile or after a failed
  // read, so a missing list counts the same as an empty one.
  if (!groups?.length) return null;
  return (
    <>
      <SectionLabel>Groups in common</SectionLabel>
      <Strip>
        {groups.map(({ id, name, avatar_url }) => {
          // One title serves the avatar, the words, the spoken label and the header of the chat,
          // so a group without a name is "Group" in all four.
          const title = name ?? 'Group';
          return (
            <StripItem
              key={id}
              picture={<ChatAvatar type="group" url={avatar_url} name={title} size={56} />}
              name={title}
              lines={2}
              label={title}
              onPress={() =>
                router.push({ pathname: '/(app)/chat/[id]', params: { id, title, convType: 'group' } })
              }
            />
          );
        })}
      </Strip>
    </>
  );
}

export function Highlights({ person }: { person: Person }) {
  // The hook has to run before the early return, as React needs the same hooks in the same order
  // on each render.
  const { accent } = useSurfaceColors();
  if (!person.highlights.length) return null;
  // A media type other than "video" opens as an image. A highlight without a title takes the
  // person's name in the viewer, though the strip shows no name below it.
  const view = ({ media_url, media_type, title }: StoryHighlightRow) =>
    router.push({
      pathname: '/(app)/media-viewer',
      params: {
        uri: media_url,
        type: media_type === 'video' ? 'video' : 'image',
        title: title ?? nameOfPerson(person),
      },
    });
  // A video's address is no picture to draw, so Picture gets null and a play icon instead.
  return (
    <>
      <SectionLabel>Highlights</SectionLabel>
      <Strip>
        {person.highlights.map((highlight) => (
          <StripItem
            key={highlight.id}
            picture={
              <View style={ring(accent)}>
                <Picture
                  url={highlight.media_type === 'video' ? null : highlight.media_url}
                  icon={highlight.media_type === 'video' ? 'play' : undefined}
                  alt=""
                  style={styles.highlight}
                />
              </View>
            }
            name={highlight.title}
            label={highlight.title ? `Highlight: ${highlight.title}` : 'Highlight'}
            onPress={() => view(highlight)}
          />
        ))}
      </Strip>
    </>
  );
}

/**
 * Half of 64 as radius makes a circle. The ring adds 2 of padding and 2 of border on each side, 72
 * in all, which fits the 96 of a strip item.
 */
const styles = StyleSheet.create({ highlight: { width: 64, height: 64, borderRadius: 32 } });
