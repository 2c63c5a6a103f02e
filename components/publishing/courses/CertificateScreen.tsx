/*
 * Shows a course certificate and lets its viewer copy a link to it or return to the course. The id
 * from the route leads to the certificate, whose own ids then lead to the names of learner and
 * teacher. Everything is gathered into one flat object before anything is drawn, so the
 * certificate itself does no loading and gets finished text.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { LinearGradient } from 'expo-linear-gradient';
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Page } from '@/components/publishing/Page';
import { Button } from '@/components/ui/Button';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { radius, space, theme, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate } from '@/lib/time/time';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import { getCertificate } from '@/queries/publishing/courses';

const NOT_FOUND = {
  icon: 'ribbon-outline',
  title: 'Certificate not found',
  body: 'Certificates can only be opened by the learner and the teacher.',
} as const;

const nameOf = (person?: UserBrief) =>
  person?.display_name || (person?.username ? `@${person.username}` : 'A Vantiro member');

/**
 * Runs in two steps, since the people can't be looked up before the certificate has given their
 * ids. No certificate gives null instead of an error, which keeps "not found" apart from a failed
 * load.
 */
async function readCertificate(id: string) {
  const certificate = await getCertificate(id);
  if (!certificate) return null;
  const { user_id, courses: course } = certificate;
  // The joined course can be null. Then just the learner is looked up, the title falls back to "A
  // course" and the teacher is null, which leaves out the "Taught by" line.
  const people = await getUsersByIds(course ? [user_id, course.instructor_id] : [user_id]);
  // The spread comes first so that the names worked out here win over fields of the same name in
  // the row.
  return {
    ...certificate,
    title: course?.title ?? 'A course',
    learner: nameOf(people[user_id]),
    teacher: course ? nameOf(people[course.instructor_id]) : null,
  };
}

export function CertificateScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const router = useRouter();
  // The id is in the key, so each certificate is loaded and kept under its own entry.
  const load = useLoad(['certificate', id], () => readCertificate(id));
  // The way back uses `dismissTo`, which returns to the course if it is already in the stack and
  // so doesn't pile a second copy on top. It relies on the certificate's own `course_id`, which
  // doesn't need the joined course.
  return (
    <Screen>
      <Stack.Screen options={{ title: 'Certificate' }} />
      <Loaded load={load} failure="Could not open the certificate" missing={NOT_FOUND}>
        {(certificate) => (
          <Page>
            <Certificate {...certificate} />
            <Button
              label="Copy certificate link"
              icon="link-outline"
              kind="secondary"
              onPress={() => copyAppLink(`/courses/certificate/${id}`)}
            />
            <Words kind="caption" center>
              Only you and the teacher can open this link.
            </Words>
            <Button
              label="Back to the course"
              onPress={() => router.dismissTo(`/courses/${certificate.course_id}`)}
            />
          </Page>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The certificate number is the first eight characters of the id in capitals, so "3fa85f64-57…"
 * reads "3FA85F64". It is for reading only: the copied link carries the whole id.
 */
function Certificate(props: {
  id: string;
  title: string;
  learner: string;
  teacher: string | null;
  issued_at: string;
}) {
  const { id, title, learner, teacher, issued_at } = props;
  const colors = useSurfaceColors();
  // The gradient is seen only as a border: the paper lies on top and leaves a rim as wide as the
  // frame's padding. The paper therefore needs an opaque colour in both schemes.
  return (
    <LinearGradient
      colors={theme.gradientColors}
      start={theme.gradientStart}
      end={theme.gradientEnd}
      style={styles.frame}
    >
      <View style={[styles.paper, { backgroundColor: colors.dark ? PAPER.dark : PAPER.light }]}>
        <Ionicons name="ribbon" size={48} color={colors.accent} />
        <Words kind="caption" tone="accent" center style={styles.kind}>
          CERTIFICATE OF COMPLETION
        </Words>
        <Words tone="muted">This certifies that</Words>
        <Words kind="large" center style={styles.learner}>
          {learner}
        </Words>
        <Words tone="muted">has completed the course</Words>
        <Words kind="heading" center>
          {title}
        </Words>
        {!!teacher && (
          <Words center>
            Taught by <Text style={styles.strong}>{teacher}</Text>
          </Words>
        )}
        <View style={[styles.foot, { borderTopColor: colors.dark ? colors.border : colors.tint }]}>
          <View>
            <Words kind="caption" style={styles.label}>
              Date
            </Words>
            <Words kind="title">{formatCalendarDate(new Date(issued_at))}</Words>
          </View>
          <View style={styles.right}>
            <Words kind="caption" style={styles.label}>
              Certificate no.
            </Words>
            <Words kind="title">{id.slice(0, 8).toUpperCase()}</Words>
          </View>
        </View>
        <Words kind="caption">Vantiro Courses</Words>
      </View>
    </LinearGradient>
  );
}

/** A document has a paper of its own, not the colour of the app's cards. */
const PAPER = { light: '#FFFDF7', dark: '#14142A' };

/**
 * The paper's radius is the frame's less the padding, which keeps the rim equally wide around the
 * corners. Change `space.xs` in both places or in neither.
 */
const styles = StyleSheet.create({
  frame: { width: '100%', maxWidth: 560, alignSelf: 'center', padding: space.xs, borderRadius: radius.l },
  paper: { alignItems: 'center', gap: space.s, padding: space.xl, borderRadius: radius.l - space.xs },
  kind: { fontWeight: '800', letterSpacing: 2, marginBottom: space.m },
  learner: { fontSize: 28, lineHeight: 36 },
  strong: { fontWeight: '700' },
  foot: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    justifyContent: 'space-between',
    borderTopWidth: 1,
    marginTop: space.l,
    paddingVertical: space.l,
  },
  label: { textTransform: 'uppercase' },
  right: { alignItems: 'flex-end' },
});
