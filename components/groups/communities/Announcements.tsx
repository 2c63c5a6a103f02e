/*
 * Shows a community's announcements to its members and lets its admins post new ones through a
 * form sheet. The list is loaded for members, while others get a note asking them to join. Posting
 * goes through a write that is handed the list's load to reload, so a new announcement gets into
 * the list without being added by hand. The draft lives in the outer component, not in the sheet.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import { type AnnouncementRow, listAnnouncements, postAnnouncement } from '@/queries/groups/communities';
import { PagePart, PartNote } from '../PagePart';
import { type Community, communityKey } from './community';

/** What the admins tell the members. */
export function Announcements({ community }: { community: Community }) {
  const { id, me, isAdmin, isMember } = community;
  // The read is enabled by the same condition that picks between the list and the "Join" note
  // below. Keep the two in step, or a member would wait for a list that is not being read.
  const announcements = useLoad(communityKey(id, 'announcements'), () => listAnnouncements(id), {
    enabled: isMember,
  });
  const [writing, setWriting] = useState(false);
  const [title, setTitle] = useState('');
  const [body, setBody] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();

  // Sends the title and body as typed. The Post button is what demands a title that is more than
  // spaces; the body may stay empty.
  const post = async () => {
    // The id for the new announcement comes from withId, which is given the title and body it
    // belongs to and hands the id to the callback.
    const send = () => withId([title, body], (newId) => postAnnouncement(id, me, title, body, newId));
    // After a failure this stops here, so the sheet stays open with the text in it for another
    // try.
    if (!(await write('Could not post', send, { reload: announcements }))) return;
    // Clearing the fields is left to a successful post. Closing the sheet by hand just hides it,
    // so a half-written draft is there again when it is reopened.
    setWriting(false);
    setTitle('');
    setBody('');
  };

  return (
    <PagePart
      title="Announcements"
      add={isAdmin && { label: 'New announcement', onPress: () => setWriting(true) }}
    >
      {isMember ? (
        <Loaded load={announcements} failure="Could not load the announcements">
          {(all) =>
            all.length ? (
              all.map((one) => <Announcement key={one.id} {...one} />)
            ) : (
              <PartNote text="No announcements yet." />
            )
          }
        </Loaded>
      ) : (
        <PartNote text="Join to see announcements." />
      )}
      <FormSheet
        visible={writing}
        title="New announcement"
        onClose={() => setWriting(false)}
        footer={<Button label="Post" busy={busy} disabled={!title.trim()} onPress={post} />}
      >
        <TextField value={title} onChangeText={setTitle} placeholder="Title" maxLength={120} autoFocus />
        <TextField
          value={body}
          onChangeText={setBody}
          placeholder="Message (optional)"
          maxLength={1000}
          multiline
        />
      </FormSheet>
    </PagePart>
  );
}

/**
 * One announcement, with its row spread into props. The double negation on the body turns an empty
 * or null one into false, so no empty text element is drawn for it.
 */
function Announcement({ title, body_md, pinned, created_at }: AnnouncementRow) {
  const colors = useSurfaceColors();
  return (
    <Column gap="xs" style={styles.announcement}>
      <Line gap="xs">
        {pinned && <Ionicons name="pin" size={15} color={colors.accent} accessibilityLabel="Pinned" />}
        <Words style={styles.title}>{title}</Words>
      </Line>
      {!!body_md && <Words selectable>{body_md}</Words>}
      <Words kind="caption">{formatCalendarDate(new Date(created_at))}</Words>
    </Column>
  );
}

/**
 * Shrinking with a minimum width of 0 lets a long title wrap within the line instead of pushing
 * past the edge beside the pin.
 */
const styles = StyleSheet.create({
  announcement: { paddingHorizontal: space.l, paddingVertical: space.s },
  title: { fontWeight: '600', flexShrink: 1, minWidth: 0 },
});
