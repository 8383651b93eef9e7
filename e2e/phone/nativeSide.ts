// The native modules that the app finds on a phone, as far as a first walk through it needs them. Those that keep
// something keep it in `device`, where a test can look.
import { Buffer } from "node:buffer";
import { randomBytes, randomUUID } from "node:crypto";
import { request as send } from "node:http";
import type { FakeRenderer } from "./drawing";

export type Device = {
  /** AsyncStorage, the secure store, and files by their address. */
  storage: Map<string, string>;
  secrets: Map<string, string>;
  files: Map<string, string>;
  /** What went wrong without anybody being told. */
  complaints: string[];
};

type Members = Record<string, unknown>;
type Emit = (event: string, ...values: unknown[]) => void;
type Callback = (...values: unknown[]) => void;

const none = () => undefined;
const later = <T>(value: () => T) =>
  new Promise<T>((resolve) => setTimeout(() => resolve(value()), 1));
const events = { addListener: none, removeListeners: none };
const SCREEN = { width: 1170, height: 2532, scale: 3, fontScale: 1, densityDpi: 480 };
const INSETS = { top: 24, bottom: 24, left: 0, right: 0 };

/**
 * React Native's own way to the web: answers come as events, their bodies as blobs that another module reads. There
 * is no other, since the pinned keys hold for this one alone.
 */
function webModules(emit: Emit, localNetwork: string) {
  const blobs = new Map<string, string>();
  const Networking = {
    ...events,
    clearCookies: none,
    abortRequest: none,
    sendRequest: (
      method: string,
      address: string,
      id: number,
      headers: [string, string][],
      { string }: { string?: string },
    ) => {
      const url = address.replace("http://localhost:8100", localNetwork);
      const sent = send(url, { method, headers: Object.fromEntries(headers) }, (answer) => {
        const parts: Buffer[] = [];
        answer.on("data", (part: Buffer) => parts.push(part));
        answer.on("end", () => {
          const body = Buffer.concat(parts);
          const blobId = randomUUID();
          blobs.set(blobId, body.toString());
          emit("didReceiveNetworkResponse", [id, answer.statusCode, answer.headers, url]);
          emit("didReceiveNetworkData", [id, { blobId, offset: 0, size: body.length }]);
          emit("didCompleteNetworkResponse", [id, null]);
        });
      });
      sent.on("error", (error) => emit("didCompleteNetworkResponse", [id, error.message]));
      sent.end(string);
    },
  };
  const BlobModule = {
    getConstants: () => ({ BLOB_URI_SCHEME: "content", BLOB_URI_HOST: null }),
    addNetworkingHandler: none,
    addWebSocketHandler: none,
    createFromParts: none,
    release: (id: string) => blobs.delete(id),
  };
  const FileReaderModule = {
    readAsText: async ({ blobId }: { blobId: string }) => blobs.get(blobId),
  };
  return { Networking, BlobModule, FileReaderModule };
}

/** Motion takes no time. */
const animations = {
  startAnimatingNode: (_id: number, _node: number, _config: object, end: Callback) =>
    void setTimeout(() => end({ finished: true })),
};

function reactNativeModules(device: Device, emit: Emit, localNetwork: string): Members {
  const { storage, complaints } = device;
  return {
    ...webModules(emit, localNetwork),
    PlatformConstants: {
      getConstants: () => ({ Version: 35, reactNativeVersion: { major: 0, minor: 85, patch: 3 } }),
    },
    DeviceInfo: {
      getConstants: () => ({
        Dimensions: { windowPhysicalPixels: SCREEN, screenPhysicalPixels: SCREEN },
      }),
    },
    AppState: {
      ...events,
      getConstants: () => ({ initialAppState: "active" }),
      getCurrentAppState: none,
    },
    Appearance: { ...events, getColorScheme: () => "dark" },
    StatusBarManager: { getConstants: () => ({ HEIGHT: 24 }), setStyle: none },
    AccessibilityInfo: {
      isReduceMotionEnabled: (tell: Callback) => tell(false),
      announceForAccessibility: none,
    },
    IntentAndroid: { getInitialURL: async () => null },
    SourceCode: { getConstants: () => ({ scriptURL: "assets://index.android.bundle" }) },
    I18nManager: { getConstants: () => ({ isRTL: false, localeIdentifier: "en_US" }) },
    KeyboardObserver: events,
    SoundManager: { playTouchSound: none },
    NativeAnimatedModule: new Proxy(animations as Members, {
      get: (known, name: string) => known[name] ?? none,
    }),
    NativeMicrotasksCxx: { queueMicrotask: (run: () => void) => void Promise.resolve().then(run) },
    NativeIdleCallbacksCxx: { requestIdleCallback: (run: Callback) => setTimeout(run, 1) },
    NativeDOMCxx: {
      linkRootNode: none,
      setNativeProps: none,
      measure: (_: unknown, tell: Callback) => tell(0, 0, 100, 40, 10, 100),
      measureInWindow: (_: unknown, tell: Callback) => tell(10, 100, 100, 40),
      getBoundingClientRect: () => [10, 100, 100, 40],
    },
    ExceptionsManager: {
      reportException: ({ message, stack }: { message: string; stack: { methodName: string }[] }) =>
        complaints.push([message, ...stack.slice(0, 6).map((at) => at.methodName)].join("\n  ")),
    },
    RNCAsyncStorage: {
      multiGet: (keys: string[], tell: Callback) =>
        tell(
          null,
          keys.map((key) => [key, storage.get(key) ?? null]),
        ),
      multiSet: (pairs: [string, string][], tell: Callback) => {
        for (const [key, value] of pairs) storage.set(key, value);
        tell(null);
      },
      multiRemove: (keys: string[], tell: Callback) => {
        for (const key of keys) storage.delete(key);
        tell(null);
      },
      getAllKeys: (tell: Callback) => tell(null, [...storage.keys()]),
    },
    RNCNetInfo: { ...events, getCurrentState: async () => ({ type: "wifi", isConnected: true }) },
    RNCSafeAreaContext: {
      getConstants: () => ({
        initialWindowMetrics: { insets: INSETS, frame: { x: 0, y: 0, width: 390, height: 844 } },
      }),
    },
    ImageLoader: {
      getConstants: () => ({}),
      getSize: async () => ({ width: 800, height: 400 }),
      prefetchImage: async () => true,
      queryCache: async () => ({}),
      abortRequest: none,
    },
    // Nobody answers there.
    WebSocketModule: {
      ...events,
      connect: (_address: string, _protocols: string[], _options: object, id: number) =>
        void setTimeout(() => emit("websocketFailed", { id, message: "refused" }), 1),
      send: none,
      sendBinary: none,
      ping: none,
      close: none,
    },
    RNSSvgViewModule: {},
    SslPublicKeyPinning: { ...events, initialize: none },
    // Each keeps the value that it has unasked.
    NativeReactNativeFeatureFlagsCxx: new Proxy({}, { get: () => none }),
  };
}

class EventEmitter {
  readonly addListener = () => ({ remove: none });
  readonly removeListener = none;
  readonly emit = none;
}
class SharedObject extends EventEmitter {}

function fileClasses(files: Device["files"]) {
  class Place extends SharedObject {
    constructor(readonly uri: string) {
      super();
    }
    validatePath() {}
  }
  class FileSystemFile extends Place {
    get exists() {
      return files.has(this.uri);
    }
    info() {
      return { exists: this.exists, size: files.get(this.uri)?.length };
    }
    write(text: string, { append = false } = {}) {
      files.set(this.uri, (append ? (files.get(this.uri) ?? "") : "") + text);
    }
    text() {
      return later(() => files.get(this.uri));
    }
    delete() {
      files.delete(this.uri);
    }
  }
  class FileSystemDirectory extends Place {
    get exists() {
      return this.listAsRecords().length > 0;
    }
    create() {}
    listAsRecords() {
      const inside = [...files.keys()].filter((uri) => uri.startsWith(this.uri));
      return inside.map((uri) => ({ isDirectory: false, uri }));
    }
  }
  return { FileSystemFile, FileSystemDirectory };
}

function expoModules({ secrets, files }: Device): Record<string, Members> {
  return {
    ExpoSecureStore: {
      getValueWithKeyAsync: (key: string) => later(() => secrets.get(key) ?? null),
      setValueWithKeyAsync: (value: string, key: string) =>
        later(() => void secrets.set(key, value)),
      deleteValueWithKeyAsync: (key: string) => later(() => void secrets.delete(key)),
    },
    ExpoCrypto: {
      getRandomValues: (bytes: Uint8Array) => bytes.set(randomBytes(bytes.length)),
    },
    ExpoCryptoAES: { EncryptionKey: SharedObject, SealedData: SharedObject },
    ExpoApplication: { androidId: "a1b2c3d4e5f60718", nativeApplicationVersion: "1.2.0" },
    ExponentConstants: { manifest: "{}", executionEnvironment: "bare" },
    ExpoFontLoader: { loadAsync: () => later(none), getLoadedFonts: () => [] },
    ExpoAsset: { downloadAsync: async (address: string) => address },
    ExpoLocalAuthentication: {
      hasHardwareAsync: async () => true,
      isEnrolledAsync: async () => true,
      supportedAuthenticationTypesAsync: async () => [1],
      authenticateAsync: () => later(() => ({ success: true })),
    },
    ExpoScreenCapture: { preventScreenCapture: async () => {}, allowScreenCapture: async () => {} },
    ExpoSplashScreen: { hide: none },
    ExpoUpdates: { isEnabled: false, initialContext: {} },
    FileSystem: { ...fileClasses(files), documentDirectory: "file:///documents/" },
    ExpoMediaLibraryNext: { Asset: SharedObject, Album: SharedObject, Query: SharedObject },
  };
}

/** Puts all of it where React Native and Expo look for it. */
export function installNativeSide(device: Device, drawing: FakeRenderer, localNetwork: string) {
  const callable = new Map<string, () => { emit: Emit }>();
  const emit: Emit = (event, ...values) =>
    callable
      .get("RCTDeviceEventEmitter")?.()
      .emit(event, ...values);
  const native = reactNativeModules(device, emit, localNetwork);
  const known = expoModules(device);
  // What the walk doesn't need answers nothing.
  const expoModule = (name: string) =>
    new Proxy<Members>(Object.assign(new EventEmitter(), known[name]), {
      get: (members, member: string) =>
        members[member] ?? (member.endsWith("Async") ? async () => undefined : undefined),
    });
  Object.assign(globalThis, {
    HermesInternal: { hasPromise: () => true },
    RN$Bridgeless: true,
    RN$registerCallableModule: (name: string, module: () => { emit: Emit }) =>
      callable.set(name, module),
    nativePerformanceNow: () => Date.now(),
    nativeLoggingHook: none,
    requestAnimationFrame: (run: Callback) => setTimeout(() => run(Date.now()), 16),
    cancelAnimationFrame: clearTimeout,
    nativeModuleProxy: new Proxy(native, { get: (all, name: string) => all[name] ?? null }),
    nativeFabricUIManager: drawing.uiManager,
    expo: {
      EventEmitter,
      SharedObject,
      SharedRef: SharedObject,
      NativeModule: EventEmitter,
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
      modules: new Proxy({} as Record<string, object>, {
        get: (_, name: string) =>
          name in known || /^Expo(?!Go$)/.test(name) ? expoModule(name) : undefined,
      }),
    },
  });
}
