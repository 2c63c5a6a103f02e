/*
 * Lists the saved places by kind and starts what can be done with one: open it in maps, share it
 * to a chat, edit it or delete it. Two pieces of state run the sheets, `editing` for the form and
 * `sharing` for the chat picker, and closing sets them back to `null`. The ways to add a place all
 * put a subject without an id into `editing`, which makes the form create instead of update. The
 * form and the deletion both get the same load, so the list is fetched anew after a change.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { ShareToChatSheet } from '@/components/ui/pickers/ChatPicker';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { openPlaceInMaps } from '@/lib/navigation/openMaps';
import { dotted } from '@/lib/text/words';
import { useMyUserId } from '@/lib/user/session';
import { deletePlace, listPlaces, type PlaceRow, sharePlaceToChat } from '@/queries/everyday/places';
import { PlaceForm, type PlaceSubject } from './PlaceForm';
import { PLACE_KINDS, pinOf } from './places';

/**
 * Taken from the list itself, so a kind brings its icon, colour and heading along with its value.
 */
type Kind = (typeof PLACE_KINDS)[number];

export function PlacesScreen() {
  const me = useMyUserId() ?? '';
  const places = useLoad(['places'], listPlaces);
  const menu = useActionSheet();
  const { write } = useWrite();
  // Holds a full row when editing, or just a name and a kind when adding.
  const [editing, setEditing] = useState<PlaceSubject | null>(null);
  // The whole row and not just its id, as the preview reads the name and address and
  // `sharePlaceToChat` takes the place itself.
  const [sharing, setSharing] = useState<PlaceRow | null>(null);
  // The kind is only a first choice, which the form's chips can change.
  const add = () => setEditing({ name: '', kind: 'favourite' });
  const close = () => setEditing(null);

  // Serves both the menu and the form's delete button, which is why an id and a name are enough.
  // When the question is declined, nothing is written.
  async function remove({ id, name }: Pick<PlaceRow, 'id' | 'name'>) {
    if (await confirmDestructive(`Delete ${name}?`))
      await write('Could not delete', () => deletePlace(id), { key: id, reload: places });
  }

  // Reached from a card's dots and from a long press. Sharing and editing only set state here; the
  // sheets at the bottom of the screen do the rest.
  const showMenu = (place: PlaceRow) =>
    menu.show({
      title: place.name,
      actions: [
        { label: 'Open in maps', icon: 'map-outline', onPress: () => openPlaceInMaps(place) },
        { label: 'Share to a chat', icon: 'share-outline', onPress: () => setSharing(place) },
        { label: 'Edit', icon: 'create-outline', onPress: () => setEditing(place) },
        { label: 'Delete', icon: 'trash-outline', destructive: true, onPress: () => remove(place) },
      ],
    });

  // An empty kind gives `false`, which React draws as nothing, so no heading stands without
  // places. The key sits on the column because the sections come out of a `map` over the kinds.
  const section = (kind: Kind, some: PlaceRow[]) =>
    some.length > 0 && (
      <Column key={kind.value} gap="s">
        <SectionLabel style={styles.label}>{kind.section}</SectionLabel>
        {some.map((place) => (
          <PlaceCard
            key={place.id}
            place={place}
            kind={kind}
            onShare={() => setSharing(place)}
            onMenu={() => showMenu(place)}
          />
        ))}
      </Column>
    );

  // The sheets stand outside `ToolPage`, so they don't depend on its list being drawn. The share
  // sheet is there even with nothing to share, hence the `?.` in its preview, while `sharing!`
  // relies on sending being possible only when the sheet is visible.
  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'Add a place', onPress: add }} />
      <ToolPage load={places} failure="Could not load your places">
        {(all) => (
          <>
            <QuickAdd places={all} onAdd={({ value, label }) => setEditing({ name: label, kind: value })} />
            {PLACE_KINDS.map((kind) =>
              section(
                kind,
                all.filter((place) => place.kind === kind.value),
              ),
            )}
            {all.length ? (
              <Words kind="caption" center style={styles.note}>
                Tap a place to open it in maps. Only you can see your saved places.
              </Words>
            ) : (
              <EmptyState
                icon="location-outline"
                title="No saved places"
                body="Save home, work and favourite spots so you can open them in maps or send them to a friend in one tap."
                action="Add a place"
                onAction={add}
              />
            )}
          </>
        )}
      </ToolPage>
      <EditorSheet subject={editing} onClose={close}>
        {(place) => <PlaceForm place={place} reload={places} onDelete={remove} onClose={close} />}
      </EditorSheet>
      <ShareToChatSheet
        visible={!!sharing}
        onClose={() => setSharing(null)}
        title="Share place"
        preview={dotted(sharing?.name, sharing?.address)}
        subject={sharing}
        onSend={(chat, id) => sharePlaceToChat(chat, me, sharing!, id)}
      />
    </Screen>
  );
}

/** Offers home and work until they are saved. */
function QuickAdd({ places, onAdd }: { places: PlaceRow[]; onAdd: (kind: Kind) => void }) {
  // Relies on home and work being the first two of `PLACE_KINDS`; another order would offer the
  // wrong kinds. With only a home saved, work alone is left.
  const missing = PLACE_KINDS.slice(0, 2).filter(({ value }) => !places.some(({ kind }) => kind === value));
  // With both saved there is no row at all, rather than an empty one taking up a gap.
  if (!missing.length) return null;
  return (
    <Line>
      {missing.map((kind) => {
        // Anything but 'home' reads 'Add work', which fits only as long as the two kinds above are
        // these. The text is just for the card: the form starts with the kind's own `label` as the
        // name.
        const label = kind.value === 'home' ? 'Add home' : 'Add work';
        return (
          <Card key={kind.value} row label={label} onPress={() => onAdd(kind)} style={styles.quick}>
            <Ionicons name={kind.icon} size={20} color={kind.color} />
            <Words kind="title">{label}</Words>
          </Card>
        );
      })}
    </Line>
  );
}

/**
 * A press goes straight to maps. Sharing has a button of its own, and the long press opens the
 * same menu as the dots, so the menu can also be reached without knowing the gesture.
 */
function PlaceCard({
  place,
  kind,
  onShare,
  onMenu,
}: {
  place: PlaceRow;
  kind: Kind;
  onShare: () => void;
  onMenu: () => void;
}) {
  const colors = useSurfaceColors();
  const { name, address, notes } = place;
  // The badge's background is the kind's colour with two more hex digits for opacity: 22 is 34 of
  // 255, about 13%. This works only while the colours are written as six-digit hex. Below the name
  // stands the address, or the pin when the address is `null`, so a place saved by position alone
  // still says where it is.
  return (
    <Card
      row
      label={`${name}, open in maps`}
      onPress={() => openPlaceInMaps(place)}
      onLongPress={onMenu}
      actions={
        <>
          <IconButton
            icon="paper-plane-outline"
            size={20}
            color={colors.accent}
            label={`Share ${name}`}
            onPress={onShare}
          />
          <IconButton icon="ellipsis-vertical" size={20} label={`More for ${name}`} onPress={onMenu} />
        </>
      }
    >
      <View style={[styles.badge, { backgroundColor: `${kind.color}22` }]}>
        <Ionicons name={kind.icon} size={20} color={kind.color} />
      </View>
      <Column gap="xs" grow>
        <Words kind="title" numberOfLines={1}>
          {name}
        </Words>
        <Words kind="muted" numberOfLines={2}>
          {address ?? pinOf(place)}
        </Words>
        {!!notes && (
          <Words kind="caption" numberOfLines={1}>
            {notes}
          </Words>
        )}
      </Column>
    </Card>
  );
}

/**
 * `flex: 1` lets the two quick cards share the line evenly, and a single one fill it.
 */
const styles = StyleSheet.create({
  label: { marginTop: space.s, marginBottom: 0 },
  note: { marginTop: space.s },
  quick: { flex: 1, borderStyle: 'dashed' },
  badge: { width: 42, height: 42, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
