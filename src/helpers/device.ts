/** Finds out about layout and device. The layout is asked for each element: a phone preview in a desktop page is a phone. */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { enclosingElement } from './dom';

interface LayoutElement extends Element {
  /** The device frame around this element, or null; remembered until the element is moved. */
  __device?: Element | null;
}

const NOTCH_IPHONES = [
  'iPhone10,3',
  'iPhone10,6',
  'iPhone11,2',
  'iPhone11,4',
  'iPhone11,6',
  'iPhone11,8',
  'iPhone12,1',
  'iPhone12,3',
  'iPhone12,5',
  'iPhone13,',
];
const IPAD_PROS = ['iPad8,1', 'iPad8,2', 'iPad8,3', 'iPad8,4', 'iPad8,5', 'iPad8,6', 'iPad8,7', 'iPad8,8'];
const SMALL_IPHONES = ['iPhone5,2', 'iPhone6,1', 'iPhone6,2', 'iPhone5,1'];
/** Classes on the host of a layout that say nothing about the device. */
const OTHER_CLASSES = ['ion-page', 'hydrated'];

const emulation = { preview: false, notch: false };
let deviceModel = '';

export const isNativeShell = (): boolean => runtime.native;
export const isIOSDevice = (): boolean => runtime.os === 'ios';
export const isAndroidDevice = (): boolean => runtime.os === 'android';
export const isTablet = (): boolean => runtime.tablet;

/** Whether the client runs inside a device frame instead of filling the screen. */
export const isEmulatedPreview = (): boolean => emulation.preview;

export function emulateDevice(change: Partial<typeof emulation>): void {
  Object.assign(emulation, change);
}

/** Called once at start by the device plug-in, for example with "iPhone12,1". */
export function setDeviceModel(model: string): void {
  deviceModel = model;
}

/** Whether the device is one of these models, whatever its system. */
export const isDeviceModel = (...models: string[]): boolean => models.includes(deviceModel);

/** How the names of handheld devices with a built-in barcode reader begin. */
const READER_MODELS = /^(zebra|TC\d|MC\d|EC\d|ET\d)/i;
export const isZebraDevice = (): boolean => READER_MODELS.test(deviceModel);

const isModel = (prefixes: string[]): boolean => isIOSDevice() && prefixes.some((prefix) => deviceModel.startsWith(prefix));
export const isNotchIphone = (): boolean => emulation.notch || isModel(NOTCH_IPHONES);
export const isIpadProModel = (): boolean => isModel(IPAD_PROS);
export const isSmallIphone = (): boolean => isModel(SMALL_IPHONES);

export const isMobileHost = (element?: Element | null): boolean => hasLayout(element, 'mobile');
export const isWebHost = (element?: Element | null): boolean => hasLayout(element, 'web');

function hasLayout(element: LayoutElement | null | undefined, layout: 'web' | 'mobile'): boolean {
  const host = frameOf(element) ?? rootHost();
  if (host) return host.classList.contains(layout);
  const config = (globalThis as { ZUVEXA?: { config?: { _isMobile?: boolean; _isWeb?: boolean } } }).ZUVEXA?.config;
  return Boolean(layout === 'web' ? config?._isWeb : config?._isMobile);
}

/** Looks upwards for the first element that knows its frame; all elements within have the same one. */
function frameOf(element?: LayoutElement | null): Element | null {
  let current = element;
  while (current && current.__device === undefined) {
    if (current.matches('zux-device')) return current;
    current = enclosingElement(current);
  }
  return current?.__device ?? null;
}

/** An element that is removed may come back inside another frame, so its own is looked up again. */
export function forgetFrame(element: LayoutElement): void {
  element.__device = undefined;
}

function rootHost(): Element | null {
  if (typeof document === 'undefined') return null;
  return document.querySelector('app-root') ?? document.querySelector('zux-app') ?? document.querySelector('workshop-root');
}

/** The classes that styles of an element may use: the layout of its host, the device, the direction of reading. */
export function deviceClasses(element: LayoutElement): Record<string, boolean> {
  element.__device = frameOf(element);
  const host = element.__device ?? rootHost();
  const classes: Record<string, boolean> = {};
  if (host?.classList.length) {
    for (const name of host.classList) if (!OTHER_CLASSES.includes(name)) classes[name] = true;
  } else {
    classes['mobile'] = true;
  }
  if (document.dir === 'rtl') classes['rtl'] = true;
  if (isNotchIphone()) classes['iphone-x'] = true;
  if (isIpadProModel()) classes['ipad-pro'] = true;
  if (isTablet()) classes['tablet'] = true;
  if (isEmulatedPreview()) classes['emulate-preview'] = true;
  if (isLandscape()) classes['landscape'] = true;
  if (isNativeShell()) {
    classes['ios'] = isIOSDevice();
    classes['android'] = isAndroidDevice();
  }
  return classes;
}

function isLandscape(): boolean {
  return isNativeShell() ? nativeBridge().orientation.type.startsWith('landscape') : window.orientation === 90;
}

/** Whether this is a phone with little memory. */
export const isLowEndDevice = (isNative: boolean, { memory = Infinity }: { memory?: number }): boolean => isNative && memory <= 2;

export const isFirefoxBrowser = (): boolean => navigator.userAgent.includes('Firefox');
export const isSafariBrowser = (): boolean => /^((?!chrome|chromium|android|crios|fxios).)*safari/i.test(navigator.userAgent);

/** Whether the system asks for visible scrollbars, as with high contrast. */
export const isScrollbarForced = (): boolean => matchMedia('(forced-colors: active)').matches;
