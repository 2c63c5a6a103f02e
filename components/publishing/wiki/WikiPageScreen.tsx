/*
 * Shows one wiki page with its text, comments and history, and the actions its viewer may take.
 * WikiPageScreen loads everything in one go through readWikiPage and hands the data, together with
 * its `load`, to Article and CommentComposer, so both work on the same copy. Article changes the
 * follow flag in that copy directly, reloads it on request, and passes `load` on to PageHistory
 * for use after a restore. Deleting the page leaves the screen.
 */
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { RichBody } from '@/components/publishing/body/RichBody';
import { EndButton, Page, WideButton } from '@/components/publishing/Page';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import {
  canModerateWiki,
  canWriteWiki,
  deleteWikiPage,
  followPage,
  unfollowPage,
} from '@/queries/publishing/wiki';
import { CommentComposer, Comments } from './Comments';
import { PageHistory } from './PageHistory';
import { readWikiPage, type WikiPageProps, whoIs } from './readWikiPage';
import { wikiTitle } from './wikiLists';

/**
 * readWikiPage answers null both when the page is not found and when its group is not, which is
 * why the text names two possible reasons.
 */
const NOT_FOUND = {
  icon: 'document-text-outline',
  title: 'Page not found',
  body: "It may have been deleted, or you're not in this group.",
} as const;

/** One page of a wiki, with its history and its comments. */
export function WikiPageScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId()!;
  const router = useRouter();
  const load = useLoad(['wiki-page', id], () => readWikiPage(id, me));
  // Undefined while loading and when nothing was found. The header then has no buttons and
  // wikiTitle falls back to "Wiki".
  const group = load.data?.group;

  // Whoever can open the page can copy its link, but the edit button needs the right to write in
  // this group. The editor checks that right again, since its route can be opened without this
  // button.
  const headerRight = () =>
    group && (
      <HeaderIcons>
        <HeaderIcon icon="link-outline" label="Copy link" onPress={() => copyAppLink(`/wiki/page/${id}`)} />
        {canWriteWiki(group, me) && (
          <HeaderIcon
            icon="create-outline"
            label="Edit page"
            onPress={() => router.push(`/wiki/edit?page=${id}`)}
          />
        )}
      </HeaderIcons>
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: wikiTitle(group), headerRight }} />
      <Loaded load={load} failure="Could not open the page" missing={NOT_FOUND}>
        {(data) => (
          <ChatLock conversationId={data.group.id} title={data.group.name ?? ''}>
            <Article {...data} load={load} />
            <CommentComposer {...data} load={load} />
          </ChatLock>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The body of the page. It receives everything readWikiPage returned and spreads it on to Comments
 * and PageHistory, so a field added there reaches them without a change here.
 */
function Article(props: WikiPageProps) {
  const { page, group, category, editor, people, isFollowing, load } = props;
  const me = useMyUserId()!;
  const goBack = () => leave(`/wiki/group/${group.id}`);
  const { write } = useWrite();
  const [showsHistory, setShowsHistory] = useState(false);
  // Shared by the sheet and by PageHistory, which also calls it after a successful restore.
  const closeHistory = () => setShowsHistory(false);

  // The request is chosen from the flag as it was drawn: a follower calls unfollowPage, anybody
  // else followPage, both with the same arguments.
  const toggleFollow = () =>
    write('Could not change this', () => (isFollowing ? unfollowPage : followPage)(page.id, me), {
      key: 'follow',
      inTurn: true,
      // Flips the flag in the loaded data, which changes the button and the caption with it. A new
      // object is built so that React sees a change, and data that is null stays null.
      atOnce: () => load.change((held) => held && { ...held, isFollowing: !isFollowing }),
    });

  // Two steps must succeed before the screen is left: the confirmation and the deletion. If the
  // deletion fails, the page stays open and can be deleted again.
  async function removePage() {
    if (
      !(await confirmDestructive(
        'Delete this page?',
        'The page, its history and comments are deleted for everyone.',
      ))
    )
      return;
    if (await write('Could not delete the page', () => deleteWikiPage(page.id))) goBack();
  }

  // A body of nothing but whitespace is shown as an empty page. The delete button has its own
  // rule, separate from editing: it is there for the page's author and for those canModerateWiki
  // accepts.
  return (
    <Page reload={load.reload}>
      <Words kind="large">{page.title}</Words>
      <Line wrap>
        {!!category && <Pill label={category} icon="folder-outline" />}
        <Words kind="muted">{`Edited ${formatInboxTime(page.updated_at)} by ${whoIs(editor, people, me)}`}</Words>
      </Line>
      <Line>
        <WideButton
          label={isFollowing ? 'Following' : 'Follow'}
          icon={isFollowing ? 'notifications' : 'notifications-outline'}
          kind={isFollowing ? 'secondary' : 'primary'}
          onPress={toggleFollow}
        />
        <WideButton
          label="History"
          icon="time-outline"
          kind="secondary"
          onPress={() => setShowsHistory(true)}
        />
      </Line>
      {isFollowing && (
        <Words kind="caption">Followed pages show “Updated” in the Wiki when someone changes them.</Words>
      )}
      <Card>
        {page.body_md.trim() ? (
          <RichBody text={page.body_md} />
        ) : (
          <Words tone="muted">This page is empty.</Words>
        )}
      </Card>
      <Comments {...props} />
      {(page.author_id === me || canModerateWiki(group, me)) && (
        <EndButton label="Delete page" onPress={removePage} />
      )}
      <Sheet visible={showsHistory} onClose={closeHistory}>
        <PageHistory {...props} onClose={closeHistory} />
      </Sheet>
    </Page>
  );
}
