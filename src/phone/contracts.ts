// What the app relies on from the phone, one interface per capability. The Android module, the browser preview's
// and the tests' all keep the same one, so that a caller never knows which of them it speaks to.
//
// A read that finds nothing gives null; trouble rejects, with the library's name, message and code untouched.
// Anything that waits for a person, a satellite or another app may never settle: the caller sets the time limit.
import type { HostInstance } from 'react-native';

/** Ends a subscription. */
export type Stop = () => void;

export type Permission = {
  granted: boolean;
  canAskAgain: boolean;
  status: 'granted' | 'denied' | 'undetermined';
};

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  keys(): Promise<string[]>;
  /** All or nothing, in order. */
  setMany(pairs: [string, string][]): Promise<void>;
  removeMany(keys: string[]): Promise<void>;
  /** Leaves nothing in the store's file of what was removed: until then it only counts as free room. */
  purge(): Promise<void>;
}

/**
 * A rejection is unreadable now and perhaps readable later: never write a new key over it. Nor is `null` always absent: while
 * Android's keystore does not answer, the store may find nothing, and delete what it was asked for.
 */
export interface SecureStore {
  /** Missing counts as available. */
  isAvailable?(): Promise<boolean>;
  get(key: string, service?: string): Promise<string | null>;
  /** Settles when it has reached the disk. */
  set(key: string, value: string, service?: string): Promise<void>;
  remove(key: string, service?: string): Promise<void>;
}

export type SqlValue = string | number | null | Uint8Array;

export interface Database {
  exec(sql: string): Promise<void>;
  run(sql: string, ...values: SqlValue[]): Promise<void>;
  first<Row>(sql: string, ...values: SqlValue[]): Promise<Row | null>;
  all<Row>(sql: string, ...values: SqlValue[]): Promise<Row[]>;
  /** Inside `work` use only `tx`, and start no other write meanwhile; a failure rolls back and rejects. */
  transaction(work: (tx: Database) => Promise<void>): Promise<void>;
}

export interface Databases {
  /** `null`: this device has no database. A rejection: try again later. */
  open(name: string): Promise<Database | null>;
}

export type FileInfo = { exists: boolean; isDirectory: boolean; size?: number; modifiedAt?: number };
export type FileReader = { read(length: number): Promise<Uint8Array>; close(): void };

export interface Files {
  /** Folder addresses ending in "/". */
  documents: string | null;
  cache: string | null;
  info(uri: string): Promise<FileInfo>;
  /** Names as they stand in an address; none when the folder is missing. */
  list(folder: string): Promise<string[]>;
  makeFolder(uri: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Within the app's own folders: a full phone has room for it, however large the file is. */
  move(from: string, to: string): Promise<void>;
  remove(uri: string): Promise<void>;
  readText(uri: string): Promise<string>;
  readBytes(uri: string): Promise<Uint8Array>;
  write(uri: string, content: string | Uint8Array): Promise<void>;
  append(uri: string, bytes: Uint8Array): Promise<void>;
  open(uri: string): Promise<FileReader>;
  /** Lower-case hex. */
  sha256(uri: string): Promise<string>;
  /** An address another app can read. */
  contentUri(uri: string): Promise<string>;
  /** An address an image on screen can show. */
  viewUri(uri: string): Promise<string>;
  freeBytes(): Promise<number>;
}

/** A plain record to store; with it `start` goes on where the transfer stopped. */
export type SavedTransfer = { url: string; to: string; written: number } & Record<string, unknown>;

/** An HTTP error is an answer: look at the status. */
export interface Transfers {
  upload(
    to: {
      url: string;
      method: 'POST' | 'PUT' | 'PATCH';
      fields: Record<string, string>;
      headers?: Record<string, string>;
    },
    file: { uri: string; name: string; mimeType: string },
    /** Ends the transfer, which then rejects. */
    signal?: AbortSignal,
  ): Promise<{ status: number; body: string }>;
  /** The status is 200 once the file is whole; after any other the file is as it was. */
  download(url: string, to: string): Promise<{ status: number }>;
  resumable(
    url: string,
    to: string,
    onProgress: (written: number, expected: number) => void,
    saved?: SavedTransfer,
  ): { start(): Promise<{ status: number } | null>; pause(): Promise<SavedTransfer>; savable(): SavedTransfer };
}

/** The exported object itself is `null` where the phone has no folder picker. */
export interface FolderAccess {
  chooseFolder(): Promise<string | null>;
  createFile(folder: string, name: string, mimeType: string): Promise<string>;
  write(file: string, bytes: Uint8Array): Promise<void>;
  remove(file: string): Promise<void>;
}

export interface Crypto {
  randomBytes(count: number): Uint8Array;
  randomUUID(): string;
  /** Lower-case hex, at once. */
  sha256(data: string | Uint8Array): string;
  sha256Stream(): { update(bytes: Uint8Array): void; digest(): string };
  /** The same as `sha256`, in native code: for megabytes. */
  digest(data: Uint8Array): Promise<string>;
  /** AES-256-GCM: gives nonce (12), ciphertext and tag (16) as one Base64 text. A key that is not 32 bytes rejects. */
  seal(key: Uint8Array, nonce: Uint8Array, plain: Uint8Array, context: Uint8Array): Promise<string>;
  /** Gives everything or rejects. */
  open(key: Uint8Array, sealed: string, context: Uint8Array): Promise<Uint8Array>;
  /** In native code, and beside whatever else the app does: for hundreds of thousands of rounds. */
  pbkdf2Sha256(password: Uint8Array, salt: Uint8Array, rounds: number, length: number): Promise<Uint8Array>;
}

/** Absent or `null` is unknown, not offline; so is a rejection. */
export type NetworkState = { isConnected?: boolean | null; isInternetReachable?: boolean | null; type?: string };

export interface Network {
  state(): Promise<NetworkState>;
  /** Tells the new state: asked just after a loss, Android may still name the lost network. */
  onChange(listener: (state: NetworkState) => void): Stop;
}

export interface Links {
  /** The link that started the app, until `forgetInitial`. */
  initial(): Promise<string | null>;
  forgetInitial(): void;
  onOpened(listener: (url: string) => void): Stop;
  /** Rejects when nothing takes the link. */
  open(url: string): Promise<void>;
  canOpen(url: string): Promise<boolean>;
  openAppSettings(): Promise<void>;
}

export type AppStatus = 'active' | 'background' | 'inactive';

/** Everything but "active" counts as left; pickers, prompts and share sheets also leave. */
export interface AppState {
  current(): AppStatus;
  onChange(listener: (state: AppStatus) => void): Stop;
  keepAwake(tag: string): Promise<void>;
  letSleep(tag: string): Promise<void>;
}

export interface BackButton {
  /** Who listens last is asked first. True uses the press up. */
  onPress(listener: () => boolean): Stop;
}

export type FontSource = number | string;

export interface Launch {
  /** Call it while modules load, not in a component. Splash calls never fail. */
  keepSplash(): void;
  hideSplash(): void;
  /** A font that fails counts as ready. */
  loadFonts(fonts: Record<string, FontSource>): Promise<void>;
}

export interface Appearance {
  scheme(): 'light' | 'dark' | null;
  onSchemeChange(listener: () => void): Stop;
  setScheme(scheme: 'light' | 'dark' | 'unspecified'): void;
  setBars(background: string, icons: 'light' | 'dark'): void;
  useWindow(): { width: number; height: number; fontScale: number };
}

export interface Accessibility {
  reduceMotion(): Promise<boolean>;
  onReduceMotionChange(listener: (on: boolean) => void): Stop;
  screenReader(): Promise<boolean>;
  announce(text: string): void;
  focus(element: HostInstance | null): void;
}

/**
 * Android's own dialogs. The app shows none, since the calculator could not take them away (core/dialogs has those that it can),
 * but a library might.
 */
export interface NativeAlerts {
  alert(title: string, message?: string, buttons?: object[], options?: { onDismiss?: () => void }): void;
  /** Not on every phone. */
  prompt?(...dialog: unknown[]): void;
}

/** Any call may fail; never let leaving a screen wait for one. A pattern starts with a wait. */
export interface Haptics {
  selection(): Promise<void>;
  impact(strength: 'light' | 'medium'): Promise<void>;
  notify(kind: 'success' | 'warning' | 'error'): Promise<void>;
  vibrate(pattern: number | number[]): void;
  cancel(): void;
}

/** Requests use none (core/server/plainFetch.ts), but older versions of the app kept what servers sent. */
export interface Cookies {
  clear(): void;
}

export interface Clipboard {
  read(): Promise<string>;
  /** Writing empty text clears it. */
  write(text: string): Promise<void>;
}

export interface Sharing {
  /** Android answers "shared" even when the sheet was closed: never tell the user that something was sent. */
  text(message: string, title?: string): Promise<'shared' | 'dismissed'>;
  file(uri: string, mimeType: string, title?: string): Promise<void>;
  /** Writes to the cache in the clear; the caller deletes it, also after a failure. */
  toPdf(html: string): Promise<string>;
}

export type Picked = { uri: string; name?: string; size?: number; mimeType?: string };

/** It still lies where the person has it. */
export type Chosen = Omit<Picked, 'uri'> & {
  /** Into the app's cache, in the background, and whole to the last byte. Rejects for a file that can't be read. */
  copy(): Promise<Picked>;
};

export interface Pickers {
  cameraPermission(): Promise<Permission>;
  requestCameraPermission(): Promise<Permission>;
  /**
   * The address of the photo, as it was taken, in `ImagePicker/` of the cache. When Android closes the app behind the camera,
   * the photo lies there as well, and no answer comes.
   */
  takePhoto(): Promise<string | null>;
  choose(types: string[], multiple: boolean): Promise<Chosen[] | null>;
  /** Copies in the app's cache, of all files or none: delete them once they are used. */
  pickDocuments(types: string[], multiple: boolean): Promise<Picked[] | null>;
}

export type RecordingStart = {
  /**
   * Records straight into `Audio/<keepAs>.aac` of the documents folder, in a form that can be played however far it got:
   * the sound is still there when the app was closed meanwhile.
   */
  keepAs: string;
  /** The phone itself ends it after that, also in the background, where the app's own timers rest. */
  longestMs?: number;
  /** It has ended, perhaps without `stop`, which then gives what there is. */
  onEnded?: () => void;
};

/** It goes on while the app is in the background, but starts only on screen. */
export interface AudioRecorder {
  permission(): Promise<Permission>;
  requestPermission(): Promise<Permission>;
  /** One recorder in the whole app: a second start rejects and leaves the first alone. */
  start(options: RecordingStart): Promise<void>;
  /** The file's address, to the first who asks. After a failure the file may still hold what was heard until then. */
  stop(): Promise<string | null>;
}

export type Coordinates = { latitude: number; longitude: number };
export type Address = {
  name?: string | null;
  street?: string | null;
  city?: string | null;
  region?: string | null;
  postalCode?: string | null;
};

/** Foreground only. Both reads may hang. */
export interface Location {
  permission(): Promise<Permission>;
  requestPermission(): Promise<Permission>;
  /** Asks the person to switch location on where it is off; `silently` fails instead, and nothing shows. */
  position(accuracy: 'balanced' | 'high', options?: { silently: boolean }): Promise<Coordinates>;
  addresses(at: Coordinates): Promise<Address[]>;
}

export interface Accelerometer {
  /** In g, gravity included; starting may throw. */
  listen(everyMs: number, listener: (g: { x: number; y: number; z: number }) => void): Stop;
}

/** How far the middle of the fingers has moved since the last of them came, in points. */
export type FingerMove = { fingers: number; dx: number; dy: number };

export interface Touches {
  /** Of two fingers and more, also while something below them scrolls, and over dialogs. */
  onFingersMoved(listener: (move: FingerMove) => void): Stop;
}

export interface OwnerAuthentication {
  /** Screen lock or biometrics. */
  isEnrolled(): Promise<boolean>;
  authenticate(prompt: string, cancel: string): Promise<boolean>;
}

export interface Speech {
  speak(text: string, options: { language: string; rate: number; pitch: number }): void;
  /** In the middle of a word, and what waits to be said goes too. */
  stop(): void;
  languages(): Promise<string[]>;
}

export interface Device {
  /** True on an ordinary web page only: false on the phone and in the preview. */
  isBrowserRuntime(): boolean;
  /** For tests. */
  setBrowserRuntime(value: boolean): void;
  buildSettings(): Record<string, unknown>;
  appVersion(): string | null;
  facts(): { manufacturer?: string; model?: string; osVersion?: string; apiLevel?: number; totalMemory?: number };
}

/** One turn of a conversation with an assistant. */
export type AssistantConversationTurn = { role: 'system' | 'user' | 'assistant'; content: string };

export type LiteRtLmBridgeConfig = {
  modelId: string;
  manifestId: string;
  modelPath?: string;
  mockMode: boolean;
  /** Without it only a pretended model may answer. */
  allowRealRuntime: boolean;
  maxOutputTokens: number;
  expectedFileName: string;
  expectedSizeBytes: number;
  expectedSha256: string;
  contextWindow: number;
  /** In order of preference. */
  backendPlan: readonly string[];
  cachePolicy: string;
  systemPrompt: string;
};

export type LocalModelStatus = {
  state?: string | null;
  nativeAvailable?: boolean;
  runtimeAvailable?: boolean;
  mockMode?: boolean;
  realRuntimeLoaded?: boolean;
  artifactValidated?: boolean;
  activeBackend?: string | null;
  backendLabel?: string | null;
  lastErrorCode?: string | null;
};

export type LiteRtLmGenerateResult = Pick<LocalModelStatus, 'mockMode' | 'activeBackend' | 'backendLabel'> & {
  content: string;
};

/** The runtime of the on-device language model. Rejections carry a `code` that begins with ERR_LITERT. */
export interface KoraLuneLiteRtLm {
  getStatus(): Promise<LocalModelStatus>;
  prepare(config: LiteRtLmBridgeConfig): Promise<LocalModelStatus>;
  load(config: LiteRtLmBridgeConfig): Promise<LocalModelStatus>;
  /** A system turn, where there is one, comes first. */
  generate(
    turns: readonly AssistantConversationTurn[],
    options: { temperature: number; maxOutputTokens: number },
  ): Promise<LiteRtLmGenerateResult>;
  /** A running `generate` ends soon after. */
  cancel(): Promise<LocalModelStatus>;
  unload(): Promise<LocalModelStatus>;
}

export interface LocalModel {
  /** `null`: this build has no runtime. */
  native(): KoraLuneLiteRtLm | null;
  install(substitute: KoraLuneLiteRtLm | null): void;
  /** Whether the runtime would load it into the memory that is free now. Asked before anything is downloaded. */
  fits(model: { bytes: number; contextTokens: number }): boolean;
}
