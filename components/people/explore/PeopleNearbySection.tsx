/*
 * Offers to turn on sharing a rough location, or shows a strip of people around once that is on.
 * The `allow_nearby` preference decides between the two, so saving it from the card is what moves
 * the section on to the list. The list then loads in one go: it refreshes the area first, reads
 * the people second, and keeps the outcome of the refresh to explain an empty or outdated strip.
 */
import { openPerson } from '@/components/people/profile/personLinks';
import { Strip, StripItem } from '@/components/people/profile/Strip';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Cover } from '@/components/ui/pictures/Picture';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { showAlert } from '@/lib/feedback/alerts';
import { usePrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { getPeopleNearby, type NearbyPerson } from '@/queries/people/discovery';
import { askLocationPermission, refreshNearbyArea } from '@/services/people/nearby';
import { savePrefs } from '@/services/settings/prefsSync';
import { formatDistance } from './distance';
import { EmptyLine, SectionFailure } from './rails';

/**
 * A refused permission ends in an alert and a normal return, not an error, and the preference
 * stays as it was. The permission comes first, so the setting is not saved for a phone that gives
 * no location.
 */
async function turnOn() {
  if (await askLocationPermission()) await savePrefs({ allow_nearby: true });
  else
    showAlert(
      'Location needed',
      "People nearby needs your location. You can allow it for Vantiro in your phone's settings.",
    );
}

export function PeopleNearbySection() {
  // `busy` holds the card in place until the save has ended, even if the preference already reads
  // true. Without it the list could mount and send an area too early.
  const { write, busy } = useWrite();
  // The backend takes an area only once it has the setting.
  if (usePrefs().allow_nearby && !busy) return <PeopleNearby />;
  return (
    <Card
      row
      actions={<Button small label="Turn on" busy={busy} onPress={() => write('Could not save', turnOn)} />}
    >
      <Cover icon="location-outline" size={40} />
      <Column gap="xs" grow>
        <Words kind="title">See people nearby</Words>
        <Words kind="muted">
          Share your rough area (to about 1 km, kept for 24 hours) to see others who do the same.
        </Words>
      </Column>
    </Card>
  );
}

/** Without a new area, the people around the one shared before still show. */
const lookAround = async () => ({ outcome: await refreshNearbyArea(), people: await getPeopleNearby() });

/**
 * The two awaits in `lookAround` run in order, so the people are read after the refresh has
 * finished. Its outcome travels with them as data: a missing permission is shown above the strip
 * and does not replace it.
 */
function PeopleNearby() {
  const nearby = useLoad(['explore', 'nearby'], lookAround);
  // Data is tested before the error, so whenever there is a result to show it wins over the
  // failure notice.
  if (!nearby.data) return nearby.error ? <SectionFailure load={nearby} /> : <ZelkoLoader />;
  const { outcome, people } = nearby.data;
  // With nobody to show, the outcome picks the text: 'unavailable' asks for another try, 'shared'
  // says that nobody is around, and 'no-permission' leaves just the card, whose tap asks again and
  // then reloads whatever the answer was.
  return (
    <Column>
      {outcome === 'no-permission' && (
        <Card row onPress={() => askLocationPermission().then(nearby.reload)}>
          <Cover icon="navigate-outline" size={40} />
          <Column grow>
            <Words>Location is off for Vantiro. Tap to share your area again.</Words>
          </Column>
        </Card>
      )}
      {people.length > 0 ? (
        <Strip>
          {people.map((person) => (
            <Neighbour key={person.id} person={person} />
          ))}
        </Strip>
      ) : outcome === 'unavailable' ? (
        <EmptyLine text="Couldn't get your location right now. Pull down to try again." />
      ) : (
        outcome === 'shared' && <EmptyLine text="Nobody nearby is sharing their area right now." />
      )}
    </Column>
  );
}

/**
 * For 2400 metres in metric units the caption reads "~2.4 km", while the label says "about 2.4 km
 * away" in words.
 */
function Neighbour({ person }: { person: NearbyPerson }) {
  const name = personName(person);
  const distance = formatDistance(person.distance_m);
  return (
    <StripItem
      picture={<Avatar url={person.avatar_url} name={name} size={60} />}
      name={name}
      label={`${name}, about ${distance} away`}
      onPress={() => openPerson(person.id)}
    >
      <Words kind="caption">~{distance}</Words>
    </StripItem>
  );
}
