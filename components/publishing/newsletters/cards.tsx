/*
 * Draws the two kinds of card used in newsletter lists, one for an issue and one for a newsletter.
 * Both take finished rows and load nothing; a tap opens the matching screen. What an issue card
 * shows and where it leads depends on whether it has a publishing date and whether `from` is
 * given.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { plainPreview } from '@/components/publishing/body/lightMarkdown';
import { ParentName } from '@/components/publishing/Page';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Cover } from '@/components/ui/pictures/Picture';
import { countOf } from '@/lib/text/amounts';
import { formatCalendarDate, formatInboxTime } from '@/lib/time/time';
import type { IssueSummary, NewsletterRow } from '@/queries/publishing/newsletters';

/** An issue in a list. With `from`, its newsletter's name, it stands among the issues of others. */
export function IssueCard({ issue, from, isNew }: { issue: IssueSummary; from?: string; isNew?: boolean }) {
  const router = useRouter();
  const { id, published_at, cover_url } = issue;
  const preview = plainPreview(issue.issue_opening);
  // A draft has no publishing date, so it shows when it was last edited. A published issue shows
  // the inbox style of time when `from` is given, and a calendar date without it.
  const when = !published_at
    ? `Edited ${formatInboxTime(issue.updated_at)}`
    : from
      ? formatInboxTime(published_at)
      : formatCalendarDate(new Date(published_at));
  // A draft opens in the editor and a published issue on its reading page. The "New" pill sits in
  // the line with the newsletter's name, so `isNew` has no effect without `from`. A clap count of
  // zero or null is left out.
  return (
    <Card
      row
      label={from ? undefined : issue.title}
      onPress={() =>
        router.push(published_at ? `/newsletters/issue/${id}` : `/newsletters/write?issue=${id}`)
      }
    >
      <Column grow gap="xs">
        {!!from && (
          <Line>
            <View style={styles.from}>
              <ParentName name={from} />
            </View>
            {isNew && <Pill label="New" />}
          </Line>
        )}
        <Words kind="title" numberOfLines={2}>
          {issue.title}
        </Words>
        <Words kind="muted" numberOfLines={2}>
          {preview || 'No text yet'}
        </Words>
        <Line wrap>
          <Words kind="caption">{when}</Words>
          {!published_at && <Pill label="Draft" tone="muted" />}
          {issue.is_premium && <Pill label="Subscribers" icon="lock-closed" tone="muted" />}
          {!!issue.issue_clap_total && <Words kind="caption">👏 {issue.issue_clap_total}</Words>}
        </Line>
      </Column>
      {!!cover_url && <Cover url={cover_url} icon="newspaper-outline" size={from ? 96 : 64} />}
    </Card>
  );
}

/**
 * `mine` goes before `subscribed`: a writer who also subscribes to their own newsletter sees only
 * "Yours". Missing counts are shown as zero.
 */
export function LetterCard({
  letter,
  mine,
  subscribed,
}: {
  letter: NewsletterRow;
  mine: boolean;
  subscribed: boolean;
}) {
  const router = useRouter();
  return (
    <Card row onPress={() => router.push(`/newsletters/${letter.id}`)}>
      <Cover url={letter.cover_url} icon="newspaper-outline" size={96} />
      <Column grow gap="xs">
        <Words kind="title" numberOfLines={2}>
          {letter.title}
        </Words>
        {!!letter.description && (
          <Words kind="muted" numberOfLines={2}>
            {letter.description}
          </Words>
        )}
        <Line wrap gap="xs">
          {mine ? (
            <Pill label="Yours" />
          ) : (
            subscribed && <Pill label="Subscribed" icon="checkmark" tone="success" />
          )}
          <Words kind="caption">
            {countOf(letter.newsletter_subscriber_count ?? 0, 'subscriber')} ·{' '}
            {countOf(letter.newsletter_issue_count ?? 0, 'issue')}
          </Words>
        </Line>
      </Column>
    </Card>
  );
}

const styles = StyleSheet.create({ from: { flexShrink: 1 } });
