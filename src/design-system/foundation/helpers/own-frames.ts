/** The frames that the client itself has made. What runs in them has no origin, so they are known by their windows. */
const windows = new WeakSet<object>();

export function knowFrame(frame: HTMLIFrameElement | null | undefined): void {
  if (frame?.contentWindow) windows.add(frame.contentWindow);
}

export const isOwnFrame = (source: MessageEventSource | null | undefined): boolean => !!source && windows.has(source);
