/**
 * What the client asks of the device it runs on. The device tells what happens to it by events: "backbutton", "pause" and
 * "resume" on the document; "keyboardWillShow" and "keyboardDidShow" (with `keyboardHeight`), "keyboardWillHide",
 * "keyboardDidHide" and "statusTap" on the window.
 */
import type { PictureSize } from './jpeg';

export interface DeviceFacts {
  /** The application's id in its store, for example "com.zuvexa.app". */
  appId: string;
  appVersion: string;
  /** For example "iPhone12,1". */
  model: string;
  manufacturer: string;
  platform: 'ios' | 'android' | 'web';
  osVersion: string;
  /** The id of this installation. */
  uuid: string;
  /** The language tag that the user prefers, region included where it is known. */
  language: string;
  /** In gigabytes, where the device tells it. */
  memory?: number;
}

export interface PositionFix {
  latitude: number;
  longitude: number;
  accuracy?: number;
}

/** "none" and "2g" are too little to work online. */
export type ConnectionType = 'wifi' | 'ethernet' | '5g' | '4g' | '3g' | '2g' | 'cellular' | 'none' | 'unknown';

export interface PictureOptions extends PictureSize {
  source: 'camera' | 'library';
  kind: 'picture' | 'video';
  /** Gets a small picture of the photo at once, as a data address, on devices that have one before the photo is stored. */
  onSeen?: (picture: string) => void;
}

export interface DatePickerOptions {
  date: Date;
  mode: 'date' | 'time' | 'datetime';
  minDate?: Date;
  maxDate?: Date;
  minuteInterval: number;
  is24Hour: boolean;
  /** Without `now` the picker has no button for the present time. */
  texts: { ok: string; cancel: string; today: string; done: string; now?: string };
  /** The colour of the buttons. */
  colour?: string;
  locale: string;
}

export interface InAppBrowser {
  close(): void;
  /**
   * Events: "exit" when the browser has closed, "loaderror" with a `message`, "message" with the `data` that the page posts,
   * and "returned" when it shows a page of the client.
   */
  on(
    event: 'exit' | 'loaderror' | 'message' | 'returned',
    listener: (detail: { message?: string; data?: unknown }) => void,
  ): void;
}

/** An app that leads the way to a place. */
export type MapsApp = 'googlemaps' | 'applemaps' | 'citymapper';

/** Brings a newer client to the device without its store. */
export interface LiveUpdates {
  getConfiguration(): Promise<{ channel?: string }>;
  configure(options: { channel: string }): Promise<void>;
  checkForUpdate(): Promise<{ available: boolean; build?: string }>;
  /** Tells from 0 to 100 how far it is. */
  downloadUpdate(progress: (percentage: number) => void): Promise<void>;
  /** Fails when the maker has not signed the new client; the running one then stays. */
  extractUpdate(): Promise<void>;
  /** Starts with the new client. */
  reloadApp(): Promise<void>;
}

/** What the question for a rating says, and where the answer leads. */
export interface RatingOptions {
  displayAppName: string;
  useLanguage: string;
  simpleMode: boolean;
  storeAppURL: { ios: string; android: string };
  customLocale: Record<string, string>;
}

export interface CalendarEntry {
  title: string;
  location?: string;
  notes?: string;
  start: Date;
  end: Date;
  /** The name of the calendar, which is created when the device has none of that name. */
  calendar: string;
}

export interface NativeBridge {
  device: {
    facts(): Promise<DeviceFacts>;
  };
  app: {
    minimise(): Promise<void>;
    /** Calls the listener with each link that opens the app, also with the one that started it. */
    onOpenLink(listener: (link: string) => void): void;
  };
  position: {
    readonly isAvailable: boolean;
    /** Asks the user whether the app may know the position. It does not wait for a position, as indoors none may come. */
    allow(): Promise<boolean>;
    read(options: PositionOptions): Promise<PositionFix>;
  };
  network: {
    /** Undefined until the device has reported it. */
    readonly type: ConnectionType | undefined;
    onChange(listener: () => void): () => void;
  };
  /** Files are named by their addresses, "file://…". */
  files: {
    /** The address of a folder, made when missing and ending in "/". */
    folder(name: string): Promise<string>;
    read(address: string): Promise<Blob>;
    /** In bytes; fails with "NOT_FOUND_ERR" where there is no such file. */
    size(address: string): Promise<number>;
    write(address: string, content: Blob): Promise<string>;
    copy(address: string, target: string): Promise<string>;
    remove(address: string): Promise<void>;
    download(url: string, target: string): Promise<string>;
    /** Shows a file in the program that the device has for its type. */
    open(address: string, mimeType: string): Promise<void>;
    saveToAlbum(address: string, album: string): Promise<string>;
    /** The address under which a page may show the file. */
    displayUrl(address: string): string;
  };
  /** `picture` and `pickImages` answer the addresses of files; without one nothing was chosen. */
  camera: {
    picture(options: PictureOptions): Promise<string | undefined>;
    pickImages(limit: number, size?: PictureSize): Promise<string[]>;
    /** Calls the listener with the photo that was taken while the system had ended the app. */
    onRestored(listener: (address: string) => void): void;
  };
  /** Shows the camera's picture behind the page, whose background has to be transparent. */
  cameraPreview: {
    start(): Promise<void>;
    stop(): Promise<void>;
    /** Takes a photo and answers the address of its file. */
    capture(size: PictureSize): Promise<string>;
    /** What is seen now, small, as a data address. */
    snapshot(): Promise<string>;
    /** Changes between the camera at the back and the one at the front. */
    flip(): Promise<void>;
    flashModes(): Promise<string[]>;
    setFlashMode(mode: string): Promise<void>;
  };
  /** Shows a page over the app that draws on the camera's picture. `close` ends it at any time, even while it is loading. */
  arView: {
    readonly isAvailable: boolean;
    /** Fails with the reason when the device lacks one of the features. */
    check(features: readonly string[]): Promise<void>;
    /** Resolves when functions of the page can be called. */
    load(url: string, features: readonly string[], options: { camera_position: 'back' | 'front' }): Promise<void>;
    /** Calls a function of the page by its name, for example "World.loadTargets". The arguments go as JSON. */
    call(name: string, ...args: unknown[]): void;
    /** Sets the listener for the page's messages; it replaces the one before. */
    onMessage(listener: (message: unknown) => void): void;
    /** The page stays as it is until `show`. */
    hide(): void;
    show(): void;
    close(): void;
  };
  scanner: {
    scan(options: { showFlipCameraButton?: boolean; showTorchButton?: boolean }): Promise<{ text: string } | undefined>;
    /** Reports codes that the device sees while a page shows the camera, until the returned function is called. */
    watch(found: (text: string) => void): () => void;
    /** Codes read by a scanner that is built into the device. */
    onScan(listener: (text: string) => void): () => void;
  };
  /** The device's own wheels or calendar; without them the client shows its own. */
  datePicker?: {
    /** Answers nothing when the user gave up. */
    pick(options: DatePickerOptions): Promise<Date | undefined>;
  };
  calendar: {
    /** Opens the device's own editor for an event, filled in. */
    add(entry: CalendarEntry): Promise<unknown>;
  };
  clipboard: {
    write(text: string): Promise<void>;
    read(): Promise<string>;
  };
  share: {
    /** Answers false when the user has shared nothing. `files` are addresses. */
    open(content: { title?: string; text?: string; url?: string; files?: string[] }): Promise<boolean>;
  };
  browser: {
    /** "_system" opens the device's browser, anything else a window of the app. */
    open(url: string, target?: string, options?: string): InAppBrowser;
  };
  directions: {
    hasApp(app: MapsApp): Promise<boolean>;
    /** Leads to an address or a position with the given app. Without an app the device asks which one to use. */
    navigate(place: string | readonly [latitude: number, longitude: number], app?: MapsApp): Promise<void>;
  };
  keyboard: {
    readonly isVisible: boolean;
    hide(): Promise<void>;
    setResizeMode(mode: 'native' | 'none'): Promise<void>;
  };
  orientation: {
    readonly type: OrientationType;
    lock(type: 'portrait' | 'portrait-primary' | 'landscape'): Promise<void>;
    unlock(): Promise<void>;
  };
  statusBar: {
    show(): Promise<void>;
    hide(): Promise<void>;
    /** The colour of its signs: dark ones on a light page. */
    setStyle(style: 'light' | 'dark'): Promise<void>;
  };
  /** The picture that covers the app until it has something to show. */
  splashScreen: {
    hide(): Promise<void>;
  };
  textZoom: {
    /** Whether the system's text size enlarges the app's texts. */
    usePreferred(use: boolean): Promise<void>;
  };
  /** Loads with its first use. */
  liveUpdates(): Promise<LiveUpdates>;
  rating: {
    prompt(options: RatingOptions): Promise<void>;
  };
  /** From 0 to 1. */
  brightness: {
    read(): Promise<number>;
    set(value: number): Promise<void>;
  };
  haptics: {
    impact(strength: 'light' | 'medium' | 'heavy'): Promise<void>;
  };
  push: {
    /** Answers the address at which the device's push system reaches the app. */
    register(options: { android?: object; ios?: object }): Promise<string>;
  };
  /** The support's chat, where the device brings it; elsewhere the page draws its own. */
  supportChat?: {
    /** Signs the user in there, without the button that floats over the app. */
    start(userId: string): Promise<void>;
    update(user: object): Promise<void>;
    show(): Promise<void>;
    logout(): Promise<void>;
    trackEvent(name: string, data?: object): Promise<void>;
    registerForPush(token: string): Promise<void>;
    unreadCount(): Promise<number>;
  };
  /** The number on the app's icon; 0 takes it away. */
  badge: {
    set(count: number): Promise<void>;
  };
  bluetooth: {
    initialize(): Promise<'enabled' | 'disabled'>;
    startScan(service: string, found: (device: { address: string; name: string }) => void): Promise<void>;
    stopScan(): Promise<void>;
  };
}
