import type { FlashListRef } from '@shopify/flash-list';
import type { ChatStore } from '@/components/chat/open/chatStore';
import type { ChatItem } from './useChatItems';

/** Nearer than this to the newest end counts as being there. */
export const BOTTOM = 80;
/** The list's own promise ends before its glide does. */
const GLIDE_MS = 300;
const MOST_AIMS = 4;

type List = FlashListRef<ChatItem>;

const isAtEnd = (list: List) =>
  list.getChildContainerDimensions().height -
    list.getAbsoluteLastScrollOffset() -
    list.getWindowSize().height <
  BOTTOM;

function isInView(list: List, index: number): boolean {
  const row = list.getLayout(index);
  const top = list.getAbsoluteLastScrollOffset() - list.getFirstItemOffset();
  return !!row && row.y + row.height > top && row.y < top + list.getWindowSize().height;
}

/** Time alone isn't enough: a busy phone may not have drawn once in it. */
const afterGlide = () => new Promise((resolve) => setTimeout(() => requestAnimationFrame(resolve), GLIDE_MS));

/**
 * Takes the list to a row and sees that it arrives: a page that comes meanwhile moves every row, and a scroll
 * to the end that was already under way comes later than ours. `onTheWay` tells when the list must not follow its end.
 */
export function listCourse(
  chat: ChatStore,
  view: { list(): List | null; items(): ChatItem[]; onTheWay(isOnTheWay: boolean): void },
) {
  const indexOf = (id: string) => view.items().findIndex((item) => item.id === id);
  let current: object | null = null;
  let afterwards: (() => unknown) | null = null;
  let noteDrawn = () => {};
  /** Before that its rows have no places, and it is still on its own way to the newest one. */
  const drawn = new Promise<void>((resolve) => {
    noteDrawn = resolve;
  });

  /** Gives the function that tells whether this is still where the list is going. */
  function begin() {
    const mine = {};
    current = mine;
    view.onTheWay(true);
    return () => current === mine;
  }

  function stop() {
    if (!current) return;
    current = null;
    view.onTheWay(false);
    const list = view.list();
    if (list) chat.setState({ atBottom: isAtEnd(list) });
    afterwards?.();
    afterwards = null;
  }

  async function go(id: string, viewPosition: number, animated: boolean) {
    const isCurrent = begin();
    // The way there is reported late or not at all.
    chat.setState({ atBottom: false });
    await drawn;
    if (!isCurrent()) return;
    for (let aims = 0; aims < MOST_AIMS; aims++) {
      await view.list()?.scrollToIndex({ index: indexOf(id), viewPosition, animated: animated && !aims });
      await afterGlide();
      if (!isCurrent()) return;
      const list = view.list();
      if (!list || indexOf(id) < 0 || isInView(list, indexOf(id))) break;
    }
    stop();
  }

  return {
    noteDrawn,
    isOnTheWay: () => !!current,
    /** False when the row isn't in the list. */
    scrollTo(id: string, viewPosition: number, animated = true): boolean {
      if (indexOf(id) < 0 || !view.list()) return false;
      go(id, viewPosition, animated).catch(stop);
      return true;
    },
    /** The way begins with loading the row. */
    async prepare(load: () => Promise<unknown>) {
      const isCurrent = begin();
      await load();
      if (isCurrent()) stop();
    },
    /** For what moves the rows: on the way, the list doesn't keep its place. */
    onArrival(work: () => unknown) {
      if (current) afterwards = work;
      else work();
    },
    /** Whoever scrolls or sends has other plans. */
    stop,
  };
}
