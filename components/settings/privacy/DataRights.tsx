/*
 * Lets a person file a request about their own data and lists the requests already made. Tapping a
 * kind opens a confirmation, confirming it calls submit, and a successful submit hands the list
 * over for reloading so the new request can appear below. KINDS supplies the wording for the rows
 * and the confirmation, and STATUS turns a stored status into a label and a colour.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { fileDsar, listMyDsars } from '@/queries/settings/safety';

/**
 * The value goes to fileDsar as it stands and also serves as the key for the write and for the
 * request's id.
 */
type Kind = 'export' | 'rectify' | 'erase';

/**
 * The phrase is placed after "We'll" in the confirmation, so it has to begin with a plain verb and
 * carry no full stop.
 */
const KINDS: { kind: Kind; title: string; law: string; phrase: string; icon: IconName }[] = [
  {
    kind: 'export',
    title: 'Request a copy of my data',
    law: 'Right of access (GDPR Art. 15 / CCPA)',
    phrase: 'export a copy of your data',
    icon: 'download-outline',
  },
  {
    kind: 'rectify',
    title: 'Request data correction',
    law: 'Right to rectification (GDPR Art. 16)',
    phrase: 'rectify or correct your personal data',
    icon: 'create-outline',
  },
  {
    kind: 'erase',
    title: 'Request account erasure',
    law: 'Right to be forgotten (GDPR Art. 17)',
    phrase: 'erase your account and personal data',
    icon: 'trash-outline',
  },
];

/**
 * The second entry is the name of a colour in the surface colours, not a colour value, so the dot
 * follows the current theme.
 */
const STATUS: Record<string, [label: string, color: 'warning' | 'accent' | 'success' | 'danger']> = {
  pending: ['Pending', 'warning'],
  in_progress: ['In progress', 'accent'],
  completed: ['Completed', 'success'],
  rejected: ['Rejected', 'danger'],
};

/** Requests about one's own data, which people answer, and what became of the latest. */
export function DataRights() {
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const recent = useLoad(['data-requests'], () => listMyDsars(me), { enabled: !!me });
  const { write } = useWrite();
  const withId = useNewId();

  const submit = async (kind: Kind) => {
    // The id is obtained through withId under the kind and passed to fileDsar, so the request
    // carries an id chosen on this side. The whole call is wrapped in a function because write is
    // what starts it.
    const file = () => withId(kind, (id) => fileDsar(me, kind, id));
    if (await write('Could not submit', file, { key: kind, reload: recent }))
      showAlert('Submitted', 'You can track progress on this screen.');
  };
  // Nothing is sent from here; the request is filed only by the Submit button, and Cancel has no
  // handler. Erasure alone gets the destructive style, matching its row.
  const requestDsar = (kind: Kind, phrase: string) =>
    showAlert('Confirm request', `We'll ${phrase}. Compliance team usually responds within 30 days.`, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Submit',
        style: kind === 'erase' ? 'destructive' : 'default',
        onPress: () => submit(kind),
      },
    ]);

  return (
    <Section title="MY DATA RIGHTS">
      {KINDS.map(({ kind, title, law, phrase, icon }) => (
        <Row
          key={kind}
          title={title}
          subtitle={law}
          icon={icon}
          destructive={kind === 'erase'}
          onPress={() => requestDsar(kind, phrase)}
        />
      ))}
      <Loaded load={recent} failure="Could not load your requests">
        {(requests) =>
          requests.length > 0 && (
            <View style={styles.recent}>
              <Text style={[styles.heading, { color: colors.muted }]}>Recent requests</Text>
              {requests.map(({ id, kind, status, requested_at }) => {
                // A status missing from the table is shown as it is, in the warning colour:
                // 'completed' gives "Completed" in success, while an unlisted 'on_hold' would read
                // "on_hold". The row therefore never lacks a label or a colour.
                const [label, color] = STATUS[status] ?? [status, 'warning'];
                return (
                  <View key={id} style={styles.request}>
                    <View style={[styles.dot, { backgroundColor: colors[color] }]} />
                    <Text style={[styles.what, { color: colors.text }]}>
                      {kind.charAt(0).toUpperCase() + kind.slice(1)} ·{' '}
                      {formatCalendarDate(new Date(requested_at))}
                    </Text>
                    <Text style={[type.small, { color: colors.muted }]}>{label}</Text>
                  </View>
                );
              })}
            </View>
          )
        }
      </Loaded>
    </Section>
  );
}

/**
 * The text takes the free width, so the status label sits at the end of the line. The dot's colour
 * is set inline because it depends on the request.
 */
const styles = StyleSheet.create({
  recent: { padding: space.l, gap: space.s },
  heading: { ...type.small, fontWeight: '600' },
  request: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  dot: { width: 8, height: 8, borderRadius: radius.full },
  what: { ...type.body, flex: 1 },
});
