/**
 * The device's plug-ins under the names that the client uses. Written from the documentation of the plug-ins and never run
 * on a device. The native shell registers them, so the client needs none of their packages.
 */
import { noArView } from './ar-view';
import { chooseFiles } from './choose-files';
import { toDataUrl } from './data-url';
import { fileNameAt } from './file-name';
import type {
  ConnectionType,
  DeviceFacts,
  InAppBrowser,
  LiveUpdates,
  MapsApp,
  NativeBridge,
  PositionFix,
} from './native-plugins';
import { generateUniqueId } from './unique-id';

/**
 * The caller names the type of the answer. Nothing checks it when the code runs, so each type has
 * to match what the plug-in really sends.
 */
type Call = <Answer = void>(options?: object) => Promise<Answer>;
type Listen = (event: string, listener: (detail: never) => void) => Promise<{ remove(): void }>;
export type ShellPlugins = Record<string, Record<string, Call> & { addListener: Listen }>;

/**
 * Adds listeners for the back button, the network and the keyboard right away, so it is meant to
 * be called once for a page. `displayUrl` turns an address on the device into one that the page
 * can load.
 */
export function deviceBridge(plugins: ShellPlugins, displayUrl: (address: string) => string): NativeBridge {
  const { App, Device, Filesystem, Camera, Media, Clipboard, BluetoothLe } = plugins;
  // Without a listener the shell itself goes back in the history, and "backbutton" is never raised.
  void App.addListener('backButton', () => undefined);
  // Makes the folder when needed and gives its address with a slash at the end, so that callers
  // can simply append a file name.
  const folder = async (name: string): Promise<string> => {
    // Matters for "Download" alone, which goes where the user can find it: DOCUMENTS on an iPhone
    // or iPad, EXTERNAL_STORAGE elsewhere. A folder such as "images" stays in DATA.
    const shared = /iphone|ipad/i.test(navigator.userAgent) ? 'DOCUMENTS' : 'EXTERNAL_STORAGE';
    const place = { path: name, directory: name === 'Download' ? shared : 'DATA' };
    // A failure is passed over, as the folder may be there already.
    await Filesystem['mkdir']({ ...place, recursive: true }).catch(() => undefined);
    return `${(await Filesystem['getUri']<{ uri: string }>(place)).uri}/`;
  };
  const write = async (path: string, content: Blob): Promise<string> => {
    // The plug-in takes text, not bytes. Base64 is a third longer, so a file of 3 MB crosses as
    // about 4 MB and is held in memory whole.
    const data = await toDataUrl(content);
    return (await Filesystem['writeFile']<{ uri: string }>({ path, data, recursive: true })).uri;
  };

  // The listener for Bluetooth results, kept here because startScan adds it and stopScan has to
  // remove it.
  let scan: { remove(): void } | undefined;

  return {
    device: {
      async facts() {
        // The four questions don't depend on each other and are asked together. If one fails,
        // there are no facts at all.
        const [app, info, id, language] = await Promise.all([
          App['getInfo']<{ id: string; version: string }>(),
          Device['getInfo']<Pick<DeviceFacts, 'model' | 'manufacturer' | 'platform' | 'osVersion'>>(),
          Device['getId']<{ identifier: string }>(),
          Device['getLanguageTag']<{ value: string }>(),
        ]);
        return { ...info, appId: app.id, appVersion: app.version, uuid: id.identifier, language: language.value };
      },
    },
    app: {
      minimise: () => App['minimizeApp'](),
      onOpenLink(listener) {
        // Tells of links that are opened while the app runs. The link that started it came before
        // any listener, so it is asked for separately below.
        void App.addListener('appUrlOpen', ({ url }: { url: string }) => listener(url));
        void App['getLaunchUrl']<{ url?: string } | undefined>().then((launch) => launch?.url && listener(launch.url));
      },
    },
    position: {
      isAvailable: true,
      async allow() {
        const { location } = await plugins['Geolocation']['requestPermissions']<{ location: string }>();
        // Any other answer, such as "denied", counts as no.
        return location === 'granted';
      },
      read: async (options) => (await plugins['Geolocation']['getCurrentPosition']<{ coords: PositionFix }>(options)).coords,
    },
    arView: noArView,
    network: followNetwork(plugins['Network']),
    files: {
      folder,
      write,
      displayUrl,
      // The page loads the content through its display address, as with any other resource.
      read: async (address) => (await fetch(displayUrl(address))).blob(),
      async size(path) {
        // Whatever the reason of the failure, the caller sees the same NOT_FOUND_ERR that the
        // played phone gives for a missing file.
        const facts = await Filesystem['stat']<{ size: number }>({ path }).catch(() => null);
        if (!facts) throw new Error('NOT_FOUND_ERR');
        return facts.size;
      },
      copy: async (from, to) => (await Filesystem['copy']<{ uri: string }>({ from, to })).uri,
      remove: (path) => Filesystem['deleteFile']({ path }),
      async download(url, path) {
        await plugins['FileTransfer']['downloadFile']({ url, path });
        return path;
      },
      open: (filePath, contentType) => plugins['FileOpener']['open']({ filePath, contentType }),
      async saveToAlbum(path, name) {
        // Looks the album up by name each time it is called: once to see whether it exists, and
        // again after createAlbum, to get the identifier of the new one.
        const find = async (): Promise<string | undefined> => {
          const { albums } = await Media['getAlbums']<{ albums: { name: string; identifier: string }[] }>();
          return albums.find((album) => album.name === name)?.identifier;
        };
        if (!(await find())) await Media['createAlbum']({ name });
        // Told by the ending, in capitals or not: clip.MP4 is saved as a video, and everything but
        // mp4 and mov as a photo.
        const save = /\.(mp4|mov)$/i.test(path) ? 'saveVideo' : 'savePhoto';
        // When the plug-in does not tell where the saved file is, the address of the source is
        // given back.
        return (await Media[save]<{ filePath?: string }>({ path, albumIdentifier: await find() })).filePath ?? path;
      },
    },
    camera: {
      async picture({ source, kind, quality, maxSize }) {
        const fromCamera = source === 'camera';
        if (kind === 'picture') {
          const options = {
            source: fromCamera ? 'CAMERA' : 'PHOTOS',
            resultType: 'uri',
            quality,
            width: maxSize,
            height: maxSize,
          };
          // A path means that a picture was taken or chosen; undefined means that the user closed
          // the page. Other errors go on to the caller.
          return (await unlessGivenUp(Camera['getPhoto']<{ path: string }>(options)))?.path;
        }
        // Films come through the browser's file dialog, which gives a File and no address. It is
        // therefore written to the images folder, with an id in front that keeps films of the same
        // name apart.
        const [video] = await chooseFiles('video/*', { fromCamera });
        return video && write(`${await folder('images')}${generateUniqueId()}-${video.name}`, video);
      },
      async pickImages(limit, { quality, maxSize } = {}) {
        const options = { limit, quality, width: maxSize, height: maxSize };
        const chosen = await unlessGivenUp(Camera['pickImages']<{ photos: { path: string }[] }>(options));
        // A closed page gives an empty list, so callers need not tell it from choosing nothing.
        return (chosen?.photos ?? []).map(({ path }) => path);
      },
      onRestored(listener) {
        void App.addListener('appRestoredResult', ({ pluginId, success, data }: RestoredResult) => {
          // The event can carry the result of any plug-in, so the name is checked, and a result
          // without a path is passed over.
          if (pluginId === 'Camera' && success && data?.path) listener(data.path);
        });
      },
    },
    cameraPreview: bindPreview(plugins['CameraPreview']),
    scanner: {
      async scan() {
        const read = await unlessGivenUp(plugins['BarcodeScanner']['scan']<{ barcodes: { rawValue: string }[] }>());
        // When several codes are in view the first one counts. A closed page and an empty list
        // both leave `code` undefined.
        const [code] = read?.barcodes ?? [];
        return code && { text: code.rawValue };
      },
      watch: () => () => undefined,
      // Built-in scanners type the codes like a keyboard, and pages read them from there.
      onScan: () => () => undefined,
    },
    datePicker: plugins['DatePicker'] && {
      async pick(options) {
        const picked = await unlessGivenUp(plugins['DatePicker']['pick']<{ value?: string }>(options));
        // The plug-in sends the date as text. No text means that nothing was picked, and must not
        // reach Date, which would make an invalid date of it.
        return picked?.value ? new Date(picked.value) : undefined;
      },
    },
    calendar: {
      async add({ calendar, title, location, notes: description, start, end }) {
        const { CapacitorCalendar } = plugins;
        // Comes first, as listing and making calendars need the permission.
        await CapacitorCalendar['requestFullCalendarAccess']();
        const { result } = await CapacitorCalendar['listCalendars']<{ result: { id: string; title: string }[] }>();
        // The calendar is known by its title. It is made when no title matches, so a calendar that
        // the user has renamed is not found and a new one is made.
        const known = result.find((candidate) => candidate.title === calendar)?.id;
        const calendarId = known ?? (await CapacitorCalendar['createCalendar']<{ id: string }>({ title: calendar })).id;
        // Times go as milliseconds, since a Date would not cross to the native side as a number.
        const event = { title, location, description, startDate: start.getTime(), endDate: end.getTime(), calendarId };
        await unlessGivenUp(CapacitorCalendar['createEventWithPrompt'](event));
      },
    },
    clipboard: {
      write: (string) => Clipboard['write']({ string }),
      read: async () => (await Clipboard['read']<{ value: string }>()).value,
    },
    share: {
      async open({ files = [], ...content }) {
        // Files are copied to the device first, for other apps to open. One that can't be copied is left out.
        const place = files.length ? await folder('Shared') : '';
        // Gives a list, so that a failed copy can be an empty one and vanish in flat(): [[a], [],
        // [c]] becomes [a, c].
        const copy = async (url: string): Promise<string[]> => {
          // URL throws for a relative address. As this function is async, that becomes a rejection
          // too, and just this file is left out.
          const path = `${place}${fileNameAt(new URL(url).pathname) || 'file'}`;
          await plugins['FileTransfer']['downloadFile']({ url, path });
          return [path];
        };
        const copies = (await Promise.all(files.map((url) => copy(url).catch(() => [])))).flat();
        // Without copies the count is 0, and spreading it adds nothing, so the plug-in gets no
        // `files` at all.
        const shared = { ...content, ...(copies.length && { files: copies }) };
        // Any answer counts as shared, even an empty object. A closed page gives undefined and so
        // false, while other errors still reject.
        return (await unlessGivenUp(plugins['Share']['share']<object>(shared))) !== undefined;
      },
    },
    browser: {
      open: (url, target) => openInApp(plugins['InAppBrowser'], url, target === '_system'),
    },
    directions: {
      async hasApp(app) {
        // The scheme and a colon are enough to ask whether an app answers to it, as in
        // "comgooglemaps:".
        const url = `${MAPS_APPS[app]}:`;
        return (await plugins['AppLauncher']['canOpenUrl']<{ value: boolean }>({ url })).value;
      },
      async navigate(place, app) {
        await plugins['AppLauncher']['openUrl']({ url: directionsAddress(place, app) });
      },
    },
    keyboard: followKeyboard(plugins['Keyboard']),
    orientation: {
      get type() {
        // Older web views do not tell it.
        return (screen.orientation as ScreenOrientation | undefined)?.type ?? 'portrait-primary';
      },
      lock: (orientation) => plugins['ScreenOrientation']['lock']({ orientation }),
      unlock: () => plugins['ScreenOrientation']['unlock'](),
    },
    statusBar: {
      show: () => plugins['StatusBar']['show'](),
      hide: () => plugins['StatusBar']['hide'](),
      // The plug-in has its names in capitals, so "dark" is sent as "DARK".
      setStyle: (page) => plugins['StatusBar']['setStyle']({ style: page.toUpperCase() }),
    },
    splashScreen: {
      hide: () => plugins['SplashScreen']['hide'](),
    },
    textZoom: {
      async usePreferred(use) {
        // Turning it off sets 1 rather than skipping the call, as an enlargement set earlier would
        // otherwise stay.
        const { value } = use ? await plugins['TextZoom']['getPreferred']<{ value: number }>() : { value: 1 };
        await plugins['TextZoom']['set']({ value });
      },
    },
    brightness: {
      read: async () => (await plugins['ScreenBrightness']['getBrightness']<{ brightness: number }>()).brightness,
      set: (brightness) => plugins['ScreenBrightness']['setBrightness']({ brightness }),
    },
    haptics: { impact: (strength) => plugins['Haptics']['impact']({ style: strength.toUpperCase() }) },
    liveUpdates: () => Promise.resolve(bindUpdates(plugins['LiveUpdate'])),
    rating: { prompt: (options) => plugins['AppRate']['prompt']({ ...options, immediately: true }) },
    push: { register: () => registerPush(plugins['PushNotifications']) },
    supportChat: plugins['Intercom'] && bindSupportChat(plugins['Intercom']),
    badge: { set: (count) => plugins['Badge']['set']({ count }) },
    bluetooth: {
      async initialize() {
        // Fails without the permission of the user or the system.
        const isReady = await BluetoothLe['initialize']().then(
          () => BluetoothLe['isEnabled']<{ value: boolean }>(),
          () => ({ value: false }),
        );
        return isReady.value ? 'enabled' : 'disabled';
      },
      async startScan(service, found) {
        // The listener is there before the scan is requested, so that the first devices are not
        // missed. Call stopScan before starting again: a second start replaces the kept listener,
        // and the first could no longer be removed.
        scan = await BluetoothLe.addListener('onScanResult', ({ device }: { device: { deviceId: string; name?: string } }) =>
          found({ address: device.deviceId, name: device.name ?? '' }),
        );
        await BluetoothLe['requestLEScan']({ services: [service] });
      },
      async stopScan() {
        // Removed before the scan ends, so that no late result reaches the page. Stopping without
        // a start does no harm here, as there is nothing to remove.
        scan?.remove();
        await BluetoothLe['stopLEScan']();
      },
    },
  };
}

/** The URL schemes that open these apps. */
const MAPS_APPS = { googlemaps: 'comgooglemaps', applemaps: 'maps', citymapper: 'citymapper' };

function directionsAddress(place: string | readonly number[], app?: MapsApp): string {
  const target = encodeURIComponent(String(place));
  if (app === 'citymapper') return `citymapper://directions?${typeof place === 'string' ? 'endaddress' : 'endcoord'}=${target}`;
  return app ? `${MAPS_APPS[app]}://?daddr=${target}` : `geo:0,0?q=${target}`;
}

/** Undefined when the user has closed the plug-in's page without choosing anything. */
const unlessGivenUp = <Answer>(choosing: Promise<Answer>): Promise<Answer | undefined> =>
  choosing.catch((error: Error) => {
    // The wording is all that tells the two cases apart: "User cancelled photos app" becomes
    // undefined, "No camera" is thrown again. Any plug-in used with this has to have "cancel" in
    // the message for a closed page.
    if (/cancel/i.test(error.message)) return undefined;
    throw error;
  });

/**
 * Keeps the latest type at hand, because the bridge reads it without waiting while the plug-in
 * answers later.
 */
function followNetwork(plugin: ShellPlugins[string]): NativeBridge['network'] {
  const listeners = new Set<() => void>();
  // Undefined until the first status arrives. The listeners are called for that one too, so a page
  // that read it early hears of the real type.
  let type: ConnectionType | undefined;
  const update = (status: { connectionType: ConnectionType }): void => {
    type = status.connectionType;
    for (const listener of listeners) listener();
  };
  // When the first question fails, the type stays unknown until the network changes.
  void plugin['getStatus']<{ connectionType: ConnectionType }>().then(update, () => undefined);
  void plugin.addListener('networkStatusChange', update);
  return {
    get type() {
      return type;
    },
    onChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

const bindSupportChat = (plugin: ShellPlugins[string]): NativeBridge['supportChat'] => ({
  async start(userId) {
    // Hides the plug-in's own button before the user is registered, so that the messenger opens
    // through show().
    await plugin['hideLauncher']();
    await plugin['registerIdentifiedUser']({ userId });
  },
  update: (user) => plugin['updateUser'](user),
  show: () => plugin['displayMessenger'](),
  logout: () => plugin['logout'](),
  trackEvent: (name, data) => plugin['logEvent']({ name, data }),
  registerForPush: (value) => plugin['sendPushTokenToIntercom']({ value }),
  unreadCount: async () => (await plugin['unreadConversationCount']<{ value: number }>()).value,
});

/**
 * What Android hands over when it starts the app again. It may have closed the app to free memory, while the user was in
 * another one such as the camera.
 */
interface RestoredResult {
  pluginId: string;
  success: boolean;
  data?: { path?: string };
}

const bindPreview = (plugin: ShellPlugins[string]): NativeBridge['cameraPreview'] => ({
  // `storeToFile` makes capture() answer with a path instead of the picture itself. `toBack` puts
  // the camera's image behind the page, so the page has to be transparent where it should be seen.
  start: () => plugin['start']({ position: 'rear', toBack: true, storeToFile: true, disableAudio: true }),
  stop: () => plugin['stop'](),
  async capture({ quality, maxSize }) {
    const { value } = await plugin['capture']<{ value: string }>({ quality, width: maxSize, height: maxSize });
    return value.startsWith('file:') ? value : `file://${value}`;
  },
  async snapshot() {
    const { value } = await plugin['captureSample']<{ value: string }>({ quality: 60 });
    // The sample comes as bare base64. With this in front, an image element can show it directly.
    return `data:image/jpeg;base64,${value}`;
  },
  flip: () => plugin['flip'](),
  flashModes: async () => (await plugin['getSupportedFlashModes']<{ result: string[] }>()).result,
  setFlashMode: (flashMode) => plugin['setFlashMode']({ flashMode }),
});

const bindUpdates = (plugin: ShellPlugins[string]): LiveUpdates => ({
  getConfiguration: () => plugin['getConfiguration'](),
  configure: (options) => plugin['configure'](options),
  checkForUpdate: () => plugin['checkForUpdate'](),
  async downloadUpdate(progress) {
    // Waits until the listener is in place, so that no early progress is lost.
    const listener = await plugin.addListener('downloadProgress', ({ value }: { value: number }) => progress(value));
    // The listener goes after a failure as well, or the next download would report to this one's
    // caller too. The failure itself still reaches the caller.
    await plugin['downloadUpdate']().finally(() => listener.remove());
  },
  extractUpdate: () => plugin['extractUpdate']({ verifySignature: true }),
  reloadApp: () => plugin['reloadApp'](),
});

/**
 * The token does not come as the answer of register() but by an event, so the promise is settled
 * from the listeners. They are added before anything is asked. The first outcome counts, and later
 * events change nothing.
 */
function registerPush(plugin: ShellPlugins[string]): Promise<string> {
  return new Promise((resolve, reject) => {
    void plugin.addListener('registration', ({ value }: { value: string }) => resolve(value));
    void plugin.addListener('registrationError', ({ error }: { error: string }) => reject(new Error(error)));
    plugin['requestPermissions']()
      .then(() => plugin['register']())
      .catch(reject);
  });
}

function followKeyboard(plugin: ShellPlugins[string]): NativeBridge['keyboard'] {
  // Starts as hidden and follows the events that the shell raises on window, so the bridge can
  // tell it without asking the plug-in.
  let isVisible = false;
  addEventListener('keyboardDidShow', () => (isVisible = true));
  addEventListener('keyboardDidHide', () => (isVisible = false));
  return {
    get isVisible() {
      return isVisible;
    },
    hide: () => plugin['hide'](),
    setResizeMode: (mode) => plugin['setResizeMode']({ mode }),
  };
}

function openInApp(plugin: ShellPlugins[string], url: string, inSystem: boolean): InAppBrowser {
  // Kept without waiting, so that the caller gets its object at once and can add listeners while
  // the page opens.
  const opened = plugin[inSystem ? 'openInExternalBrowser' : 'openInWebView']({ url });
  return {
    close: () => void plugin['close'](),
    on(event, listener) {
      if (event === 'exit') void plugin.addListener('browserClosed', () => listener({}));
      // A promise keeps its outcome, so a listener that is added after the failure still hears of
      // it.
      if (event === 'loaderror') opened.catch((error: Error) => listener({ message: error.message }));
      if (event === 'returned') {
        void plugin.addListener('browserPageNavigationCompleted', ({ url: shown }: { url?: string }) => {
          // The event comes for every page that has loaded. Foreign ones, such as the steps of a
          // sign-on elsewhere, and those without an address are passed over.
          if (shown && isOfClient(shown)) listener({});
        });
      }
      // The whole event is handed on as `data`, which gives listeners the same form as the
      // browser's window does.
      if (event === 'message') void plugin.addListener('messageReceived', (data: unknown) => listener({ data }));
    },
  };
}

/** On a device the client's own pages may have an address at "localhost". */
const isOfClient = (address: string): boolean =>
  address.includes('://localhost') || (URL.canParse(address) && new URL(address).origin === location.origin);
