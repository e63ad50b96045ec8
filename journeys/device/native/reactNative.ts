/** Simulates React Native's own native modules. */
import {
  anything,
  call,
  clockTime,
  engine,
  guard,
  type Members,
  miss,
  named,
  nothing,
  setTimer,
  tell,
  type Work,
} from './outside';
import { frame, insets, NativeDOMCxx, settings } from './renderer';

const { width, height } = settings;
const screen = { width, height, scale: 2, fontScale: 1, densityDpi: 320 };
const listens = { addListener: nothing, removeListeners: nothing };
const constants = (values: Members, methods: Members = {}): Members => ({ getConstants: () => values, ...methods });

/** Simulates animations, which all end immediately. */
const NativeAnimatedModule = new Proxy<Members>(
  {
    // Undefined, so that React Native calls the operations one by one.
    queueAndExecuteBatchedOperations: undefined,
    getValue: (_node: unknown, answer: (value: number) => void) => answer(0),
    startAnimatingNode: (_id: unknown, _node: unknown, { toValue, frames, iterations }: Members, end: Work) => {
      const value = toValue ?? (frames as number[] | undefined)?.at(-1) ?? 0;
      if (iterations !== -1) setTimer(() => end({ finished: true, value }), 20);
    },
  },
  { get: (known, key) => (key in known ? known[String(key)] : nothing), has: () => true },
);

/** Reports an announcement that the app makes for screen readers. */
const say = (text: string): void => tell({ said: text });

interface DialogConfig {
  title?: string;
  message?: string;
}

/** Parts of React Native that the native side can call, keyed by name. */
const callable = new Map<string, () => Record<string, Work>>();
export function emitDeviceEvent(name: string, ...args: unknown[]): void {
  guard(() =>
    callable
      .get('RCTDeviceEventEmitter')?.()
      .emit?.(name, ...args),
  );
}

const serializable = (value: unknown): Members => ({ __serializable: true, value });

/** Installs stubs for worklets. They never run here, so their values only need to be objects. */
function installWorklets(): boolean {
  const member = (key: string): Work => {
    if (key === 'getStaticFeatureFlag') return () => false;
    if (/^(create|get)/.test(key)) return serializable;
    return nothing;
  };
  engine.__workletsModuleProxy = new Proxy({}, { get: (_proxy, key) => member(String(key)) });
  return true;
}

function installReanimated(): boolean {
  const member = (key: string): Work => {
    if (key === 'getStaticFeatureFlag') return () => false;
    return /^(register|subscribe)/.test(key) ? () => 1 : nothing;
  };
  engine.__reanimatedModuleProxy = new Proxy({}, { get: (_proxy, key) => member(String(key)) });
  return true;
}

const bytesOf = (buffer: ArrayBuffer): number[] => [...new Uint8Array(buffer)];

const cryptography: Members = {
  Utils: named('Utils', {
    // With an empty result, every password would be correct.
    stringToBuffer: (text: string) => Uint8Array.from(new TextEncoder().encode(text)).buffer,
  }),
  Pbkdf2: {
    pbkdf2: async (password: ArrayBuffer, salt: ArrayBuffer, iterations: number, length: number, digest: string) => {
      const given = { password: bytesOf(password), salt: bytesOf(salt), iterations, length, digest };
      return Uint8Array.from((await call('deriveKey', given)) as number[]).buffer;
    },
  },
};

function installNitro(): void {
  engine.NitroModulesProxy = named('NitroModulesProxy', {
    createHybridObject: (name: string) => cryptography[name] ?? named(name, {}),
    isHybridObject: () => true,
    box: (value: unknown) => ({ unbox: () => value }),
  });
  engine.__nitroDispatcher = {};
}

const SYSTEMS = {
  android: { Version: 34, Release: '14', uiMode: 'normal' },
  ios: { osVersion: '18.2', systemName: 'iOS', interfaceIdiom: 'pad' },
};

const modules: Members = {
  PlatformConstants: constants({
    isTesting: false,
    reactNativeVersion: { major: 0, minor: 88, patch: 2, prerelease: null },
    ...SYSTEMS[settings.system],
  }),
  DeviceInfo: constants({ Dimensions: { window: screen, screen }, isEdgeToEdge: true }),
  SourceCode: constants({ scriptURL: 'assets://index.android.bundle' }),
  AppState: constants({ initialAppState: 'active' }, { ...listens, getCurrentAppState: nothing }),
  Appearance: { ...listens, getColorScheme: () => 'light' },
  I18nManager: constants({ isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: 'en_US' }),
  StatusBarManager: constants(
    { HEIGHT: insets.top },
    {
      ...listens,
      setStyle: nothing,
      setHidden: nothing,
      getHeight: (answer: Work) => answer({ height: insets.top }),
    },
  ),
  ExceptionsManager: {
    reportException: ({ message, isFatal, stack }: Members) => {
      if (isFatal === true) tell({ failure: `${String(message)} ${JSON.stringify(stack)}` });
    },
  },
  NativeDOMCxx,
  NativeMicrotasksCxx: {
    queueMicrotask: (work: () => void) => {
      void Promise.resolve().then(() => guard(work));
    },
  },
  NativePerformanceCxx: {
    now: clockTime,
    getMarkTime: nothing,
    reportMark: nothing,
    reportMeasure: nothing,
    clearMarks: nothing,
    clearMeasures: nothing,
  },
  NativeAnimatedModule,
  NativeAnimatedTurboModule: NativeAnimatedModule,
  // The first one is for Android, the second one for iOS.
  AccessibilityInfo: { announceForAccessibility: say },
  AccessibilityManager: { announceForAccessibilityWithOptions: say },
  DeviceEventManager: {},
  KeyboardObserver: listens,
  DialogManagerAndroid: constants(
    {},
    {
      showAlert: ({ title, message }: DialogConfig) => tell({ shown: `${title ?? ''}: ${message ?? ''}` }),
    },
  ),
  ToastAndroid: constants(
    { SHORT: 0, LONG: 1, TOP: 49, BOTTOM: 81, CENTER: 17 },
    { show: (text: string) => tell({ shown: text }), showWithGravity: (text: string) => tell({ shown: text }) },
  ),
  AlertManager: {
    alertWithArgs: ({ title, message }: DialogConfig) => tell({ shown: `${title ?? ''}: ${message ?? ''}` }),
  },
  LinkingManager: { ...listens, getInitialURL: () => Promise.resolve(null) },
  ImageLoader: {},
  RNCSafeAreaContext: constants({ initialWindowMetrics: { insets, frame } }),
  RNGestureHandlerModule: anything(true),
  RNSModule: {},
  WorkletsModule: { start: nothing, installTurboModule: installWorklets },
  ReanimatedModule: { installTurboModule: installReanimated },
  NitroModules: { install: installNitro },
  QuickBase64: {},
  // Disables all feature flags.
  NativeReactNativeFeatureFlagsCxx: anything(false),
};

/** Modules that the app looks for but that such a device doesn't have. */
const ABSENT = [
  ...['BlobModule', 'ExpoFontUtils', 'ExpoGo', 'ExpoUpdates', 'FrameRateLogger'],
  ...['IntentAndroid', 'NativeModulesProxy', 'RNEdgeToEdge', 'SoundManager'],
];

engine.__turboModuleProxy = (name: string) => {
  const found = modules[name] as Members | undefined;
  if (!found && !ABSENT.includes(name)) miss(`the module ${name}`);
  return found ? named(name, found) : null;
};

Object.assign(engine, {
  RN$Bridgeless: true,
  window: engine,
  global: engine,
  nativePerformanceNow: clockTime,
  nativeLoggingHook: (text: string) => tell({ log: text }),
  RN$registerCallableModule: (name: string, make: () => Record<string, Work>) => callable.set(name, make),
  nativeModuleProxy: {},
});
