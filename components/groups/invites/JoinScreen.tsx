/*
 * Takes an invite link or token, shows what it leads to and joins on request. `check` parses the
 * text, asks for a preview and stores it together with its token; `join` then works from that
 * stored pair. Depending on the answer the screen moves on to the chat or marks the request as
 * pending. `Preview` draws the card and decides whether it ends in a button or a note.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useLatest } from '@/lib/async/latest';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { showAlert } from '@/lib/feedback/alerts';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { pasteText } from '@/platform/clipboard';
import { type InvitePreview, joinByToken, parseInviteToken, previewInvite } from '@/queries/groups/invites';

/** Shows where an invite link leads, and joins. */
export function JoinScreen({ token }: { token?: string }) {
  const router = useRouter();
  // Numbers the checks, so to speak: the answer of one that has been overtaken is dropped.
  const checks = useLatest();
  const [text, setText] = useState(token ?? '');
  // The token is kept beside its preview because the text field can be edited after the check;
  // joining must use the link that was previewed.
  const [found, setFound] = useState<{ token: string; preview: InvitePreview } | null>(null);
  const [busy, setBusy] = useState(false);

  // Text that cannot be parsed stops before a new check starts, so the card on display and a check
  // under way are left alone. A failed request keeps the old card too, while an answer without a
  // preview clears it.
  const check = useCallback(
    async (link: string) => {
      const parsed = parseInviteToken(link);
      if (!parsed) return showAlert('Not a valid link', 'Paste a Vantiro invite link or the token itself.');
      const isLatest = checks.start();
      setBusy(true);
      const { preview, error } = await previewInvite(parsed);
      // Returns without touching `busy`: the newer check has set it and will clear it itself.
      if (!isLatest()) return;
      setBusy(false);
      if (error) return showAlert('Could not check the link', error.message);
      setFound(preview && { token: parsed, preview });
      if (!preview) showAlert('Link not found', 'This invite is invalid, expired, or revoked.');
    },
    [checks],
  );
  // `useState` takes the token only at the first render, so one that arrives later has to be
  // copied into the field here. The check then starts without a tap.
  useEffect(() => {
    if (!token) return;
    setText(token);
    check(token);
  }, [token, check]);

  // Passes `copied` on directly, since `text` still holds the former value until the next render.
  const paste = async () => {
    const copied = await pasteText();
    if (!copied) return showAlert('Clipboard empty', 'Copy an invite link first.');
    setText(copied);
    check(copied);
  };

  // Replaces this screen, so going back from the chat does not return to the invite.
  const open = (id: string, { name, type: convType }: InvitePreview) =>
    router.replace({
      pathname: '/(app)/chat/[id]',
      params: { id, title: name ?? 'Chat', convType },
    });

  const join = async () => {
    // Also refuses while a check is running, as `busy` is shared by both.
    if (!found || busy) return;
    const { preview } = found;
    // Members go straight to the chat without a join request.
    if (preview.is_member) return open(preview.id, preview);
    setBusy(true);
    const { conversationId, status, error } = await joinByToken(found.token);
    setBusy(false);
    // An answer without a conversation id counts as a failure even when no error came with it,
    // because there would be nothing to open.
    if (error || !conversationId) return showAlert('Could not join', error?.message ?? 'Try again.');
    // Any status but 'requested' is taken as joined: the inbox is told first, then the chat opens.
    if (status !== 'requested') {
      inboxChanged();
      return open(conversationId, preview);
    }
    // Patches the preview in place, so the card swaps its button for the pending note without
    // another check.
    setFound({ ...found, preview: { ...preview, request_pending: true } });
    showAlert('Request sent', 'An admin will review your request. You’ll be added when it’s approved.');
  };

  return (
    <Screen scroll>
      <View style={styles.field}>
        <TextField
          value={text}
          onChangeText={setText}
          placeholder="Paste invite link or token…"
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="search"
          onSubmitEditing={() => check(text)}
          style={styles.text}
        />
        <Button kind="secondary" icon="clipboard-outline" label="Paste" onPress={paste} />
      </View>
      <Button
        label={busy ? 'Checking…' : 'Check link'}
        disabled={busy || !text.trim()}
        onPress={() => check(text)}
      />
      {found ? (
        <Preview preview={found.preview} busy={busy} onJoin={join} />
      ) : (
        <EmptyState
          icon="link"
          title="Have an invite link?"
          body="Paste it above. You'll see a preview of the group or channel before joining."
        />
      )}
    </Screen>
  );
}

/**
 * Texts for the states known by name; any other state except 'ok' gets the text about the limit in
 * `Preview`.
 */
const DEAD: Record<string, string> = {
  expired: 'This invite link has expired.',
  revoked: 'This invite link was revoked.',
};

/**
 * Membership is tested first, so a member of a channel that requires approval reads 'Open
 * channel', not 'Request to join'.
 */
function joinLabel({ is_member, requires_approval, type: kind }: InvitePreview): [string, IconName] {
  const isChannel = kind === 'channel';
  const icon = isChannel ? 'add-circle-outline' : 'enter-outline';
  if (is_member) return [`Open ${isChannel ? 'channel' : 'group'}`, 'chatbubbles-outline'];
  if (requires_approval) return ['Request to join', icon];
  return [isChannel ? 'Subscribe' : 'Join group', icon];
}

/**
 * What ends the card is decided in order: members get the button whatever the link's state, then a
 * dead link is reported, then a pending request, and what remains is the button to join. Somebody
 * waiting on a link that has since expired therefore reads that it expired.
 */
function Preview(props: { preview: InvitePreview; busy: boolean; onJoin: () => void }) {
  const { preview, busy, onJoin } = props;
  const colors = useSurfaceColors();
  const { surfaceMuted } = useTheme();
  // A missing `status` counts as a working link. `count` is compared with null below, so an
  // unknown number is left out while zero is still passed to `countOf`.
  const { name, member_count: count, is_member, status = 'ok' } = preview;
  const isChannel = preview.type === 'channel';
  const people = isChannel ? 'subscriber' : 'member';
  const [label, icon] = joinLabel(preview);
  return (
    <View style={[styles.card, { backgroundColor: surfaceMuted, borderColor: colors.border }]}>
      <ChatAvatar type={preview.type} url={preview.avatar_url} size={72} />
      <Text accessibilityRole="header" style={[styles.name, { color: colors.text }]}>
        {name ?? 'Untitled'}
      </Text>
      <View style={styles.line}>
        <Ionicons name={isChannel ? 'megaphone-outline' : 'people-outline'} size={16} color={colors.muted} />
        <Text style={[type.small, { color: colors.muted }]}>
          {[isChannel ? 'Channel' : 'Group', count !== null && countOf(count, people)]
            .filter(Boolean)
            .join(' · ')}
        </Text>
      </View>
      {!!preview.description && (
        <Text numberOfLines={4} style={[styles.about, { color: colors.subtle }]}>
          {preview.description}
        </Text>
      )}
      {!is_member && status !== 'ok' ? (
        <Note
          icon="alert-circle"
          color={colors.danger}
          text={DEAD[status] ?? 'This invite link has reached its limit.'}
        />
      ) : !is_member && preview.request_pending ? (
        <Note icon="time-outline" color={colors.muted} text="Request sent. An admin will review it." />
      ) : (
        <>
          {!is_member && preview.requires_approval && (
            <Text style={[styles.about, { color: colors.muted }]}>An admin approves new {people}s.</Text>
          )}
          <Button label={label} icon={icon} busy={busy} onPress={onJoin} style={styles.join} />
        </>
      )}
    </View>
  );
}

/**
 * One colour for the icon and the text, so a warning reads as a single line.
 */
function Note({ icon, color, text }: { icon: IconName; color: string; text: string }) {
  return (
    <View style={[styles.line, styles.note]}>
      <Ionicons name={icon} size={18} color={color} />
      <Text style={[type.body, { color }]}>{text}</Text>
    </View>
  );
}

/**
 * `flex: 1` on `text` gives the field the width that the Paste button leaves over.
 */
const styles = StyleSheet.create({
  field: { flexDirection: 'row', gap: space.s, marginTop: space.l, marginBottom: space.m },
  text: { flex: 1 },
  card: {
    alignItems: 'center',
    gap: space.s,
    marginTop: space.xl,
    padding: space.xl,
    borderRadius: radius.l,
    borderWidth: StyleSheet.hairlineWidth,
  },
  name: { ...type.large, fontWeight: '700', textAlign: 'center' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  about: { ...type.body, textAlign: 'center' },
  note: { marginTop: space.m },
  join: { alignSelf: 'stretch', marginTop: space.m },
});
