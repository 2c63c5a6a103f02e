import { shortTimerText } from '@/lib/chat/disappearing';

type MetaSpacerInfo = {
  time: string;
  editedText?: string | null;
  readTimer?: { seconds: number } | null;
  important?: boolean;
  bookmarked?: boolean;
  starred?: boolean;
  ticks?: 'sent' | 'read' | null;
};

const NO_BREAK = '\u00A0';
const FIGURE = '\u2007';
const mask = (text: string) => text.replace(/./gs, (char) => (/\s/.test(char) ? NO_BREAK : FIGURE));

/**
 * Blanks as wide as the meta row. Appended to a text, they keep its last line clear of the row; only the
 * first blank may break, so that the rest moves to a new line together.
 */
export function metaSpacerText(info: MetaSpacerInfo): string {
  const marks = [info.important, info.bookmarked, info.starred].filter(Boolean).length;
  return [
    ` ${NO_BREAK}${NO_BREAK}`,
    `${FIGURE}${FIGURE}${NO_BREAK}`.repeat(marks),
    info.readTimer
      ? `${FIGURE}${FIGURE}${mask(shortTimerText(info.readTimer.seconds))}${FIGURE}${NO_BREAK}`
      : '',
    `${mask(info.time)}${FIGURE}`,
    info.editedText ? `${mask(info.editedText)}${FIGURE}` : '',
    info.ticks ? `${NO_BREAK}${FIGURE}${FIGURE}${NO_BREAK}` : '',
  ].join('');
}
