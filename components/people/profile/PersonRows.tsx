import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Row, Section } from '@/components/ui/Row';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { muteUser, unmuteUser } from '@/lib/chat/mutedMembers';
import { saveToPhoneContacts } from '@/lib/device/saveToPhoneContacts';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { hasRoute } from '@/lib/navigation/routeTable';
import { formatInboxTime } from '@/lib/time/time';
import { platformName } from '@/platform/device';
import { findExistingDM } from '@/queries/chat/conversations';
import { setContactNote } from '@/queries/people/contactNotes';
import { nameOfPerson, type Person } from './loadPerson';
import type { ChangePerson } from './UserProfileScreen';

const ACCEPTS: Record<string, string> = { everyone: 'Everyone', contacts_only: 'Contacts only' };

/** What there is between this person and me. */
export function PersonRows({ person, change }: { person: Person; change: ChangePerson }) {
  const router = useRouter();
  const [noting, setNoting] = useState(false);
  const [chatId, setChatId] = useState<string | null>(null);
  const { me, profile, note, mutedInGroups: muted } = person;
  const { id, phone, last_seen, who_can_message } = profile;
  const name = nameOfPerson(person);

  useEffect(() => {
    let gone = false;
    findExistingDM(me, id).then(
      (found) => !gone && setChatId(found),
      () => {},
    );
    return () => {
      gone = true;
    };
  }, [me, id]);

  const saveNote = async (text: string) => {
    const { error } = await setContactNote(me, id, text);
    if (error) return showAlert('Could not save the note', error.message);
    change({ note: text || null });
    setNoting(false);
  };
  const toggleMuted = async () => {
    await (muted ? unmuteUser(id) : muteUser(id));
    change({ mutedInGroups: !muted });
  };
  const saveContact = async () => {
    const saved = await saveToPhoneContacts({ name, phone, username: profile.username, userId: id });
    if (!saved) showAlert('Could not save', 'Allow Vantiro to use your contacts, then try again.');
  };

  return (
    <View style={styles.page}>
      <Section>
        {chatId && hasRoute('(app)/shared-media/[id]') && (
          <Row
            icon="images-outline"
            title="Shared media"
            onPress={() =>
              router.push({
                pathname: '/(app)/shared-media/[id]',
                params: { id: chatId, title: name },
              } as never)
            }
          />
        )}
        <Row
          icon="document-text-outline"
          title={note ?? 'Add a note'}
          subtitle={note ? 'Your note · only you can see it' : undefined}
          accessibilityLabel={note ? 'Edit your note' : 'Add a note'}
          onPress={() => setNoting(true)}
        />
        {last_seen && <Row icon="time-outline" title="Last seen" value={formatInboxTime(last_seen)} />}
        {phone && <Row icon="call-outline" title="Phone" value={phone} />}
        {who_can_message && (
          <Row
            icon="shield-checkmark-outline"
            title="Accepts messages from"
            value={ACCEPTS[who_can_message] ?? 'Nobody'}
          />
        )}
        <Row
          icon="volume-mute-outline"
          title="Hide their messages in group chats"
          on={muted}
          onChange={toggleMuted}
        />
        {/* A browser has no address book. */}
        {platformName !== 'web' && (
          <Row icon="person-add-outline" title="Save to phone contacts" onPress={saveContact} />
        )}
      </Section>
      <TextPromptModal
        visible={noting}
        title={note ? 'Edit note' : 'Add a note'}
        message={`Only you can see this note about ${name}.`}
        initialValue={note ?? ''}
        placeholder="Where you met, what they like…"
        maxLength={1000}
        multiline
        clearLabel={note ? 'Remove note' : undefined}
        onSubmit={saveNote}
        onClear={() => saveNote('')}
        onClose={() => setNoting(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { paddingHorizontal: space.l } });
