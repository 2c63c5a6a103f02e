import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { myUserId } from '@/lib/user/session';
import { createSavedReply, type SavedReply, updateSavedReply } from '@/queries/chat/savedReplies';

const VALID = /^[A-Za-z0-9_-]{1,30}$/;

/** A saved reply with its shortcut, new or to be changed. */
export function SavedReplySheet(props: {
  open: { reply: SavedReply | null } | null;
  onClose: () => void;
  onSaved: () => void;
  onDelete: (reply: SavedReply) => void;
}) {
  const { open, onClose, onSaved, onDelete } = props;
  const colors = useSurfaceColors();
  const [shortcut, setShortcut] = useState('');
  const [text, setText] = useState('');
  const [saving, setSaving] = useState(false);
  // What is still to be seen while the sheet slides out.
  const last = useRef(open);
  if (open) last.current = open;
  const reply = last.current?.reply ?? null;

  useEffect(() => {
    if (!open) return;
    setShortcut(open.reply?.shortcut ?? '');
    setText(open.reply?.content ?? '');
  }, [open]);

  const save = async () => {
    const name = shortcut.trim().replace(/^\/+/, '');
    if (!name || !text.trim()) return showAlert('Missing', 'Both shortcut and reply text are required.');
    if (!VALID.test(name))
      return showAlert('Invalid shortcut', 'Use 1–30 letters, numbers, hyphens, or underscores. No spaces.');
    const me = await myUserId();
    if (!me) return;
    setSaving(true);
    const { error } = await (reply
      ? updateSavedReply(reply.id, name, text)
      : createSavedReply(me, name, text));
    setSaving(false);
    if (!error) return onSaved();
    const isTaken = error.code === '23505';
    showAlert(
      'Error',
      isTaken ? `You already have a reply under /${name.toLowerCase()}.` : friendlyError(error.message),
    );
  };

  return (
    <Sheet visible={!!open} onClose={onClose}>
      <View style={styles.form}>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          {reply ? 'Edit saved reply' : 'New saved reply'}
        </Text>
        <TextField
          label="Shortcut"
          value={`/${shortcut}`}
          onChangeText={(next) => setShortcut(next.replace(/^\/+/, ''))}
          placeholder="brb"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={31}
        />
        <TextField
          label="Reply text"
          value={text}
          onChangeText={setText}
          placeholder="Be right back!"
          multiline
          maxLength={1000}
        />
        <View style={styles.buttons}>
          <Button label="Cancel" kind="cancel" onPress={onClose} style={styles.share} />
          <Button label={saving ? 'Saving…' : 'Save'} onPress={save} disabled={saving} style={styles.share} />
        </View>
        {reply && (
          <Button
            label="Delete this reply"
            kind="destructive"
            icon="trash-outline"
            onPress={() => onDelete(reply)}
          />
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.xl - 4, gap: space.l },
  title: { ...type.title, fontWeight: '700' },
  buttons: { flexDirection: 'row', gap: 10 },
  share: { flex: 1 },
});
