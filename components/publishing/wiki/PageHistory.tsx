/*
 * Lists a wiki page's saved versions inside a sheet and lets a writer bring one back. readHistory
 * turns the stored versions into rows ready for display, and PageHistory switches between the list
 * and a single version through one piece of state, `shown`. Restoring is an ordinary page update
 * with the old title and body; the page's own `load` goes along with it for reloading, and the
 * sheet closes once the update has succeeded.
 */
import { useState } from 'react';
import { RichBody } from '@/components/publishing/body/RichBody';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { SheetBody } from '@/components/ui/FormSheet';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { confirmAction } from '@/lib/feedback/dialogs';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { canWriteWiki, listPageHistory, updateWikiPage } from '@/queries/publishing/wiki';
import { peopleOf, type WikiPageProps, whoIs } from './readWikiPage';

/**
 * The order of the query's result carries meaning: index 0 counts as the current version and the
 * last index as the first one. With a single version both flags are true, so its row says "Created
 * by" and wears the "Current" pill as well.
 */
async function readHistory(pageId: string, me: string) {
  const versions = await listPageHistory(pageId);
  const people = await peopleOf(versions.map(({ edited_by }) => edited_by));
  return versions.map((version, index) => ({
    ...version,
    day: formatCalendarDate(new Date(version.created_at)),
    time: formatClock(new Date(version.created_at)),
    editor: people[version.edited_by ?? ''],
    by: whoIs(version.edited_by, people, me),
    isCurrent: index === 0,
    isFirst: index === versions.length - 1,
  }));
}
type Version = Awaited<ReturnType<typeof readHistory>>[number];

/** The inside of the sheet with a page's versions: their list, or one of them to read and to restore. */
export function PageHistory({ page, group, load, onClose }: WikiPageProps & { onClose: () => void }) {
  const me = useMyUserId()!;
  const { write, busy } = useWrite();
  // Undefined means the list is on screen. The whole version is kept, not its id, so the reading
  // view needs no second lookup.
  const [shown, show] = useState<Version>();
  const history = useLoadOnce(['wiki-history', page.id], () => readHistory(page.id, me));

  // Only the title and the body go into the update. The page's category is not part of a version
  // here, so a restore does not send one.
  async function restore({ title, body_md }: Version) {
    const message = 'It becomes the current page. Nothing is lost — the current text stays in the history.';
    if (!(await confirmAction({ title: 'Restore this version?', message, action: 'Restore' }))) return;
    if (
      await write('Could not restore it', () => updateWikiPage(page.id, { title, body_md }), { reload: load })
    )
      onClose();
  }

  if (shown) {
    // The button is left out for people who may not write and for the current version, where a
    // restore would bring back what is already there.
    const button = canWriteWiki(group, me) && !shown.isCurrent && (
      <Button label="Restore this version" icon="arrow-undo" busy={busy} onPress={() => restore(shown)} />
    );
    // The list's SheetBody has no such key, so React mounts a fresh one when switching between the
    // two views instead of carrying the state of one into the other.
    return (
      <SheetBody key="version" title="Earlier version" footer={button} onClose={onClose}>
        <Line>
          <Button
            small
            kind="secondary"
            icon="chevron-back"
            label="All versions"
            onPress={() => show(undefined)}
          />
        </Line>
        <Words kind="muted">{`Saved ${shown.day} ${shown.time} by ${shown.by}`}</Words>
        <Words kind="heading">{shown.title}</Words>
        {shown.body_md.trim() ? (
          <RichBody text={shown.body_md} />
        ) : (
          <Words tone="muted">This version was empty.</Words>
        )}
      </SheetBody>
    );
  }

  // A version's title is added only where it differs from the page's present one: if the page is
  // now "Rules", a version called "Group rules" reads `Edited by you · “Group rules”`.
  const row = (version: Version) => (
    <Row
      key={version.id}
      title={`${version.day} · ${version.time}`}
      subtitle={`${version.isFirst ? 'Created' : 'Edited'} by ${version.by}${version.title === page.title ? '' : ` · “${version.title}”`}`}
      accessibilityLabel={`Version from ${version.day}`}
      leading={<Avatar url={version.editor?.avatar_url} name={personName(version.editor, '?')} size={32} />}
      accessory={version.isCurrent ? <Pill label="Current" tone="success" /> : undefined}
      onPress={() => show(version)}
    />
  );
  return (
    <SheetBody title="Page history" padded={false} onClose={onClose}>
      <Loaded load={history} failure="Could not load the history">
        {(versions) =>
          versions.length ? (
            versions.map(row)
          ) : (
            <EmptyState icon="time-outline" title="No saved versions yet." />
          )
        }
      </Loaded>
    </SheetBody>
  );
}
