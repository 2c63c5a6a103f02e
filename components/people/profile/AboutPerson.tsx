/*
 * Shows a profile's free text and personal facts in up to three blocks, leaving out a block that
 * has nothing to show. Status and bio go through Fact, while the labelled rows come from aboutRows
 * and share a card with the interests. A row picks its icon by its label, and the website row
 * alone can be pressed, which hands its address to openLink.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import type { IconName } from '@/lib/look/icons';
import { useSurfaceColors } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import { formatInboxTime } from '@/lib/time/time';
import { liveStatusLine } from '@/queries/people/presence';
import { aboutRows, type Person } from './loadPerson';

/**
 * Looked up by the exact label text that aboutRows gives, so a label renamed there loses its icon
 * here.
 */
const ICONS: Record<string, IconName> = {
  Pronouns: 'person-outline',
  Age: 'gift-outline',
  'Lives in': 'location-outline',
  'Works as': 'briefcase-outline',
  'Works at': 'briefcase-outline',
  'Studied at': 'school-outline',
  Website: 'globe-outline',
  Relationship: 'heart-outline',
  Zodiac: 'star-outline',
  Speaks: 'language-outline',
};

/** What somebody tells about themselves. */
export function AboutPerson({ person }: { person: Person }) {
  const { profile, more } = person;
  // Rows or interests alone are enough to show the card: no rows and two interests add up to 2,
  // which is above zero. Interests are made unique further down because each one is the key of its
  // pill.
  const rows = aboutRows(person);
  return (
    <>
      <Fact title="Status" text={liveStatusLine(person.status, formatInboxTime)} />
      <Fact title="About" text={profile.bio} />
      {rows.length + more.interests.length > 0 && (
        <>
          <SectionLabel>About them</SectionLabel>
          <Card>
            <Column>
              {rows.map(([label, value]) => (
                <AboutRow key={label} label={label} value={value} />
              ))}
              {more.interests.length > 0 && (
                <Column gap="s">
                  <Words kind="muted">Interests</Words>
                  <Line wrap>
                    {[...new Set(more.interests)].map((interest) => (
                      <Pill key={interest} label={interest} />
                    ))}
                  </Line>
                </Column>
              )}
            </Column>
          </Card>
        </>
      )}
    </>
  );
}

/**
 * Null and an empty string both come out as false, so the title never stands alone.
 */
const Fact = ({ title, text }: { title: string; text?: string | null }) =>
  !!text && (
    <>
      <SectionLabel>{title}</SectionLabel>
      <Words selectable>{text}</Words>
    </>
  );

/** People write their site as they say it: "anna.example". */
const webAddress = (text: string) => (/^[a-z][a-z\d+.-]*:/i.test(text) ? text : `https://${text}`);

function AboutRow({ label, value }: { label: string; value: string }) {
  const { muted } = useSurfaceColors();
  // False for the other labels, and spreading false adds no props, so those values stay plain
  // selectable text.
  const link =
    label === 'Website' &&
    ({ role: 'link', tone: 'accent', onPress: () => openLink(webAddress(value), router) } as const);
  return (
    <Line>
      <Ionicons aria-hidden name={ICONS[label]} size={18} color={muted} />
      <Words tone="muted" style={styles.label}>
        {label}
      </Words>
      <Words selectable style={styles.value} {...link}>
        {value}
      </Words>
    </Line>
  );
}

const styles = StyleSheet.create({ label: { width: 96 }, value: { flex: 1 } });
