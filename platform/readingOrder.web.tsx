import type { ComponentProps, ComponentRef } from 'react';
import { View } from 'react-native';

// A list that hands its rows on leaves them in the page in any order, and that is the order in which Tab and a screen
// reader meet them.

const SETTLED_MS = 150;

export function ListCell({ index, ...props }: ComponentProps<typeof View> & { index: number }) {
  const place = { dataSet: { place: index } };
  return <View {...props} {...place} />;
}

type Parent = HTMLElement & { moveBefore?: (node: Node, before: Node | null) => void };

function sortCells(around: HTMLElement) {
  const cells = [...around.querySelectorAll<HTMLElement>('[data-place]')];
  const sorted = cells.toSorted((a, b) => Number(a.dataset.place) - Number(b.dataset.place));
  const parent: Parent | null | undefined = cells[0]?.parentElement;
  if (!parent || sorted.every((cell, at) => cell === cells[at])) return;
  const focused = document.activeElement;
  // Moving keeps what a row is doing; inserting, in older browsers, takes its focus away.
  const move = (parent.moveBefore ?? parent.insertBefore).bind(parent);
  let next: Node | null = null;
  for (const cell of sorted.reverse()) {
    if (cell.nextSibling !== next) move(cell, next);
    next = cell;
  }
  if (focused instanceof HTMLElement && focused !== document.activeElement)
    focused.focus({ preventScroll: true });
}

export function keepReadingOrder(around: ComponentRef<typeof View> | null): (() => void) | undefined {
  if (!(around instanceof HTMLElement)) return undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const observer = new MutationObserver(() => {
    timer ??= setTimeout(() => {
      timer = undefined;
      sortCells(around);
    }, SETTLED_MS);
  });
  observer.observe(around, { subtree: true, childList: true, attributeFilter: ['data-place'] });
  return () => {
    clearTimeout(timer);
    observer.disconnect();
  };
}
