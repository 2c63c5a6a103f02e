/*
 * Runs one attempt at a course's final quiz: choosing answers, sending them for marking and
 * showing the outcome. The attempt has two phases, told apart by whether a result is held. Before
 * marking, choices can be changed and the bar waits until every question is answered; afterwards
 * the answers are locked and coloured from the returned key. Trying again clears both result and
 * choices. People who aren't enrolled can read the questions but not answer them.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Page, PageBar, ParentName, WideButton } from '@/components/publishing/Page';
import { Card } from '@/components/ui/display/Card';
import { Notice } from '@/components/ui/display/Notice';
import { useTone } from '@/components/ui/display/tones';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import type { IconName } from '@/lib/look/icons';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { getCourse, getEnrollment } from '@/queries/publishing/courses';
import { getQuizForLearner, type QuizResult, submitQuiz } from '@/queries/publishing/quizzes';

const NO_QUIZ = {
  icon: 'help-circle-outline',
  title: 'No quiz for this course',
  body: "The teacher hasn't added any questions yet.",
} as const;

/**
 * The three reads need only the two ids, so they run together. Without a course or a quiz the
 * result is empty and the `NO_QUIZ` words apply; a missing enrolment merely makes the attempt
 * read-only.
 */
async function readQuiz(courseId: string, me: string) {
  const [course, quiz, enrollment] = await Promise.all([
    getCourse(courseId),
    getQuizForLearner(courseId),
    getEnrollment(courseId, me),
  ]);
  return course && quiz && { course, quiz, isEnrolled: !!enrollment, isTeacher: course.instructor_id === me };
}
type QuizData = NonNullable<Awaited<ReturnType<typeof readQuiz>>>;

/** The final quiz of a course. The backend marks it, and only then tells the right answers. */
export function QuizScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  const me = useMyUserId()!;
  const load = useLoadOnce(['quiz', id], () => readQuiz(id, me));
  // The title has three cases: "Quiz" when the read came back null, "Final quiz" while it is still
  // undefined, and the quiz's own title once loaded. An empty title also falls back to "Final
  // quiz".
  return (
    <Screen>
      <Stack.Screen
        options={{ title: load.data === null ? 'Quiz' : load.data?.quiz.title || 'Final quiz' }}
      />
      <Loaded load={load} failure="Could not load the quiz" missing={NO_QUIZ}>
        {(data) => <Attempt {...data} />}
      </Loaded>
    </Screen>
  );
}

function Attempt({ course, quiz, isEnrolled, isTeacher }: QuizData) {
  const router = useRouter();
  const goBack = () => leave(`/courses/${course.id}`);
  const { write, busy } = useWrite();
  // Maps a question's id to the index of the chosen option; a question without an entry is
  // unanswered.
  const [chosen, setChosen] = useState<Record<string, number>>({});
  // Undefined while the attempt is open. Once set it locks the answers, reveals the key and
  // changes the buttons.
  const [result, setResult] = useState<QuizResult>();
  const { questions } = quiz;
  // Follows question order, not the order of tapping. Unanswered questions drop out, while option
  // 0 is kept because `??` replaces only null and undefined. Choices of 0, none and 2 give [0, 2].
  const answers = questions.flatMap(({ id }) => chosen[id] ?? []);
  // Must hold before sending: the answers carry no question ids, so a gap would shift the later
  // ones onto the wrong questions.
  const isComplete = answers.length === questions.length;
  const certificate = result?.finish.certificate_id;

  // A failed write leaves the result undefined, so the choices stay and can be sent again.
  async function submit() {
    setResult((await write('Could not mark your answers', () => submitQuiz(course.id, answers)))?.value);
  }

  // Clearing the result also changes the page's key, which remounts it at the top for the new
  // attempt.
  function retry() {
    setResult(undefined);
    setChosen({});
  }

  // `isRight` stays undefined until there is a result. The key is then read by question position,
  // matching the order in which the answers were sent. After marking, a pass leads back to the
  // course and a fail to `retry`, with the certificate button added if one was issued.
  return (
    <>
      {/* The marks and a new attempt begin at the top, where the result stands. */}
      <Page key={String(!!result)}>
        <ParentName name={course.title} />
        <Words kind="muted">{`${countOf(questions.length, 'question')} · you need ${quiz.passScore}% to pass`}</Words>
        {!isEnrolled && (
          <Notice
            text={
              isTeacher
                ? 'This is a preview — learners answer these questions.'
                : 'Join the course to take the quiz.'
            }
          />
        )}
        {result && <Outcome result={result} />}
        {questions.map(({ id, prompt, options }, number) => (
          <Card key={id}>
            <Words kind="title">{`${number + 1}. ${prompt}`}</Words>
            {options.map((text, index) => (
              <Answer
                key={index}
                text={text}
                chosen={chosen[id] === index}
                isRight={result && result.key[number] === index}
                disabled={!isEnrolled || !!result || busy}
                onPress={() => setChosen((all) => ({ ...all, [id]: index }))}
              />
            ))}
          </Card>
        ))}
      </Page>
      <PageBar>
        {!!certificate && (
          <WideButton
            label="See certificate"
            icon="ribbon-outline"
            onPress={() => router.replace(`/courses/certificate/${certificate}`)}
          />
        )}
        {result ? (
          <WideButton
            label={result.passed ? 'Back to course' : 'Try again'}
            kind={certificate ? 'secondary' : 'primary'}
            onPress={result.passed ? goBack : retry}
          />
        ) : isEnrolled ? (
          <WideButton
            label={isComplete ? 'Check my answers' : `Answer all ${questions.length} questions`}
            disabled={!isComplete}
            busy={busy}
            onPress={submit}
          />
        ) : (
          <WideButton label="Back to course" kind="secondary" onPress={goBack} />
        )}
      </PageBar>
    </>
  );
}

function Outcome({ result }: { result: QuizResult }) {
  const { passed, score, correct, total, pass_score, finish } = result;
  const { color, ground } = useTone(passed ? 'success' : 'danger');
  // Passing doesn't by itself complete the course: if lessons remain, the counts in `finish` tell
  // how many are done. The live region lets a screen reader announce the outcome when it appears.
  return (
    <View accessibilityLiveRegion="polite" style={[styles.outcome, { backgroundColor: ground }]}>
      <Ionicons name={passed ? 'trophy' : 'refresh-circle'} size={36} color={color} />
      <Words style={styles.score}>{score}%</Words>
      <Words
        center
      >{`${correct} of ${total} right. ${passed ? 'You passed!' : `You need ${pass_score}% to pass — have another go.`}`}</Words>
      {passed && !finish.completed && (
        <Words
          center
        >{`Finish the remaining lessons (${finish.lessons_done} of ${finish.lessons_total} done) to get your certificate.`}</Words>
      )}
    </View>
  );
}

/** `isRight` is unknown until the attempt has been marked. */
function Answer(props: {
  text: string;
  chosen: boolean;
  isRight?: boolean;
  disabled: boolean;
  onPress: () => void;
}) {
  const { text, chosen, isRight, disabled, onPress } = props;
  const colors = useSurfaceColors();
  // True only before marking; afterwards a chosen option is shown as right or wrong instead.
  const isPicked = chosen && isRight === undefined;
  // The order of cases matters. The right answer is marked whether or not it was chosen, so
  // choosing option 1 when the key is 2 shows a cross on 1 and a tick on 2. An option that matches
  // no case has no colour, and the border and icon below fall back to their neutral ones.
  const [icon, color]: [IconName, string?] = isRight
    ? ['checkmark-circle', colors.success]
    : isPicked
      ? ['radio-button-on', colors.accent]
      : chosen
        ? ['close-circle', colors.danger]
        : ['radio-button-off'];
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={isRight ? `${text}, the right answer` : text}
      aria-checked={chosen}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.answer,
        { borderColor: color ?? colors.border },
        isPicked && { backgroundColor: colors.tint },
      ]}
    >
      <Ionicons name={icon} size={22} color={color ?? colors.faint} />
      <Words style={styles.answerText}>{text}</Words>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  outcome: { alignItems: 'center', gap: space.xs, padding: space.l, borderRadius: radius.m },
  score: { fontSize: 40, lineHeight: 48, fontWeight: '800' },
  answer: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    padding: space.m,
    borderWidth: 1,
    borderRadius: radius.m,
  },
  answerText: { flex: 1 },
});
