/*
 * Puts a cover over the app when the terms check says that agreement is needed, and takes it away
 * once acceptance has been saved. The check reports into the gate's state, from which visibility
 * is worked out together with the user and any call in progress. Terms draws the cover and offers
 * three ways out: agree, sign out or delete the account. The gate keeps the open document itself
 * and passes Terms only callbacks.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';
import { withMoneyWarning } from '@/components/commerce/wallet/money';
import { Button } from '@/components/ui/Button';
import { Covered } from '@/components/ui/Covered';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { useDockSession } from '@/lib/calls/callDock';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { LEGAL_INDEX } from '@/lib/legal';
import { touch } from '@/lib/look/a11y';
import { radius, space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { useHold } from '@/lib/tips/pageTips';
import { exitApp } from '@/platform/intents';
import { deleteAccount, signOut } from '@/services/account/account';
import { acceptTerms } from '@/services/account/terms';
import { startTermsCheck, type TermsCheck, type TermsState } from '@/services/account/termsCheck';

/** Covers the signed-in app until the user has agreed to the documents in force. */
export function TermsGate({ children }: { children: ReactNode }) {
  // A call hides the cover but leaves needed as it is, so the gate returns when the call ends.
  const { session } = useDockSession();
  // needed has three values: undefined until the check has reported, true when agreement is
  // missing, false when it isn't. The cover needs a definite true, whereas the hold on other
  // overlays lasts through undefined as well.
  const [{ needed, userId }, setState] = useState<TermsState>({ needed: undefined, userId: null });
  const check = useRef<TermsCheck>(undefined);
  // Kept here, so that the document is back after a call has hidden the gate.
  const [open, setOpen] = useState<string | null>(null);

  // The check starts once per mount and calls setState with whatever it finds.
  useEffect(() => {
    check.current = startTermsCheck(setState);
    // stop is handed to React as a bare function and is called without its object, so it must not
    // rely on "this".
    return check.current.stop;
  }, []);

  // The other overlays wait while the gate is up or may still come.
  useHold('terms', needed !== false);

  // The test for null also assures the compiler that agree gets a real user id below.
  const visible = needed === true && userId !== null && !session;
  // The order matters. The check is cancelled before the write begins, and the state changes only
  // after acceptTerms has succeeded. If that throws, needed stays true, the cover stays up and the
  // error travels on to write in Terms.
  const agree = async (me: string) => {
    check.current?.cancel();
    await acceptTerms(me);
    setState({ needed: false, userId: me });
  };
  return (
    <>
      <Covered when={visible}>{children}</Covered>
      {visible && <Terms onRead={setOpen} onAgree={() => agree(userId)} />}
      {visible && open && <LegalOverlay slug={open} onClose={() => setOpen(null)} />}
    </>
  );
}

/**
 * Drawn only while the gate is visible, so a call that hides it also unmounts it, and its busy
 * state starts anew afterwards.
 */
function Terms({ onRead, onAgree }: { onRead: (slug: string) => void; onAgree: () => Promise<void> }) {
  const { surface } = useTheme();
  const colors = useSurfaceColors();
  const insets = useSafeAreaInsets();
  const { write, busy } = useWrite();
  // Back leaves the app here instead of closing the cover, which would let the person in without
  // agreeing.
  useBackLayer(true, exitApp);

  // Agreeing and deleting go through the same write, so while one runs busy disables the buttons
  // of both.
  const agree = () => write('Could not continue', async () => onAgree());
  const remove = () => write('Could not delete your account', () => deleteAccount());
  // The question is asked outside write: busy is not set while the dialog is open, and declining
  // ends here without having started anything. The text passes through withMoneyWarning before it
  // is shown.
  const askToRemove = async () => {
    const isSure = await confirmDestructive(
      'Delete your account?',
      withMoneyWarning(
        'Your profile, chats and everything you sent will be deleted for good. This can’t be undone.',
      ),
      'Delete my account',
    );
    // Only a confirmed answer gets this far; the deletion then reports its own failure through
    // write.
    if (isSure) remove();
  };

  return (
    <View
      accessibilityViewIsModal
      role="dialog"
      aria-modal
      style={[styles.cover, { backgroundColor: surface }]}
    >
      <ScrollView
        contentContainerStyle={[
          styles.content,
          { paddingTop: insets.top + space.xl, paddingBottom: insets.bottom + space.xl },
        ]}
      >
        <View style={[styles.badge, { backgroundColor: colors.tint }]}>
          <Ionicons name="document-text" size={30} color={colors.accent} />
        </View>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          Our terms and policies
        </Text>
        <Text style={[styles.lead, { color: colors.subtle }]}>
          Vantiro now has terms and policies that explain the rules, your privacy and your rights. Please read
          them before you carry on.
        </Text>
        <Section>
          {LEGAL_INDEX.map(({ slug, title }) => (
            <Row
              key={slug}
              title={title}
              accessibilityLabel={`Read the ${title}`}
              onPress={() => onRead(slug)}
            />
          ))}
        </Section>
        <Text style={[styles.small, { color: colors.muted }]}>
          By tapping “I agree” you confirm that you are 18 or older and that you agree to the five documents
          above, including the limits on our liability in the Disclaimer and Limitation of Liability.
        </Text>
        <Button
          label={busy ? 'Saving…' : 'I agree'}
          accessibilityLabel="I agree"
          disabled={busy}
          onPress={agree}
        />
        <Pressable
          accessibilityRole="button"
          hitSlop={touch(4)}
          onPress={() => signOut()}
          style={styles.link}
        >
          <Text style={[styles.linkLabel, { color: colors.accent }]}>Not now, sign out</Text>
        </Pressable>
        <Pressable
          accessibilityRole="button"
          disabled={busy}
          hitSlop={touch(4)}
          onPress={askToRemove}
          style={styles.link}
        >
          <Text style={[styles.remove, { color: colors.muted }]}>I don’t agree: delete my account</Text>
        </Pressable>
      </ScrollView>
    </View>
  );
}

/**
 * The cover is an ordinary view laid over its siblings, not a native modal, hence the absolute
 * fill and the zIndex. In the content, flexGrow lets short text be centred in the full height,
 * while longer text grows past it and scrolls. The width stops at 480, so lines stay readable in a
 * wide window.
 */
const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, zIndex: 50 },
  content: {
    flexGrow: 1,
    justifyContent: 'center',
    width: '100%',
    maxWidth: 480,
    alignSelf: 'center',
    paddingHorizontal: space.xl,
  },
  badge: {
    width: 64,
    height: 64,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    marginBottom: space.l,
  },
  title: { ...type.large, fontWeight: '800', textAlign: 'center', marginBottom: space.s },
  lead: { ...type.body, textAlign: 'center' },
  small: { ...type.small, marginVertical: space.l },
  link: { alignSelf: 'center', marginTop: space.l },
  linkLabel: { ...type.body, fontWeight: '600' },
  remove: { ...type.small, textDecorationLine: 'underline' },
});
