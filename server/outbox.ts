import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createTransport } from 'nodemailer';

interface Letter {
  kind: 'mail' | 'sms';
  to: string;
  subject?: string;
  text: string;
}

export interface Outbox {
  send(letter: Letter): Promise<void>;
  /** What was sent since the start, oldest first; tests read their codes here. */
  sent: Letter[];
  /** Whether letters leave this machine, so that nobody may be flooded with them. */
  delivers: boolean;
}

const KEPT = 200;

/**
 * Sends mails through the server in `SMTP_URL` (`smtp://user:password@host:587`). Without one, and for every
 * text message, the letter is written to `folder` and to the console, where whoever runs the app finds it.
 */
export function createOutbox(folder?: string, log: (line: string) => void = console.log): Outbox {
  const { SMTP_URL, SMTP_FROM = 'Vantiro <no-reply@localhost>' } = process.env;
  const post = SMTP_URL ? createTransport(SMTP_URL) : null;
  const sent: Letter[] = [];
  return {
    sent,
    delivers: !!post,
    async send(letter) {
      sent.push(letter);
      if (sent.length > KEPT) sent.shift();
      const { kind, to, subject, text } = letter;
      if (kind === 'mail' && post) {
        await post.sendMail({ from: SMTP_FROM, to, subject, text });
        return;
      }
      log(
        `${kind === 'mail' ? 'Mail' : 'SMS'} to ${to}${subject ? `: ${subject}` : ''}\n  ${text.replaceAll('\n', '\n  ')}`,
      );
      if (!folder) return;
      mkdirSync(folder, { recursive: true });
      const name = `${new Date().toISOString().replaceAll(':', '-')} ${to.replace(/[^\w.@+-]/g, '_')}.txt`;
      writeFileSync(join(folder, name), `To: ${to}\n${subject ? `Subject: ${subject}\n` : ''}\n${text}\n`);
    },
  };
}
