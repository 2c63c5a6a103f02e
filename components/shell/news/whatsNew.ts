import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { WHATS_NEW, type WhatsNewCard, type WhatsNewRelease } from '@/components/shell/news/whatsNewCards';
import { within } from '@/lib/async/within';
import { APP_BUILD } from '@/lib/device/appVersion';
import { phoneNotes } from '@/lib/user/notes';
import { getCurrentUser } from '@/lib/user/session';
import { hasFinishedTour } from '@/queries/people/users';

export interface WhatsNewContent {
  /** The newest build that the cards are from. */
  build: number;
  cards: WhatsNewCard[];
  /** Came up after an update, rather than on the user's wish. */
  auto: boolean;
}

const SEEN_KEY = 'zelko:whatsNew:seenBuild';
const MOST_CARDS = 8;
const PATIENCE = 6_000;

/** What came after a build, newest first. */
export function cardsAfter(
  seen: number,
  build = APP_BUILD,
  releases = WHATS_NEW,
): Omit<WhatsNewContent, 'auto'> | null {
  const news = releases
    .filter((release) => release.build > seen && release.build <= build)
    .sort((a, b) => b.build - a.build);
  const cards = news.flatMap((release) => release.cards).slice(0, MOST_CARDS);
  return news[0] && cards.length ? { build: news[0].build, cards } : null;
}

export function latestWhatsNew(): WhatsNewRelease | null {
  return WHATS_NEW.find((release) => release.build <= APP_BUILD) ?? null;
}

async function readSeen(): Promise<number> {
  const seen = Number(await phoneNotes.read(SEEN_KEY));
  return Number.isFinite(seen) ? seen : 0;
}

const showing = createStore<WhatsNewContent | null>(() => null);

export const whatsNew = {
  /** The cards to show after an update. What a new phone or a new account never missed is passed over. */
  async due(): Promise<WhatsNewContent | null> {
    const seen = await readSeen();
    if (seen >= APP_BUILD) return null;
    const content = cardsAfter(seen || APP_BUILD - 1);
    if (content) {
      const { data } = await getCurrentUser();
      const finished = data.user && (await within(PATIENCE, hasFinishedTour(data.user.id)));
      if (finished) return { ...content, auto: true };
      // Not known: the cards get another chance when the app next starts.
      if (finished === null) return null;
    }
    await whatsNew.markSeen();
    return null;
  },
  async markSeen(): Promise<void> {
    if ((await readSeen()) < APP_BUILD) await phoneNotes.write(SEEN_KEY, String(APP_BUILD));
  },
  show(content: WhatsNewContent): void {
    showing.setState(content, true);
    whatsNew.markSeen();
  },
  /** Shows the newest cards on the user's wish; `false` when there are none. */
  open(): boolean {
    const release = latestWhatsNew();
    if (release) whatsNew.show({ ...release, auto: false });
    return release !== null;
  },
  dismiss(): void {
    showing.setState(null, true);
  },
};

export const useWhatsNew = () => useStore(showing);
