/**
 * Which device the client runs on, or plays. Settled once, when the page starts.
 *
 * Inside the native shell the shell says it. In a browser the address may ask for a phone to be played
 * (`?device=phone`, `iphone` or `tablet`, and `?device=web` to end it; the tab remembers): then the phone layout
 * stands and the browser takes the place of the device. A small touch screen gets the phone layout by itself, and so does
 * everybody at a host such as "tolvarin-mobile.example.com".
 */
export interface Runtime {
  layout: 'web' | 'mobile';
  /** Inside the native shell, or playing it. */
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
