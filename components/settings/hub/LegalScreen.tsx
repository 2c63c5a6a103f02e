/*
 * Serves two views from one route: a list of the legal documents, or a single document when the
 * `doc` parameter names a known one. Rows in the list and links inside a document share the same
 * `open` function, which pushes this route again with another slug. A second section leads out of
 * the app, to the website and to mail.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { LegalBody } from '@/components/account/legal/LegalBody';
import { ICON_COLORS } from '@/components/settings/page/controls';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { SITE, SUPPORT_EMAIL } from '@/lib/backend/config';
import { LEGAL_INDEX, LEGAL_UPDATED, legalEntry } from '@/lib/legal';
import type { IconName } from '@/lib/look/icons';
import { space } from '@/lib/look/theme';
import { openOutside } from '@/lib/navigation/links';

/**
 * Keyed by slug. A slug missing here gets 'document-outline', so a new document still has an icon.
 */
const ICONS: Record<string, IconName> = {
  terms: 'document-text-outline',
  privacy: 'lock-closed-outline',
  guidelines: 'people-outline',
  enforcement: 'ban-outline',
  disclaimer: 'alert-circle-outline',
};

/** The list of the legal documents, or the one named in the address. */
export function LegalScreen() {
  const router = useRouter();
  const { doc } = useLocalSearchParams<{ doc?: string }>();
  // Pushing rather than replacing lets the back gesture return to the list or to the document
  // before.
  const open = (slug: string) => router.push({ pathname: '/(app)/settings/legal', params: { doc: slug } });

  // An unknown slug falls through to the list instead of reaching `LegalBody`.
  if (doc && legalEntry(doc)) {
    return (
      <Screen scroll style={{ paddingTop: space.l }}>
        <LegalBody slug={doc} onOpenDoc={open} />
      </Screen>
    );
  }
  return (
    <Screen scroll>
      <Section
        title="The agreement"
        footer={`Last updated: ${LEGAL_UPDATED}. Using Vantiro means you agree to these documents.`}
      >
        {LEGAL_INDEX.map(({ slug, title, summary }) => (
          <Row
            key={slug}
            title={title}
            subtitle={summary}
            icon={ICONS[slug] ?? 'document-outline'}
            iconColor={ICON_COLORS.advanced}
            onPress={() => open(slug)}
          />
        ))}
      </Section>
      <Section title="More">
        <Row
          title="Read them on the website"
          subtitle={`${SITE.replace(/^https?:\/\//, '')}/legal`}
          icon="globe-outline"
          iconColor={ICON_COLORS.advanced}
          onPress={() => openOutside(`${SITE}/legal`)}
        />
        <Row
          title="Contact us"
          subtitle={SUPPORT_EMAIL}
          icon="mail-outline"
          iconColor={ICON_COLORS.advanced}
          onPress={() => openOutside(`mailto:${SUPPORT_EMAIL}`)}
        />
      </Section>
    </Screen>
  );
}
