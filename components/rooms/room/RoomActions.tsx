/*
 * Offers the buttons for inviting people to a room and for changing its rules, each shown only to
 * those it applies to. Inviting builds one link and shares it in a chat or copies it. The rules
 * are read from the room and changed through `use`, so no copy of them is kept here.
 */
import { useState } from 'react';
import { RoundButton } from '@/components/calls/RoundButton';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { FormSheet } from '@/components/ui/FormSheet';
import { ShareToChatSheet } from '@/components/ui/pickers/ChatPicker';
import { Row } from '@/components/ui/Row';
import { appLink } from '@/lib/navigation/links';
import { sendText } from '@/queries/chat/messageUser';
import type { Room } from '@/queries/rooms/rooms';
import type { RoomUse } from './useRoom';

type Props = { use: RoomUse; room: Room };

/** Inviting, and for hosts the room's rules. */
export function RoomActions({ use, room }: Props) {
  // A room that belongs to a conversation has no invites. An invite-only room can be shared only
  // by someone whose room data carries the invite, since the link needs it.
  const canInvite = !room.conversationId && (!room.inviteOnly || !!room.invite);
  return (
    <>
      {canInvite && <Invite use={use} room={room} />}
      {use.me?.isHost && <Rules use={use} room={room} />}
    </>
  );
}

function Invite({ use, room }: Props) {
  const sheet = useActionSheet();
  const [sending, setSending] = useState(false);
  // A voice room r1 with the invite k9 gives /voice-room/r1?invite=k9, and without an invite the
  // query is left off.
  const path = `/${room.kind}-room/${room.id}${room.invite ? `?invite=${room.invite}` : ''}`;
  // Quotes the title if there is one, and otherwise names the kind: "Join me in a voice room: …".
  const text = `Join me in ${room.title ? `“${room.title}”` : `a ${room.kind} room`}: ${appLink(path)}`;
  // Sending opens a second sheet through `sending`, while copying needs only the path.
  const offer = () =>
    sheet.show({
      title: 'Invite',
      actions: [
        { label: 'Send in a chat', icon: 'chatbubble-outline', onPress: () => setSending(true) },
        { label: 'Copy invite link', icon: 'link-outline', onPress: () => copyAppLink(path) },
      ],
    });
  return (
    <>
      <RoundButton small icon="person-add" label="Invite" onPress={offer} />
      <ShareToChatSheet
        visible={sending}
        onClose={() => setSending(false)}
        preview={text}
        subject={text}
        onSend={(chat, id) => sendText(chat, use.me?.id ?? '', text, id)}
      />
    </>
  );
}

function Rules({ use, room: { joinMuted, adminsOnlySpeak, conversationId } }: Props) {
  const [open, setOpen] = useState(false);
  // Sends both rules each time, with the changed one spread last so that it wins. With `joinMuted`
  // on and the other off, switching the other on sends both as true.
  const change = (rule: { joinMuted?: boolean; adminsOnlySpeak?: boolean }) =>
    use.give('Could not change it', { action: 'settings', joinMuted, adminsOnlySpeak, ...rule });
  // Closes the settings first, so they don't stay open over a room that is ending.
  const end = () => {
    setOpen(false);
    return use.endForAll();
  };
  return (
    <>
      <RoundButton small icon="options" label="Room settings" onPress={() => setOpen(true)} />
      <FormSheet visible={open} title="Room settings" padded={false} onClose={() => setOpen(false)}>
        <Row
          title="New people join muted"
          subtitle="They raise a hand to ask to speak"
          on={joinMuted}
          onChange={(on) => change({ joinMuted: on })}
        />
        <Row
          title={conversationId ? 'Only admins speak' : 'Only the host speaks'}
          subtitle="Everybody else goes back to listening"
          on={adminsOnlySpeak}
          onChange={(on) => change({ adminsOnlySpeak: on })}
        />
        <Row title={`End ${use.noun}`} icon="stop-circle-outline" destructive onPress={end} />
      </FormSheet>
    </>
  );
}
