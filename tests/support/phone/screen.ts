/*
 * Plays the native half of React Native's renderer without drawing anything. The script builds and
 * clones view nodes through `renderer` and commits a tree with `completeRoot`, upon which `show`
 * indexes it by tag and later has `place` work out rough sizes. Events go back through the handler
 * that the script registers, while `dom` answers questions about ancestry and size from the same
 * maps. A clone replaces a view under the same tag, so lookups go by tag, not by object.
 */
import { idle, type Native } from './native.ts';

/** What the renderer asks the phone to show. */
export interface View {
  tag: number;
  type: string;
  props: Record<string, Native>;
  /** The renderer's name for it, which events carry. */
  handle: Native;
  children: View[];
  REANIMATED_MAGIC_KEY: true;
}

export const SIZE = { width: 390, height: 844 };
const INSETS = { top: 24, bottom: 24, left: 0, right: 0 };
const ROW_HEIGHT = 60;

type Box = [x: number, y: number, width: number, height: number];

/** A screen without pixels: it keeps the tree of views, gives each a rough size, and sends what fingers do. */
export function createScreen() {
  const roots = new Map<number, View[]>();
  const documents = new Map<number, Native>();
  // Kept across commits, unlike the two maps below, so that `place` can tell whether a size has
  // changed.
  const boxes = new Map<number, Box>();
  let parents = new Map<number, View | null>();
  let shown = new Map<number, View>();
  let send: (handle: Native, event: string, payload: object) => void = () => {};

  const emit = (view: View, event: string, payload: object = {}) =>
    send(view.handle, event, { target: view.tag, ...payload });
  const boxOf = (view: View): Box => boxes.get(view.tag) ?? [0, 0, SIZE.width, ROW_HEIGHT];
  // New props are laid over the old ones: what they don't name stays.
  const copy = (view: View, children: View[], props: object = {}): View => ({
    ...view,
    children,
    props: { ...view.props, ...props },
  });

  function show(root: number, views: View[]) {
    roots.set(root, views);
    // Rebuilt from all roots, not just this one: removed views vanish, and those of other roots
    // stay.
    parents = new Map();
    shown = new Map();
    const visit = (list: View[], parent: View | null) => {
      for (const view of list) {
        parents.set(view.tag, parent);
        shown.set(view.tag, view);
        visit(view.children, view);
      }
    };
    for (const list of roots.values()) visit(list, null);
    // Layout events can make the script commit again, so they wait until this commit has returned.
    setTimeout(() => place(views, SIZE));
  }

  /** Whatever has no size of its own is as wide as its parent; rows are low, and what stretches is as high. */
  function place(views: View[], room: { width: number; height: number }) {
    for (const view of views) {
      const { width, height, flex, top, bottom } = view.props;
      // On the screen, 844 high, a view with `flex: 1` gets 844 and a plain row 60; in a box 40
      // high, both get 40.
      const fills = flex || (top === 0 && bottom === 0) || view.type.includes('Scroll');
      const box = {
        width: typeof width === 'number' ? width : room.width,
        height: typeof height === 'number' ? height : fills ? room.height : Math.min(room.height, ROW_HEIGHT),
      };
      // Without a box yet, the old sizes are undefined, so a first layout is always noticed. Later
      // an equal size sends nothing, which keeps commits and layouts from setting each other off
      // forever.
      const [, , oldWidth, oldHeight] = boxes.get(view.tag) ?? [];
      if (oldWidth !== box.width || oldHeight !== box.height) {
        boxes.set(view.tag, [0, 0, box.width, box.height]);
        if (view.props.onLayout) emit(view, 'topLayout', { layout: { x: 0, y: 0, ...box } });
        if (view.type === 'RNCSafeAreaProvider') {
          emit(view, 'topInsetsChange', { insets: INSETS, frame: { x: 0, y: 0, ...SIZE } });
        }
      }
      // A window has the whole screen, wherever it was opened.
      place(view.children, view.type.includes('Modal') ? SIZE : box);
    }
  }

  const renderer = idle({
    createNode: (tag: number, type: string, _root: number, props: object, handle: Native): View => ({
      tag,
      type,
      props: { ...props },
      handle,
      children: [],
      REANIMATED_MAGIC_KEY: true,
    }),
    cloneNode: (view: View) => copy(view, view.children),
    cloneNodeWithNewChildren: (view: View, children: View[] = []) => copy(view, children),
    cloneNodeWithNewProps: (view: View, props: object) => copy(view, view.children, props),
    // An array first means children, perhaps with props second. Otherwise the props come first and
    // the copy starts without children, for `appendChild` to fill.
    cloneNodeWithNewChildrenAndProps: (view: View, first: View[] | object, second?: object) =>
      Array.isArray(first) ? copy(view, first, second) : copy(view, [], first),
    createChildSet: () => [],
    appendChild: (view: View, child: View) => void view.children.push(child),
    appendChildToSet: (set: View[], child: View) => void set.push(child),
    completeRoot: show,
    registerEventHandler: (handler: typeof send) => {
      send = handler;
    },
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268435456,
    unstable_getCurrentEventPriority: () => 32,
  });

  const dom = idle({
    linkRootNode: (root: number, handle: Native) => {
      documents.set(root, handle);
      // Root 11 becomes -11; by the negative tag `getParentNode` knows the document, which has no
      // parent.
      return { tag: -root };
    },
    getParentNode: (view: View) =>
      view.tag < 0 ? null : (parents.get(view.tag)?.handle ?? documents.values().next().value),
    getChildNodes: (view: View) => shown.get(view.tag)?.children.map(({ handle }) => handle) ?? [],
    isConnected: (view: View) => shown.has(view.tag),
    getBoundingClientRect: boxOf,
    getScrollPosition: () => [0, 0],
    compareDocumentPosition: (a: View, b: View) => {
      const isAbove = (view: View, other: View) => {
        for (let at = parents.get(other.tag); at; at = parents.get(at.tag)) {
          if (at.tag === view.tag) return true;
        }
        return false;
      };
      // These are the DOM's bits: 20 says that b lies inside a and follows it (16 + 4), 10 that b
      // contains a and precedes it (8 + 2).
      return a.tag === b.tag ? 0 : isAbove(a, b) ? 20 : isAbove(b, a) ? 10 : 4;
    },
    measure: (view: View, done: (...box: number[]) => void) => done(...boxOf(view), 0, 0),
    measureInWindow: (view: View, done: (...box: number[]) => void) => done(...boxOf(view)),
    measureLayout: (view: View, _to: View, _fail: unknown, done: (...box: number[]) => void) =>
      done(...boxOf(view)),
  });

  return {
    renderer,
    dom,
    emit,
    views: () => [...shown.values()],
    parentOf: (view: View) => parents.get(view.tag),
  };
}
