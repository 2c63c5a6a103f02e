/*
 * Decides whether a sign-up form may be sent, and writes its birthday as one date string. The
 * checks run in a fixed order and stop at the first that fails, so the person sees one problem at
 * a time. The form itself is never changed.
 */
import { ageFromDob, MIN_AGE } from '@/components/account/auth/age';

export type SignUpForm = {
  username: string;
  email: string;
  password: string;
  confirmation: string;
  day: string;
  month: string;
  year: string;
  agreed: boolean;
};

type SignUpProblem = { title: string; text: string; underAge?: boolean };

/**
 * Padding gives month and day two digits: year '2001', month '3' and day '9' become '2001-03-09'.
 * Nothing is validated here, and the year goes in as typed.
 */
export const birthdayOf = ({ year, month, day }: Pick<SignUpForm, 'year' | 'month' | 'day'>) =>
  `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;

/** The first thing that keeps the form from being sent, in the words to show; `null` when it may go. */
export function signUpProblem(form: SignUpForm, now = new Date()): SignUpProblem | null {
  const username = form.username.trim();
  const age = ageFromDob(form.year, form.month, form.day, now);
  if (!form.email || !form.password || !form.confirmation) {
    return { title: 'Missing fields', text: 'Please fill in all fields.' };
  }
  // Must stay ahead of the comparison below, where `null` would count as 0 and be reported as
  // under age.
  if (age === null) {
    return { title: 'Date of birth', text: 'Please enter a valid date of birth (DD / MM / YYYY).' };
  }
  if (age < MIN_AGE) {
    return {
      title: 'You must be 18 or older',
      text: `Vantiro is only available to people aged ${MIN_AGE} and over.`,
      underAge: true,
    };
  }
  if (form.password !== form.confirmation) {
    return { title: 'Password mismatch', text: 'Passwords do not match.' };
  }
  if (form.password.length < 6) {
    return { title: 'Weak password', text: 'Password must be at least 6 characters.' };
  }
  // The username is optional: one that is empty after trimming skips the pattern. ' ana ' is
  // tested as 'ana' and passes, while 'a' is too short.
  if (username && !/^[\w.-]{2,30}$/.test(username)) {
    return {
      title: 'Invalid username',
      text: 'Use 2-30 letters, numbers, underscores, dots, or hyphens.',
    };
  }
  if (!form.agreed) {
    return {
      title: 'Terms and policies',
      text: 'To create an account, tick the box to agree to the Terms of Service, Privacy Policy, Community Guidelines, Suspension Policy and Disclaimer.',
    };
  }
  return null;
}
