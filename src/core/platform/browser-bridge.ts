/** Stands in for the device's plug-ins in a browser: on the web with what browsers offer, otherwise as a played phone. */
import { lateArView, noArView } from './ar-view';
import { browserFiles } from './browser-files';
import { chooseFiles } from './choose-files';
import { fileNameAt } from './file-name';
import type { PictureSize } from './jpeg';
import type { InAppBrowser, NativeBridge } from './native-plugins';
import { once } from './once';
import { PlayedPhone } from './played-phone';
import { runtime } from './runtime';
import { settings } from './settings';
import { generateUniqueId } from './unique-id';

/**
 * For calls that have nothing to do in a browser but must still answer with a promise.
 */
const done = (): Promise<void> => Promise.resolve();
/** Milliseconds after which the panel of the played phone loads, so that the first page does not wait for it. */
const AFTER_START = 1000;

/**
 * On the web the plug-ins are returned as they are. Only a native runtime puts the phone on window
 * and wraps the plug-ins, so runtime has to be set before this is called.
 */
export function browserBridge(): NativeBridge {
  const phone = new PlayedPhone();
  const bridge = browserPlugins(phone);
  if (!runtime.native) return bridge;
  Object.assign(window, { playedPhone: phone });
  const showPanel = () => import('./test-panel').then(({ showTestPanel }) => showTestPanel(phone));
  // Waits twice: for the fixed time, then until the browser is idle. Browsers without
  // requestIdleCallback go on with a plain timeout.
  if (settings.mode === 'dev') setTimeout(() => (window.requestIdleCallback ?? setTimeout)(() => void showPanel()), AFTER_START);
  // The key becomes the plug-in's name in the notes, so badge.set(5) is noted as plug-in "badge",
  // method "set" and arguments [5].
  const recorded = Object.entries(bridge).map(([name, plugin]) => [name, phone.recorded(name, plugin as object)]);
  return Object.fromEntries(recorded) as NativeBridge;
}

/**
 * The browser keeps a loaded module, so calling this for each request loads the code once.
 */
const position = () => import('./browser-position');
const fitted = async (photo: File, size: PictureSize): Promise<File> => (await import('./jpeg')).fitPhoto(photo, size);

/** A plug-in whose code loads with the first call. All its methods answer with promises. */
function later<T extends object>(load: () => Promise<T>): T {
  const plugin = once(load);
  const method =
    (name: string | symbol) =>
    async (...args: unknown[]) => {
      const loaded = await plugin();
      // The loaded plug-in is passed as `this`, so its methods can use each other.
      return Reflect.apply(Reflect.get(loaded, name) as () => unknown, loaded, args);
    };
  // Any name reads as a method, and one that the plug-in lacks fails only when it is called. That
  // includes `then`, so the proxy itself must not be awaited or returned from an async function:
  // it would be taken for a promise.
  return new Proxy({} as T, { get: (_, name) => method(name) });
}

function browserPlugins(phone: PlayedPhone): NativeBridge {
  const files = browserFiles();
  // The id in front keeps two pictures with the same name apart, as a file written to a used
  // address replaces the one there.
  const keep = async (file: File): Promise<string> =>
    files.write(`${await files.folder('images')}${generateUniqueId()}-${file.name}`, file);
  let brightness = 0.8;
  let orientation: OrientationType = 'portrait-primary';

  return {
    files,
    device: {
      facts: () =>
        Promise.resolve({
          appId: runtime.native ? playedAppId() : settings.appId,
          appVersion: settings.version,
          model: phone.state.model,
          manufacturer: runtime.os === 'ios' ? 'Apple' : '',
          platform: runtime.os,
          osVersion: runtime.native ? '17' : '',
          uuid: 'browser',
          language: navigator.language,
          memory: (navigator as { deviceMemory?: number }).deviceMemory,
        }),
    },
    app: {
      minimise: done,
      // The function that ends the listening is dropped, so a listener stays as long as the page.
      onOpenLink: (listener) => void phone.on('link', listener),
    },
    position: {
      isAvailable: 'geolocation' in navigator,
      allow: async () => (await position()).allow(phone),
      read: async (options) => (await position()).read(phone, options),
    },
    network: {
      // A getter, as the answer changes while the page is open. A browser that is offline wins
      // over the switch: with the switch at "4g" this is "none" offline and "4g" online, while the
      // web gets "unknown" online.
      get type() {
        if (!navigator.onLine) return 'none';
        return runtime.native ? phone.state.network : 'unknown';
      },
      onChange(listener) {
        addEventListener('online', listener);
        addEventListener('offline', listener);
        // The phone's switches raise no event of the browser, so both sources are followed, and
        // the returned function has to leave all three.
        const unfollow = phone.on('change', listener);
        return () => {
          removeEventListener('online', listener);
          removeEventListener('offline', listener);
          unfollow();
        };
      },
    },
    camera: {
      async picture({ source, kind, quality, maxSize, onSeen }) {
        const size = { quality, maxSize };
        // Browsers leave out mediaDevices on pages without a secure connection; the camera then
        // falls through to the file dialog.
        if (source === 'camera' && navigator.mediaDevices) {
          const { takeFilm, takePhoto } = await import('./played-camera');
          const taken = await (kind === 'video' ? takeFilm() : takePhoto(size, onSeen));
          return taken && keep(taken);
        }
        // A closed dialog gives an empty list, so `file` is undefined and is returned as no
        // choice. Films are kept as they are, since fitting is for pictures.
        const [file] = await chooseFiles(kind === 'video' ? 'video/*' : 'image/*');
        return file && keep(kind === 'video' ? file : await fitted(file, size));
      },
      // The dialog knows one file or many but no number, so the list is cut afterwards: with a
      // limit of 3 and five files chosen, the first three are kept.
      async pickImages(limit, size = {}) {
        const kept: string[] = [];
        // One after the other: a phone has no room for many large pictures at once.
        for (const file of (await chooseFiles('image/*', { multiple: limit > 1 })).slice(0, limit)) {
          kept.push(await keep(await fitted(file, size)));
        }
        return kept;
      },
      onRestored(listener) {
        const restore = async (): Promise<void> => {
          const photo = await (await import('./played-camera')).restorePhoto();
          // Written to the files first, so that the listener gets an address, just as picture()
          // gives one.
          if (photo) listener(await keep(photo));
        };
        if (runtime.native) void restore();
      },
    },
    cameraPreview: later(async () => (await import('./played-preview')).playedPreview(keep)),
    arView: runtime.native ? lateArView(phone) : noArView,
    scanner: {
      scan: () =>
        new Promise((resolve) => {
          // The switch shows that a code is awaited: true for a single one, "watched" while
          // watch() takes one after the other.
          phone.set({ scanning: true });
          const unfollow = phone.on('scan', (text) => {
            unfollow();
            phone.set({ scanning: false });
            // A scan without text ends the waiting too, and counts as no choice.
            resolve(text ? { text } : undefined);
          });
        }),
      watch(found) {
        phone.set({ scanning: 'watched' });
        // An empty text is passed over here and the watching goes on until the returned function
        // is called.
        const unfollow = phone.on('scan', (text) => text && found(text));
        return () => {
          unfollow();
          phone.set({ scanning: false });
        };
      },
      onScan: (listener) => phone.on('hardwareScan', listener),
    },
    calendar: {
      async add(entry) {
        const { calendarFile } = await import('./calendar-file');
        // Each entry is written to the same address and replaces the one before. Calendar files
        // are not among the types that the browser shows, so open() saves this one under the name
        // event.ics.
        await files.open(await files.write(`${await files.folder('caches')}event.ics`, calendarFile(entry)), 'text/calendar');
      },
    },
    clipboard: {
      write: (text) => navigator.clipboard.writeText(text),
      read: () => navigator.clipboard.readText(),
    },
    share: {
      async open({ title, text, url, files: addresses = [] }) {
        // The played phone has no other apps to share with, so sharing always succeeds.
        if (runtime.native) return true;
        try {
          // All files or none: when one of two can't be read, the list is empty and the title,
          // text and address are shared without files.
          const files = await Promise.all(addresses.map(readFile)).catch(() => []);
          const isTaken = files.length > 0 && navigator.canShare({ files });
          // This also rejects when the user closes the browser's dialog, so false covers both a
          // failure and a change of mind.
          await navigator.share({ title, text, url, ...(isTaken && { files }) });
          return true;
        } catch {
          return false;
        }
      },
    },
    browser: { open: openWindow },
    directions: {
      hasApp: (app) => Promise.resolve(app === 'googlemaps' || (app === 'applemaps' && runtime.os === 'ios')),
      navigate(place) {
        // A pair of numbers becomes text with a comma, so [48, 2] is sent as 48%2C2. "_system"
        // asks for a real tab, even on the played phone.
        openWindow(`https://maps.google.com/maps?daddr=${encodeURIComponent(String(place))}`, '_system');
        return done();
      },
    },
    keyboard: {
      get isVisible() {
        return phone.state.keyboard;
      },
      hide() {
        focusedElement()?.blur();
        if (phone.state.keyboard) phone.hideKeyboard();
        return done();
      },
      setResizeMode: done,
    },
    orientation: {
      get type() {
        return runtime.native ? orientation : screen.orientation.type;
      },
      // Changes what `type` tells on the played phone and leaves the real screen alone. Whatever
      // is not "landscape" counts as portrait.
      lock(type) {
        orientation = type === 'landscape' ? 'landscape-primary' : 'portrait-primary';
        return done();
      },
      unlock: done,
    },
    statusBar: { show: done, hide: done, setStyle: done },
    splashScreen: { hide: done },
    textZoom: { usePreferred: done },
    brightness: {
      read: () => Promise.resolve(brightness),
      set(value) {
        brightness = value;
        return done();
      },
    },
    haptics: { impact: done },
    liveUpdates: async () => (await import('./played-updates')).playedUpdates(phone),
    rating: { prompt: async (options) => (await import('./played-rating')).askForRating(options) },
    push: { register: () => Promise.resolve('browser') },
    badge: { set: done },
    bluetooth: later(async () => (await import('./played-bluetooth')).playedBluetooth),
  };
}

/**
 * The id of the app that is played. Editions, and tenants with a build of their own, have their own app; the host's name
 * tells which.
 */
function playedAppId(): string {
  // The name ends at the first dot or dash. With the app id com.example.app, the hosts
  // shop.example.com and shop-test.example.com both give com.example.shop.
  const [name] = location.hostname.split(/[.-]/);
  return name === 'localhost' ? settings.appId : settings.appId.replace(/[^.]+$/, name);
}

/**
 * A new tab. The played phone opens a small window instead, which stands for the browser inside the app and may post
 * messages back.
 */
function openWindow(url: string, target?: string): InAppBrowser {
  const isInApp = runtime.native && target !== '_system';
  // With "noopener" window.open returns null even when the tab opens. So a window is followed only
  // when it is a popup, and null means a blocked window only there.
  const opened = window.open(url, '_blank', isInApp ? 'popup,width=420,height=760' : 'noopener');
  // One listener for each event; a second one replaces the first. A listener for "message" has to
  // be added in the same turn as the call, because the microtask below cuts `opener` when it finds
  // none.
  const listeners: Partial<Record<string, (detail: { message?: string; data?: unknown }) => void>> = {};
  const onMessage = ({ source, data }: MessageEvent): void => {
    if (source === opened) listeners['message']?.({ data });
  };
  if (opened) {
    // The opened page could send the client's own tab to another address through `opener`. Only a sign-on window keeps it, as it
    // sends messages back.
    queueMicrotask(() => listeners['message'] ?? (opened.opener = null));
    addEventListener('message', onMessage);
    // A page gets no event when another window closes, so this looks every 300 ms. "returned" is
    // raised again at each look while the window shows a page of the client, so its listener must
    // bear repeats.
    const watch = setInterval(() => {
      if (!opened.closed) {
        if (isOfClient(opened)) listeners['returned']?.({});
        return;
      }
      clearInterval(watch);
      removeEventListener('message', onMessage);
      listeners['exit']?.({});
    }, 300);
  } else if (isInApp) {
    // The timeout lets the caller add its listener first, as it gets the object with `on` only
    // after this.
    setTimeout(() => listeners['loaderror']?.({ message: 'The browser blocked the window.' }));
  }
  return { close: () => opened?.close(), on: (event, listener) => void (listeners[event] = listener) };
}

/** Whether the window shows a page of the client. The browser hides the addresses of other pages. */
function isOfClient(opened: Window): boolean {
  try {
    // Reading the origin of a foreign page throws, which is the answer "no" here.
    return opened.location.origin === location.origin;
  } catch {
    return false;
  }
}

/** The focused element, also inside shadow roots. */
function focusedElement(): HTMLElement | null {
  let focused = document.activeElement;
  // For an element inside a shadow root the document names only the host, so this goes down root
  // by root to the innermost one.
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused as HTMLElement | null;
}

async function readFile(address: string): Promise<File> {
  const answer = await fetch(address);
  // fetch resolves for an answer such as 404 too, whose page would otherwise be shared as the
  // file.
  if (!answer.ok) throw new Error('The file is not there');
  const content = await answer.blob();
  // The second argument lets relative addresses through, which URL alone would refuse.
  const name = fileNameAt(new URL(address, location.href).pathname) || 'file';
  return new File([content], name, { type: content.type });
}
