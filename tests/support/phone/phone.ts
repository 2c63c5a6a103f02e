import { setTimeout as sleep } from 'node:timers/promises';
import { createContext, runInContext } from 'node:vm';
import type { Session } from '@supabase/supabase-js';
import { LEGAL_VERSION } from '../../../lib/legal/index.ts';
import type { loadGraphics } from './graphics.ts';
import { expoModules, GALLERY_PHOTO, reactNativeModules } from './modules.ts';
import { idle, type Native } from './native.ts';
import { createScreen, type View } from './screen.ts';

// Runs the app as a phone does: its own script, React Native's renderer, the phone's side of platform/. Behind them
// stands a phone without pixels or sensors. It finds what browsers forgive, and no fault of layout or of the system.

const ROOT = 11;
const PATIENCE_MS = 10_000;
const STEP_MS = 20;
const ABSENT =
  /^(EX|Expo|NativeUnimodules|SettingsManager|NativeAnimatedTurboModule|RedBox|LogBox|.*ObserverCxx)/;
/** Of the host, not of the app. */
const NOISE = /feature flag|devtools|version mismatch|multiple possible URI schemes|UI runtime bindings/;

/** The phone's JavaScript engine lacks what this removes. */
const WORLD = `(() => {
  for (const name of Object.getOwnPropertyNames(Intl)) {
    if (!/^(Collator|DateTimeFormat|NumberFormat|getCanonicalLocales)$/.test(name)) delete Intl[name];
  }
  delete Array.fromAsync;
  delete Promise.try;
  delete RegExp.escape;
  delete Uint8Array.fromBase64;
  delete Uint8Array.prototype.toBase64;
  for (const name of ['Atomics', 'SharedArrayBuffer', 'Temporal', 'WebAssembly']) delete globalThis[name];
  class EventEmitter {
    listeners = {};
    addListener(name, listener) {
      (this.listeners[name] ??= new Set()).add(listener);
      return { remove: () => this.listeners[name].delete(listener) };
    }
    removeListener(name, listener) { this.listeners[name]?.delete(listener); }
    removeAllListeners(name) { delete this.listeners[name]; }
  }
  class NativeModule extends EventEmitter {}
  class SharedObject extends EventEmitter { release() {} }
  class SharedRef extends SharedObject {}
  return { EventEmitter, NativeModule, SharedObject, SharedRef };
})()`;

/** A phone on which the app starts, with this session from an earlier start, perhaps because of a link. */
export async function openPhone(
  script: string,
  session?: Session,
  link: string | null = null,
  stored: Record<string, string> = {},
) {
  const faults: string[] = [];
  const world = createContext({});
  const app: Native = runInContext('globalThis', world);
  const screen = createScreen();
  const timers = new Set<NodeJS.Timeout>();
  const files = new Map<string, Uint8Array>();
  let isOpen = true;

  const timer =
    (start: typeof setTimeout | typeof setInterval) =>
    (work: (...given: unknown[]) => void, delay?: number, ...given: unknown[]) => {
      const made = start(() => isOpen && work(...given), delay);
      timers.add(made);
      return made;
    };
  const say = (...parts: Native[]) => {
    const text = parts.map((part) => part?.stack ?? String(part)).join(' ');
    if (!NOISE.test(text)) faults.push(text);
  };
  const callable = new Map<string, () => Native>();
  const tell = (event: string, body?: object) =>
    isOpen && callable.get('RCTDeviceEventEmitter')!().emit(event, body);

  const classes = runInContext(WORLD, world);
  const modules = reactNativeModules(app, screen.dom, link, tell);
  const expo = expoModules(app, classes, { ...storedBy(session), ...stored }, files);
  const module = (name: string) => {
    if (!(name in modules)) modules[name] = ABSENT.test(name) ? null : idle({ getConstants: () => ({}) });
    return modules[name];
  };
  Object.assign(app, {
    queueMicrotask,
    TextEncoder,
    TextDecoder,
    atob,
    btoa,
    setTimeout: timer(setTimeout),
    setInterval: timer(setInterval),
    setImmediate: (work: () => void) => app.setTimeout(work),
    requestAnimationFrame: (draw: (now: number) => void) => app.setTimeout(() => draw(performance.now()), 16),
    clearTimeout,
    clearInterval,
    clearImmediate: clearTimeout,
    cancelAnimationFrame: clearTimeout,
    console: idle({ warn: say, error: say }),
    HermesInternal: idle({ hasPromise: () => true, getRuntimeProperties: () => ({}) }),
    nativeModuleProxy: new Proxy(
      {},
      { get: (_, name) => (typeof name === 'string' ? module(name) : undefined) },
    ),
    __turboModuleProxy: module,
    __nativeComponentRegistry__hasComponent: (name: string) => name !== 'DebuggingOverlay',
    nativeFabricUIManager: screen.renderer,
    RN$Bridgeless: true,
    // How a phone describes views that have no description in the script, such as a call's picture.
    RN$LegacyInterop_UIManager_getConstants: () => ({ ViewManagerNames: [], LazyViewManagersEnabled: true }),
    RN$LegacyInterop_UIManager_getDefaultEventTypes: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: (name: string) =>
      name === 'RTCVideoView' ? { NativeProps: { streamURL: 'String' } } : null,
    RN$registerCallableModule: (name: string, get: () => Native) => callable.set(name, get),
    RN$handleException: (error: Error) => {
      say(error);
      return true;
    },
    expo: {
      ...classes,
      modules: expo,
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    },
  });

  runInContext(script.replace(/^\/\/# source.*$/gm, ''), world, { filename: 'app.js' });
  /** What a module of the app exports, by the end of its path. */
  const required = (path: string) => {
    const id = script.match(
      new RegExp(`\\},(\\d+),\\[[\\d,]*\\],"[^"]*${path.replaceAll('.', '\\.')}"\\)`),
    )?.[1];
    return app.__r(Number(id));
  };
  // Its notices would lie over the screens.
  required('react-native/Libraries/LogBox/LogBox.js').default.ignoreAllLogs();
  callable.get('AppRegistry')!().runApplication('main', { rootTag: ROOT });

  const textOf = (view: View): string =>
    view.type === 'RCTRawText' ? view.props.text : view.children.map(textOf).join('');
  /** On the screen in front, and in what lies over it. */
  const find = (name: string) => {
    const views = screen.views();
    const front = Math.max(
      0,
      views.findLastIndex(({ type }) => type === 'RNSScreen'),
    );
    return views
      .slice(front)
      .findLast(
        (view) =>
          view.props.accessibilityLabel === name ||
          view.props.placeholder === name ||
          (view.type === 'RCTText' && textOf(view).trim() === name),
      );
  };
  /** What has this label, placeholder or text, as soon as it is there. */
  async function appear(name: string): Promise<View> {
    for (let waited = 0; waited < PATIENCE_MS; waited += STEP_MS) {
      const view = find(name);
      if (view) return view;
      await sleep(STEP_MS);
    }
    throw new Error(`There is no "${name}". The screen says: ${texts().join(' | ')}`);
  }
  const texts = () => screen.views().flatMap((view) => (view.type === 'RCTText' ? [textOf(view)] : []));

  /** One finger comes down on a view at the first point, goes through the others, and is lifted after `hold`. */
  async function touch(view: View, way: [x: number, y: number][], hold = 0) {
    const send = (event: string, [x, y]: [number, number], isDown: boolean) => {
      const place = { pageX: x, pageY: y, locationX: x, locationY: y };
      const finger = { identifier: 0, target: view.tag, ...place, timestamp: performance.now() };
      screen.emit(view, event, { ...finger, touches: isDown ? [finger] : [], changedTouches: [finger] });
    };
    for (const [index, point] of way.entries()) send(index ? 'topTouchMove' : 'topTouchStart', point, true);
    await sleep(hold);
    send('topTouchEnd', way.at(-1)!, false);
  }

  return {
    /** Errors and warnings of the app, React and React Native. */
    faults,
    router: required('expo-router/build/imperative-api.js').router as typeof import('expo-router').router,
    sees: (text: string) => texts().some((shown) => shown.includes(text)),
    screens: () => screen.views().filter(({ type }) => type === 'RNSScreen').length,
    /** Texts that stand outside of a text element: a phone ends the app for them. */
    strayTexts: () =>
      screen
        .views()
        .filter((view) => view.type === 'RCTRawText' && !screen.parentOf(view)?.type.endsWith('Text'))
        .map(textOf),
    /** Presses what has this label or text, for as long as `hold` says. */
    press: async (name: string, hold = 0) => touch(await appear(name), [[9, 9]], hold),
    /** Moves a finger over what has this label; the points count from its corner. */
    drag: async (name: string, ...way: [x: number, y: number][]) => touch(await appear(name), way),
    putInGallery: (png: Uint8Array) => void files.set(GALLERY_PHOTO, png),
    /** Gives the phone its drawing library. The answer tells what the first drawing view with this label shows. */
    installGraphics({ Skia, png }: Awaited<ReturnType<typeof loadGraphics>>) {
      const pictures = new Map<string, Native>();
      app.SkiaApi = Skia;
      app.SkiaViewApi = idle({
        setJsiProperty: (id: number, _name: string, picture: Native) => pictures.set(String(id), picture),
      });
      return async (name: string) => {
        const { nativeID, width, height } = (await appear(name)).children[0]!.props;
        return png(width, height, (canvas) => canvas.drawPicture(pictures.get(nativeID)));
      };
    },
    async write(field: string, text: string) {
      screen.emit(await appear(field), 'topChange', { text, eventCount: 1 });
    },
    /** From now on the phone knows its owner when it asks, or no longer. */
    showFinger(success = true) {
      expo.ExpoLocalAuthentication.authenticateAsync = async () => ({ success });
    },
    /** A tap on a notification that carries this. */
    tapNotification(data: object) {
      const notification = {
        date: Date.now(),
        request: { identifier: crypto.randomUUID(), content: { data } },
      };
      for (const listener of expo.ExpoNotificationsEmitter.listeners.onDidReceiveNotificationResponse)
        listener({ notification });
    },
    /** The app goes to the background, or comes to the front. */
    turn: (state: 'background' | 'active') => tell('appStateDidChange', { app_state: state }),
    back: () => tell('hardwareBackPress'),
    /** A link that another app hands over. */
    openLink: (url: string) => tell('url', { url }),
    close() {
      isOpen = false;
      for (const timer of timers) clearTimeout(timer);
    },
  };
}

/** What an earlier start of the app left on the phone. */
function storedBy(session?: Session): Record<string, string> {
  const stored: Record<string, string> = { 'tolvek:onboarded': '1' };
  if (!session) return stored;
  return {
    ...stored,
    'sb-127-auth-token': JSON.stringify(session),
    [`zelko:privacySetup:v1:${session.user.id}`]: '1',
    [`zelko:terms:${session.user.id}`]: LEGAL_VERSION,
    'zelko:pageTips:off': '1',
    'zelko:whatsNew:seenBuild': '1000000',
  };
}
