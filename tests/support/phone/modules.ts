/*
 * Builds the two tables of native modules that the phone's script looks up by name, one for React
 * Native and one for Expo. Many entries give fixed answers, while sockets, HTTP requests and the
 * database do real work through Node. Results go back through promises and callbacks, except for
 * socket events, which go through `tell`. Each call starts with sockets or a database of its own,
 * but the map of files belongs to the caller.
 */
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { WebSocket } from 'ws';
import { fileSystem } from './files.ts';
import { idle, type Native } from './native.ts';
import { SIZE } from './screen.ts';

const constants = (values: object, more: object = {}) => idle({ getConstants: () => values, ...more });
const window = { ...SIZE, scale: 3, fontScale: 1, densityDpi: 480 };

/** React Native's side of the phone. `link` started the app, `tell` sends it an event. */
export function reactNativeModules(
  app: Native,
  dom: Native,
  link: string | null,
  tell: (event: string, body: object) => void,
): Record<string, Native> {
  // Keyed by the number that the app gives each socket, which is also how `tell` says whose event
  // it is.
  const sockets = new Map<number, WebSocket>();
  return {
    PlatformConstants: constants({ reactNativeVersion: {}, Version: 35, Release: '15', uiMode: 'normal' }),
    DeviceInfo: constants({ Dimensions: { window, screen: window }, isEdgeToEdge: true }),
    SourceCode: constants({ scriptURL: 'file:///app.bundle' }),
    I18nManager: constants({ isRTL: false }),
    StatusBarManager: constants({ HEIGHT: 24 }),
    BlobModule: constants({ BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: 'blobs' }),
    AppState: constants({ initialAppState: 'active' }),
    Appearance: idle({ getColorScheme: () => 'light' }),
    AccessibilityInfo: idle({ isReduceMotionEnabled: (answer: (on: boolean) => void) => answer(false) }),
    IntentAndroid: idle({ getInitialURL: async () => link, openURL: async () => {} }),
    NativeDOMCxx: dom,
    NativeMicrotasksCxx: { queueMicrotask },
    NativeIdleCallbacksCxx: idle({ requestIdleCallback: (work: () => void) => app.setTimeout(work) }),
    NativePerformanceCxx: idle({ now: () => performance.now() }),
    NativeAnimatedModule: idle({
      // Skips the animation and reports its final value. The timer keeps `end` from running inside
      // the call that started it, as it wouldn't on a phone either.
      startAnimatingNode: (
        _id: number,
        _node: number,
        { toValue: value }: { toValue?: number },
        end: (result: object) => void,
      ) => app.setTimeout(() => end({ finished: true, value })),
    }),
    NotifeeApiModule: constants({}, { createChannel: async () => {}, displayNotification: async () => {} }),
    PermissionsAndroid: idle({ requestPermission: async () => 'granted' }),
    WebRTCModule: idle({
      // One track comes back, named after its kind. The mere presence of a `video` key makes it a
      // video track, so a wish for both gives no audio track.
      getUserMedia(wishes: object, done: (id: string, tracks: object[]) => void) {
        const kind = 'video' in wishes ? 'video' : 'audio';
        done(kind, [{ id: kind, kind, enabled: true, readyState: 'live', remote: false, settings: {} }]);
      },
    }),
    RNCNetInfo: idle({
      getCurrentState: async () => ({ type: 'wifi', isConnected: true, isInternetReachable: true }),
    }),
    KeyboardController: constants({}, { viewPositionInWindow: async () => ({ x: 0, y: 0, ...SIZE }) }),
    WebSocketModule: idle({
      connect(url: string, protocols: string[] | null, _options: object, id: number) {
        const socket = new WebSocket(url, protocols ?? []);
        sockets.set(id, socket);
        socket.on('open', () => tell('websocketOpen', { id, protocol: socket.protocol }));
        socket.on('message', (data) => tell('websocketMessage', { id, type: 'text', data: `${data}` }));
        socket.on('close', (code) => tell('websocketClosed', { id, code, reason: '' }));
        socket.on('error', ({ message }) => tell('websocketFailed', { id, message }));
      },
      send: (message: string, id: number) => sockets.get(id)?.send(message),
      // The code and reason are dropped. The app hears of the end through the `close` listener
      // above, once the other side has answered.
      close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
    }),
    WorkletsModule: idle({
      installTurboModule() {
        const keep = (value: unknown) => ({ __serializableRef: true, value });
        // Stands for the whole native side of the worklets: a name such as `createSerializable`
        // gives back its first argument wrapped as a reference, and other names give a function
        // that does nothing.
        app.__workletsModuleProxy = new Proxy(
          {},
          { get: (_, name) => (/^create/.test(String(name)) ? keep : () => {}) },
        );
        // Copies the script's own version, so that a comparison of the two finds them equal
        // without a number to maintain here.
        app._WORKLETS_VERSION_CPP = app._WORKLETS_VERSION_JS;
      },
    }),
    ReanimatedModule: idle({
      installTurboModule() {
        app.__reanimatedModuleProxy = idle({
          getStaticFeatureFlag: () => false,
          getSettledUpdates: () => [],
        });
        app._REANIMATED_VERSION_CPP = app._REANIMATED_VERSION_JS;
        return true;
      },
    }),
  };
}

export const GALLERY_PHOTO = 'file:///gallery/photo.png';

const ANDROID_CONFIG = { name: 'Vantiro', slug: 'vantiro', scheme: 'ombrivane' };

/** Expo's side. `SharedObject` is the class, from the app's own world, of everything that lives on both sides. */
export function expoModules(
  app: Native,
  { SharedObject, NativeModule }: Native,
  stored: Record<string, string>,
  files: Map<string, Uint8Array>,
): Record<string, Native> {
  // Lives in memory, so each phone starts with just the entries in `stored`. The table has to
  // exist before they are inserted.
  const storage = new DatabaseSync(':memory:');
  storage.exec('create table storage (key text primary key not null, value text); pragma user_version = 1');
  for (const entry of Object.entries(stored)) {
    storage.prepare('insert into storage values (?, ?)').run(...entry);
  }

  // Runs its query in one go and hands the rows out from a buffer. With three rows, `runAsync`
  // returns the first, `stepAsync` gives the second and third, and then null. `getAllAsync`
  // empties what is left, so a row isn't given twice.
  class NativeStatement extends SharedObject {
    statement!: StatementSync;
    rows: unknown[][] = [];
    async runAsync(_database: unknown, values: Record<string, SQLInputValue>) {
      // Values are bound by position, in the order of the object's keys; the keys themselves are
      // ignored.
      this.rows = this.statement.all(...Object.values(values)) as unknown as unknown[][];
      return { firstRowValues: this.rows.shift() ?? [], changes: 1, lastInsertRowId: 0 };
    }
    stepAsync = async () => this.rows.shift() ?? null;
    getAllAsync = async () => this.rows.splice(0);
    getColumnNamesAsync = async () => this.statement.columns().map(({ name }) => name);
    async resetAsync() {}
    async finalizeAsync() {}
  }

  // However many of these the app opens, and under whatever name, they share the one `storage`.
  class NativeDatabase extends SharedObject {
    async initAsync() {}
    execAsync = async (source: string) => storage.exec(source);
    isInTransactionAsync = async () => storage.isTransaction;
    async prepareAsync(prepared: NativeStatement, source: string) {
      prepared.statement = storage.prepare(source);
      // Must come before the statement runs: the buffer expects each row as a list of values in
      // column order, and Node gives objects by default.
      prepared.statement.setReturnArrays(true);
    }
  }

  // Empty until the request's `start` has filled in `reply`. Until then the getters answer with
  // -1, an empty address and no headers, while reading the body throws.
  class NativeResponse extends SharedObject {
    reply?: Response;
    get _rawHeaders() {
      return [...(this.reply?.headers ?? [])];
    }
    get status() {
      return this.reply?.status ?? -1;
    }
    get url() {
      return this.reply?.url ?? '';
    }
    text = () => this.reply!.text();
    /**
     * Nothing is streamed: the whole body is awaited and returned as one piece, in an array of the
     * app's own world.
     */
    startStreaming = async () => new app.Uint8Array(await this.reply!.arrayBuffer());
  }

  class NativeRequest extends SharedObject {
    stop = new AbortController();
    response: NativeResponse;
    constructor(response: NativeResponse) {
      super();
      this.response = response;
    }
    async start(url: string, { method, headers }: RequestInit, body: Uint8Array | null) {
      const { signal } = this.stop;
      // Resolves when the headers are in, before the body is read. The signal stays attached, so
      // `cancel` can stop either stage.
      this.response.reply = await fetch(url, { method, headers, signal, body: body && Buffer.from(body) });
    }
    cancel = () => this.stop.abort();
  }

  const modules: Record<string, Native> = {
    ExpoSQLite: { NativeDatabase, NativeStatement, defaultDatabaseDirectory: '/data' },
    ExpoFetchModule: { NativeRequest, NativeResponse },
    ExponentConstants: { manifest: JSON.stringify(ANDROID_CONFIG), executionEnvironment: 'bare' },
    ExpoLocalization: {
      getLocales: () => [{ languageTag: 'en-GB' }],
      getCalendars: () => [{ uses24hourClock: true }],
    },
    ExpoCrypto: {
      getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
      randomUUID: () => crypto.randomUUID(),
    },
    ExponentImagePicker: {
      // With nothing to choose its window stays open.
      launchImageLibraryAsync: async () =>
        files.has(GALLERY_PHOTO)
          ? { assets: [{ uri: GALLERY_PHOTO, type: 'image', mimeType: 'image/png', fileName: 'photo.png' }] }
          : new Promise(() => {}),
    },
    ExpoCamera: { getCameraPermissionsAsync: async () => ({ granted: true, status: 'granted' }) },
    ExpoFontLoader: { getLoadedFonts: () => ['ionicons'] },
    ExpoDevice: { deviceName: 'Phone', osVersion: '15' },
    FileSystem: fileSystem(app, SharedObject, files),
  };
  const absent = /^(ExpoUpdates|ExpoGo|ExpoBlob|ExpoObserve|EXDevLauncher)$/;
  const permission = async () => ({ granted: false, status: 'denied', canAskAgain: true, expires: 'never' });
  return new Proxy(modules, {
    get(target, name) {
      if (typeof name === 'symbol' || absent.test(name)) return undefined;
      // The first lookup wraps the plain entry in the app's own `NativeModule` and stores it back,
      // so later lookups return the same object. An entry's own functions are spread last and win
      // over the refused permissions.
      if (!(target[name] instanceof NativeModule)) {
        const known = {
          getPermissionsAsync: permission,
          requestPermissionsAsync: permission,
          ...target[name],
        };
        target[name] = idle(Object.assign(new NativeModule(), known), SharedObject);
      }
      return target[name];
    },
  });
}
