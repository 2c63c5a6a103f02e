/*
 * Keeps a person's places and shares them into a chat. Reads and edits go to the places table,
 * while sharePlaceToChat stores nothing there: it picks one of two kinds of message and leaves the
 * sending to the chat queries.
 */
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { Tables } from '@/lib/database.types';
import { hasCoordinates, mapsWebUrl } from '@/lib/navigation/openMaps';
import { sendText } from '@/queries/chat/messageUser';
import { sendLocationMessage } from '@/queries/chat/sharedContent';

export type PlaceRow = Tables<'places'>;
export type PlaceFields = Pick<PlaceRow, 'name' | 'kind' | 'address' | 'notes' | 'latitude' | 'longitude'>;

export const listPlaces = () =>
  unwrap(supabase.from('places').select().order('created_at', { ascending: false }));

export const createPlace = (fields: PlaceFields, id?: string) =>
  madeRow(
    id,
    supabase
      .from('places')
      .insert({ ...fields, id, name: fields.name.trim() })
      .select('id')
      .single(),
  );

export const updatePlace = (id: string, fields: Partial<PlaceFields>) =>
  changed(supabase.from('places').update(fields).eq('id', id).select('id'));

export const deletePlace = (id: string) =>
  changed(supabase.from('places').delete().eq('id', id).select('id'));

/** A pinned place goes as a location card, any other as a text with a link that searches for it. */
export function sharePlaceToChat(conversationId: string, me: string, place: PlaceFields, id?: string) {
  if (hasCoordinates(place)) {
    // An empty address drops out together with its separator: 'Harbour' alone stays 'Harbour', and
    // with an address it becomes 'Harbour · Pier 4'.
    const label = [place.name, place.address].filter(Boolean).join(' · ');
    return sendLocationMessage(conversationId, me, { lat: place.latitude, lng: place.longitude, label }, id);
  }
  // Missing parts leave no blank lines: without address and notes, the text is just the name and
  // the link.
  const lines = [`📍 ${place.name}`, place.address, place.notes, mapsWebUrl(place)];
  return sendText(conversationId, me, lines.filter(Boolean).join('\n'), id);
}
