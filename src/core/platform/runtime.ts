/**
 * Which device the client runs on, or plays. It is decided once, when the page starts. Inside the native shell, the shell
 * tells the device. In a browser the address may ask for a played phone (`?device=phone`, `iphone` or `tablet`, until
 * `?device=web`; the tab remembers it): the client then has the phone layout, and the browser stands in for the device.
 * Small touch screens get the phone layout by themselves, and so does everybody at a host such as
 * "tolvarin-mobile.example.com".
 */
export interface Runtime {
  layout: 'web' | 'mobile';
  /** True inside the native shell, and while the browser plays a phone. */
  native: boolean;
  os: 'ios' | 'android' | 'web';
  tablet: boolean;
}

interface NativeShell {
  isNativePlatform(): boolean;
  getPlatform(): string;
}

const PLAYED: Record<string, Runtime> = {
  phone: { layout: 'mobile', native: true, os: 'android', tablet: false },
  iphone: { layout: 'mobile', native: true, os: 'ios', tablet: false },
  tablet: { layout: 'mobile', native: true, os: 'android', tablet: true },
  web: { layout: 'web', native: false, os: 'web', tablet: false },
};
const REMEMBERED = 'played-device';

function readRuntime(): Runtime {
  if (typeof window === 'undefined') return PLAYED['web'];
  const shell = (window as { Capacitor?: NativeShell }).Capacitor;
  if (shell?.isNativePlatform()) {
    const tablet = Math.min(screen.width, screen.height) >= 600;
    return { layout: 'mobile', native: true, os: shell.getPlatform() === 'ios' ? 'ios' : 'android', tablet };
  }
  const asked = new URLSearchParams(location.search).get('device') ?? '';
  if (asked in PLAYED) sessionStorage.setItem(REMEMBERED, asked);
  const played = PLAYED[sessionStorage.getItem(REMEMBERED) ?? ''];
  if (played) return played;
  const smallTouchScreen = matchMedia('(pointer: coarse) and (max-width: 626px)').matches;
  const phoneHost = /^[^.]+-mobile\./.test(location.hostname);
  return smallTouchScreen || phoneHost ? { ...PLAYED['web'], layout: 'mobile' } : PLAYED['web'];
}

export const runtime: Runtime = readRuntime();

/**
 * Whether this page shows a public link, perhaps in another website's frame. It then knows nothing of the session on this
 * device, so that no link can act in the name of the user who opens it. The index sends all other addresses with "?guests"
 * away.
 */
export const isForGuests: boolean =
  typeof window !== 'undefined' &&
  (/^#\/missionviewer(\?|$)/.test(location.hash) || new URLSearchParams(location.search).has('guests'));

/** Whether the browser has the engine of Safari, as all browsers on iPhones do. */
export const isAppleEngine = (): boolean => navigator.vendor === 'Apple Computer, Inc.';
