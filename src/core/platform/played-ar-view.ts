/** The played phone's augmented-reality view: its pages in a frame over the app. They bring a drawn shelf for the camera to see. */
import type { NativeBridge } from './native-plugins';
import type { PlayedPhone } from './played-phone';

/** Milliseconds after which a loaded page that has not said "ready" counts as missing. */
const SILENCE = 2000;
/**
 * Milliseconds for which a hidden page still catches taps. Otherwise the second of two quick taps would open something in
 * the app below.
 */
const SECOND_TAP = 500;
const STYLE = 'position:fixed;inset:0;z-index:99999;width:100%;height:100%;border:0;background:#1a1a2e';

export function playedArView(phone: PlayedPhone): NativeBridge['arView'] {
  let frame: HTMLIFrameElement | undefined;
  let hear: (message: unknown) => void = () => undefined;
  let onReady: (() => void) | undefined;

  const onMessage = ({ source, origin, data }: MessageEvent<unknown>): void => {
    if (!frame || source !== frame.contentWindow || origin !== location.origin) return;
    if (data && typeof data === 'object' && 'isReady' in data) onReady?.();
    else hear(data);
  };
  const close = (): void => {
    frame?.remove();
    frame = onReady = undefined;
    removeEventListener('message', onMessage);
  };

  return {
    isAvailable: true,
    check: () => (phone.state.hasAr ? Promise.resolve() : Promise.reject(new Error('ARNOTSUPPORTED'))),
    load(url) {
      close();
      addEventListener('message', onMessage);
      const opened = (frame = document.createElement('iframe'));
      opened.style.cssText = STYLE;
      opened.title = 'AR';
      opened.src = url;
      return new Promise((resolve, reject) => {
        onReady = () => {
          wearLook(opened);
          opened.focus();
          resolve();
        };
        opened.onload = () => setTimeout(reject, SILENCE, new Error('ARPAGEMISSING'));
        document.body.append(opened);
      });
    },
    call: (name, ...args) => {
      const message = { call: name, args: JSON.parse(JSON.stringify(args)) as unknown[] };
      frame?.contentWindow?.postMessage(message, location.origin);
    },
    onMessage: (listener) => void (hear = listener),
    hide() {
      if (!frame) return;
      const { style } = frame;
      style.opacity = '0';
      setTimeout(() => style.opacity && (style.visibility = 'hidden'), SECOND_TAP);
    },
    show() {
      if (!frame) return;
      frame.style.opacity = frame.style.visibility = '';
      frame.focus();
    },
    close,
  };
}

/** Gives the page the theme, colours, text size and text direction of the app. */
function wearLook({ contentDocument }: HTMLIFrameElement): void {
  const { classList, style, dir } = document.documentElement;
  for (const name of ['dark-theme', 'big-fonts'])
    contentDocument?.documentElement.classList.toggle(name, classList.contains(name));
  if (contentDocument) contentDocument.dir = dir;
  const colours = [...style].filter((name) => name.startsWith('--app-color'));
  for (const name of colours) contentDocument?.documentElement.style.setProperty(name, style.getPropertyValue(name));
}
