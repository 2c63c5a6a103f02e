/*
 * Shows how many recovery codes are left and makes a new set on request. The count comes from a
 * load, but the codes themselves exist only in component state after regenerate, so leaving the
 * screen loses them. While they are shown, they can be copied or shared as one text.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { StatusCard } from '@/components/account/security/StatusCard';
import { Button } from '@/components/ui/Button';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { confirmAction } from '@/lib/feedback/dialogs';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { copyText } from '@/platform/clipboard';
import { generateRecoveryCodes, recoveryCodesRemaining } from '@/queries/account/recoveryCodes';

export function RecoveryCodesScreen() {
  const colors = useSurfaceColors();
  const me = useMyUserId();
  // The load waits for a user id, and that is what lets the loader assert me.
  const count = useLoad(['recoveryCodes'], () => recoveryCodesRemaining(me!), { enabled: !!me });
  // Undefined until the count has loaded. The card tests for undefined and not for a falsy value,
  // so that "0 codes remaining" is still shown.
  const remaining = count.data;
  /** Here they are seen for the only time. */
  const [codes, setCodes] = useState<string[]>([]);
  const { write, busy } = useWrite();

  // Replaces the whole set, hence the question first: codes already written down stop working.
  async function regenerate() {
    const question = { title: 'Generate new recovery codes?', message: 'Existing codes will stop working.' };
    if (!(await confirmAction({ ...question, action: 'Generate' }))) return;
    // State is set inside the write, after the codes have arrived. If generating them throws,
    // setCodes is never reached and the screen keeps what it showed before. The reload brings the
    // remaining count in line with the new set.
    await write("Couldn't make codes", async () => setCodes(await generateRecoveryCodes()), {
      reload: count,
    });
  }

  // One code per line, used as it stands for copying. Sharing puts a heading and a blank line
  // above it.
  const list = codes.join('\n');
  // Each code is also its own React key, which relies on the codes within a set being distinct.
  // The box and its buttons appear only once a set has been made here; until then there is just
  // the count.
  return (
    <Screen scroll style={{ paddingTop: space.xl, gap: space.l }}>
      <StatusCard
        icon="key"
        title="Backup codes for two-factor"
        text="If you lose access to your authenticator app, you can use one of these codes (each works once). Keep them somewhere safe. A new password, email address or authenticator app ends them: make new ones then."
      >
        {remaining !== undefined && (
          <Text style={[styles.count, { color: colors.text }]}>
            {remaining} {remaining === 1 ? 'code' : 'codes'} remaining
          </Text>
        )}
      </StatusCard>
      {codes.length > 0 && (
        <>
          <View style={[styles.box, { backgroundColor: colors.field, borderColor: colors.border }]}>
            {codes.map((code) => (
              <Text key={code} selectable style={[styles.code, { color: colors.text }]}>
                {code}
              </Text>
            ))}
          </View>
          <View style={styles.actions}>
            <Button
              kind="secondary"
              icon="copy-outline"
              label="Copy"
              onPress={() => copyText(list)}
              style={styles.action}
            />
            <Button
              kind="secondary"
              icon="share-outline"
              label="Share"
              onPress={() => shareOrCopy(`Vantiro recovery codes:\n\n${list}`)}
              style={styles.action}
            />
          </View>
        </>
      )}
      <Button label={busy ? 'Generating…' : 'Generate new codes'} disabled={busy} onPress={regenerate} />
    </Screen>
  );
}

/**
 * A monospaced face with extra letter spacing keeps the codes aligned and easier to copy by hand.
 * The flex on action gives the two buttons equal widths.
 */
const styles = StyleSheet.create({
  count: { ...type.body, fontWeight: '700', marginTop: space.s },
  box: {
    padding: space.l,
    gap: space.xs,
    borderRadius: radius.m,
    borderWidth: StyleSheet.hairlineWidth,
  },
  code: { ...type.title, fontFamily: 'monospace', letterSpacing: 1, textAlign: 'center' },
  actions: { flexDirection: 'row', gap: space.m },
  action: { flex: 1 },
});
