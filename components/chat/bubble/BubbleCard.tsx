/*
 * Turns a message whose kind is a sound, file, contact or place into the matching bubble and puts
 * padding around it. The kind is chosen by the caller; the fields come from the message row, and
 * contacts and places are first decoded from its text content. Where decoding gives nothing, or
 * the kind has no card, nothing is drawn, not even the padding.
 */
import { StyleSheet, View } from 'react-native';
import { AudioBubble } from '@/components/message/bubbles/AudioBubble';
import type { BubbleKind } from '@/components/message/bubbles/bubbleLayout';
import { ContactBubble } from '@/components/message/bubbles/ContactBubble';
import { FileBubble } from '@/components/message/bubbles/FileBubble';
import { LiveLocationBubble, LocationBubble } from '@/components/message/bubbles/LocationBubble';
import { decodeSharedContact, decodeSharedLocation } from '@/lib/chat/sharedContent';
import type { MessageRow } from '@/queries/chat/messages';
import { liveShareIdOf } from '@/queries/interactive/liveLocation';

interface BubbleCardProps {
  message: MessageRow;
  kind: BubbleKind;
  isMine: boolean;
  /** The chat keeps others' media to itself. */
  isProtected?: boolean;
}

/** A sound, file, contact or place in its bubble; nothing for other kinds, or when it can't be read. */
export function BubbleCard(props: BubbleCardProps) {
  const card = cardOf(props);
  return card && <View style={styles.card}>{card}</View>;
}

/**
 * A plain function and not a component: BubbleCard has to see the null itself, since an element is
 * truthy even when it renders nothing.
 */
function cardOf({ message, kind, isMine, isProtected }: BubbleCardProps) {
  const { content, media_url: url, media_name: name } = message;
  switch (kind) {
    case 'audio':
      return <AudioBubble uri={url!} messageId={message.id} isMine={isMine} />;
    case 'file':
      return <FileBubble url={url!} name={name} isMine={isMine} locked={isProtected} />;
    case 'contact': {
      const contact = decodeSharedContact(content);
      return contact && <ContactBubble contact={contact} isMine={isMine} />;
    }
    case 'location': {
      const place = decodeSharedLocation(content);
      // The live share is checked first, because its place would satisfy the plain location case
      // below as well.
      const shareId = liveShareIdOf(place);
      if (place && shareId) return <LiveLocationBubble shareId={shareId} fallback={place} isMine={isMine} />;
      return place && <LocationBubble location={place} isMine={isMine} />;
    }
    default:
      return null;
  }
}

const styles = StyleSheet.create({ card: { padding: 6, paddingBottom: 4 } });
