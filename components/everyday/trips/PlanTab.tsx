/*
 * Shows a trip's plan: the route as a connected line of stops, and below it the places to stay.
 * Both lists are read together as one load, which is also handed to the forms so that a save or
 * removal refreshes the two at once. Two pieces of state say which form is open and for which row.
 * Without edit rights nothing sets them, so the tab is read-only.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Cover } from '@/components/ui/pictures/Picture';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { openPlaceInMaps } from '@/lib/navigation/openMaps';
import { dotted } from '@/lib/text/words';
import { formatDayRange } from '@/lib/time/days';
import { listLegs, listStays, type TripLegRow, type TripStayRow } from '@/queries/everyday/trips';
import { AddLink } from './AddLink';
import { legDraft, legKind, legTime } from './legs';
import { LegForm, StayForm } from './PlanForms';
import type { TripView } from './trips';

async function readPlan(tripId: string) {
  // The two reads run side by side. If either rejects, the whole plan fails to load, so the tab
  // never shows a route with the stays silently absent.
  const [legs, stays] = await Promise.all([listLegs(tripId), listStays(tripId)]);
  return { legs, stays };
}

export function PlanTab({ trip, canEdit }: TripView) {
  const plan = useLoad(['trip', trip.id, 'plan'], () => readPlan(trip.id));
  // Null means the sheet is closed, 'new' an empty form, and a row that row's form. The form takes
  // null for a new entry, so 'new' is turned into null on the way in; passing null as the subject
  // would mean closed instead.
  const [leg, setLeg] = useState<TripLegRow | 'new' | null>(null);
  const [stay, setStay] = useState<TripStayRow | 'new' | null>(null);

  // LegForm also gets the whole list of legs, from which it takes the starting place of a new part
  // and the count it sends when adding.
  return (
    <Loaded load={plan} failure="Could not load the plan">
      {({ legs, stays }) => (
        <>
          <SectionLabel
            right={canEdit && <AddLink what="to the route" onPress={() => setLeg('new')} />}
            style={styles.label}
          >
            Route
          </SectionLabel>
          <View>
            {legs.map((each, index) => (
              <LegRow
                key={each.id}
                leg={each}
                isLast={index === legs.length - 1}
                onPress={canEdit ? () => setLeg(each) : undefined}
              />
            ))}
            {!legs.length && (
              <Words tone="muted">
                {canEdit ? 'Add each part of the journey: flights, drives, train rides.' : 'No route yet.'}
              </Words>
            )}
          </View>
          <SectionLabel
            right={canEdit && <AddLink what="a stay" onPress={() => setStay('new')} />}
            style={styles.label}
          >
            Where we're staying
          </SectionLabel>
          {stays.map((each) => (
            <StayCard key={each.id} stay={each} onPress={canEdit ? () => setStay(each) : undefined} />
          ))}
          {!stays.length && (
            <Words tone="muted">
              {canEdit ? 'Add hotels, rentals or a friend’s place.' : 'No stays added.'}
            </Words>
          )}
          <EditorSheet subject={leg} onClose={() => setLeg(null)}>
            {(subject) => (
              <LegForm
                trip={trip}
                legs={legs}
                leg={subject === 'new' ? null : subject}
                reload={plan}
                onClose={() => setLeg(null)}
              />
            )}
          </EditorSheet>
          <EditorSheet subject={stay} onClose={() => setStay(null)}>
            {(subject) => (
              <StayForm
                trip={trip}
                stay={subject === 'new' ? null : subject}
                reload={plan}
                onClose={() => setStay(null)}
              />
            )}
          </EditorSheet>
        </>
      )}
    </Loaded>
  );
}

/**
 * Draws one stop with its card beside it. The connecting line is left out on the last row, which
 * has nothing below to lead to.
 */
function LegRow({ leg, isLast, onPress }: { leg: TripLegRow; isLast: boolean; onPress?: () => void }) {
  const colors = useSurfaceColors();
  const { label, icon } = legKind(leg.kind);
  // Reuses the form's conversion, so the card and the form show the same text for places and note.
  const { from, to, note } = legDraft(leg);
  // The visible title drops a missing end: with only Lisbon known it reads "Lisbon", without an
  // arrow. The spoken label says "?" for the missing place instead. The gap between rows is a
  // margin on the card, so it counts towards the row's height and the line beside it runs on to
  // the next stop.
  return (
    <View style={styles.leg}>
      <View style={styles.rail}>
        <View style={[styles.stop, { backgroundColor: colors.button }]}>
          <Ionicons name={icon} size={16} color={colors.onButton} />
        </View>
        {!isLast && <View style={[styles.track, { backgroundColor: colors.border }]} />}
      </View>
      <Card
        label={`${label} from ${from || '?'} to ${to || '?'}`}
        onPress={onPress}
        style={[styles.card, !isLast && styles.spaced]}
      >
        <Words kind="title">{[from, to].filter(Boolean).join(' → ')}</Words>
        <Words kind="muted">{dotted(label, legTime(leg))}</Words>
        {!!note && <Words>{note}</Words>}
      </Card>
    </View>
  );
}

/**
 * The map button appears only when there is an address, but the whole stay is passed on to open
 * it.
 */
function StayCard({ stay, onPress }: { stay: TripStayRow; onPress?: () => void }) {
  const colors = useSurfaceColors();
  const { name, address, check_in, check_out, booking_ref } = stay;
  // One date is enough for a range, so formatDayRange must cope with the other being null. With
  // neither date, only the booking reference is left to show.
  const booking = dotted(
    (check_in || check_out) && formatDayRange(check_in, check_out),
    booking_ref && `Booking ${booking_ref}`,
  );
  // The double negation matters in React Native: an empty string left by a plain && would be
  // rendered as text outside a text element, which raises an error.
  return (
    <Card
      row
      onPress={onPress}
      actions={
        !!address && (
          <IconButton
            icon="map-outline"
            label="Open in maps"
            color={colors.accent}
            onPress={() => openPlaceInMaps(stay)}
          />
        )
      }
    >
      <Cover icon="bed-outline" size={36} />
      <Column gap="xs" grow>
        <Words kind="title">{name}</Words>
        {!!address && <Words kind="muted">{address}</Words>}
        {!!booking && <Words kind="muted">{booking}</Words>}
      </Column>
    </Card>
  );
}

/**
 * The rail stretches to the height of its row, and the track's flex of 1 fills what the 32-high
 * stop leaves. Giving the rail a fixed height would break the line between stops when a note makes
 * a card taller.
 */
const styles = StyleSheet.create({
  label: { marginTop: space.s, marginBottom: 0 },
  leg: { flexDirection: 'row', gap: space.m },
  rail: { alignItems: 'center' },
  stop: { width: 32, height: 32, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  track: { flex: 1, width: 2 },
  card: { flex: 1 },
  spaced: { marginBottom: space.m },
});
