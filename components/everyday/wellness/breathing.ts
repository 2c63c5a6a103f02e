/**
 * Breathing patterns as lists of timed phases, and a function that finds the place in one after a
 * number of seconds. No clock runs here: `breathAt` works from its arguments alone, so a caller
 * can ask again at each tick. A pattern repeats from its first phase once the seconds of its
 * phases are used up.
 */
export const RESTING_SCALE = 0.55;

interface Phase {
  label: string;
  seconds: number;
  /** The circle's size at the end of the phase. */
  scale: number;
}

export interface BreathingPattern {
  key: string;
  name: string;
  about: string;
  phases: Phase[];
}

const breatheIn = (seconds: number): Phase => ({ label: 'Breathe in', seconds, scale: 1 });
const breatheOut = (seconds: number): Phase => ({ label: 'Breathe out', seconds, scale: RESTING_SCALE });
const hold = (seconds: number, scale: number): Phase => ({ label: 'Hold', seconds, scale });

export const PATTERNS: BreathingPattern[] = [
  {
    key: 'calm',
    name: 'Calm',
    about: 'Breathe in for 4, out for 6. Slows you down.',
    phases: [breatheIn(4), breatheOut(6)],
  },
  {
    key: 'box',
    name: 'Box',
    about: 'In 4, hold 4, out 4, hold 4. Steady and focused.',
    phases: [breatheIn(4), hold(4, 1), breatheOut(4), hold(4, RESTING_SCALE)],
  },
  {
    key: '478',
    name: '4-7-8',
    about: 'In 4, hold 7, out 8. Helps you wind down for sleep.',
    phases: [breatheIn(4), hold(7, 1), breatheOut(8)],
  },
];

/** Where a session is after so many seconds. `step` counts the phases from its start. */
export function breathAt({ phases }: BreathingPattern, elapsed: number) {
  const cycle = phases.reduce((sum, { seconds }) => sum + seconds, 0);
  let into = elapsed % cycle;
  let index = 0;
  // Takes off whole phases until the rest falls inside one. Box at 12.5 loses 4 three times,
  // leaving 0.5 in the last hold: countdown 4, step 3.
  while (index < phases.length - 1 && into >= phases[index]!.seconds) into -= phases[index++]!.seconds;
  const phase = phases[index]!;
  return {
    phase,
    countdown: Math.ceil(phase.seconds - into),
    step: Math.floor(elapsed / cycle) * phases.length + index,
  };
}
