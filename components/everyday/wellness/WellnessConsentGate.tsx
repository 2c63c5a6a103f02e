/*
 * Puts a consent question in front of the wellness content it wraps. The consent load decides what
 * is drawn: the children for true, the question for false, and a waiting or failure view as long
 * as there is no answer. Agreeing is written first and then set in the held answer, which makes
 * the gate draw its children in place, with no navigation.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useState } from 'react';
import { StyleSheet } from 'react-native';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { Waiting } from '@/components/ui/load/Loaded';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import type { IconName } from '@/lib/look/icons';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { giveWellnessConsent } from '@/queries/everyday/wellness';
import { useConsent } from './logs';

/**
 * The icon name is also the React key when these are drawn, so an icon can appear only once in the
 * list. The withdrawal point names a place, the bottom of the Wellness screen, and has to change
 * if that section moves.
 */
const POINTS: [IconName, string][] = [
  [
    'heart-outline',
    'What you log here (mood, sleep, water, exercise, meditation, goals and the people you can call) is health information.',
  ],
  [
    'lock-closed-outline',
    'We keep it on our servers only so the app can show it to you on your devices. Nobody else can see it, and we never use it for ads.',
  ],
  [
    'trash-outline',
    'You can withdraw at any time at the bottom of the Wellness screen, which deletes everything you logged. Deleting your account deletes it too.',
  ],
  ['medkit-outline', 'Wellness is not medical advice. In an emergency, call your local emergency number.'],
];

/** Draws its screen only for somebody who has consented. While that is unknown it stays closed. */
export function WellnessConsentGate({ children }: { children: ReactNode }) {
  const consent = useConsent();
  if (consent.data) return children;
  // Tests for exactly false because undefined means not known. With `!consent.data`, somebody who
  // agreed long ago would be asked again while the load is still running or after it failed.
  return (
    <>
      <ToolHeader />
      {consent.data === false ? (
        <Ask onGiven={() => consent.change(() => true)} />
      ) : (
        <Screen>
          <Waiting load={consent} failure="Could not check your consent" />
        </Screen>
      )}
    </>
  );
}

function Ask({ onGiven }: { onGiven: () => unknown }) {
  const colors = useSurfaceColors();
  const { write, busy } = useWrite();
  const [reading, setReading] = useState(false);

  // The order matters: `onGiven` opens the gate, so it runs only once the consent has been stored.
  // If the write fails, the question stays and the button can be pressed again.
  async function agree() {
    if (await write('Could not save that', giveWellnessConsent)) onGiven();
  }

  // "Not now" just leaves for the apps page and writes nothing, so the question returns next time.
  // The policy opens on top of this screen, and closing it leads back to the choice.
  return (
    <Screen scroll>
      <Column>
        <EmptyState
          icon="leaf-outline"
          color={colors.success}
          title="Before you start"
          body="Wellness needs your permission to keep your health information."
          style={styles.top}
        />
        <Card>
          <Column>
            {POINTS.map(([icon, text]) => (
              <Line key={icon} gap="m" style={styles.point}>
                <Ionicons name={icon} size={20} color={colors.accent} />
                <Words style={styles.text}>{text}</Words>
              </Line>
            ))}
          </Column>
        </Card>
        <Button kind="link" label="Read our Privacy Policy" onPress={() => setReading(true)} />
        <Button icon="checkmark" label="I agree" busy={busy} busyLabel="Please wait…" onPress={agree} />
        <Button kind="cancel" label="Not now" onPress={() => leave('/apps')} />
      </Column>
      {reading && <LegalOverlay slug="privacy" onClose={() => setReading(false)} />}
    </Screen>
  );
}

const styles = StyleSheet.create({
  top: { paddingTop: space.xl, paddingBottom: space.s },
  point: { alignItems: 'flex-start' },
  text: { flex: 1 },
});
