/*
 * Draws one wiki page as a card with a single row that opens the page when pressed. The caller
 * writes the subtitle and decides whether the page counts as updated, which adds a pill and is
 * also spoken in the accessibility label.
 */
import { useRouter } from 'expo-router';
import { Card } from '@/components/ui/display/Card';
import { Pill } from '@/components/ui/display/Pill';
import { Row } from '@/components/ui/Row';
import type { WikiPageSummary } from '@/queries/publishing/wiki';

export function PageRow({
  page,
  subtitle,
  updated,
}: {
  page: WikiPageSummary;
  subtitle: string;
  updated?: boolean;
}) {
  const router = useRouter();
  return (
    <Card padded={false}>
      <Row
        oneLine
        icon="document-text-outline"
        title={page.title}
        subtitle={subtitle}
        accessibilityLabel={updated ? `${page.title}, updated` : page.title}
        accessory={updated ? <Pill label="Updated" /> : undefined}
        onPress={() => router.push(`/wiki/page/${page.id}`)}
      />
    </Card>
  );
}
