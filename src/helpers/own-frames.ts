/** The windows of frames that the client itself has made. Their messages have no origin by which they could be recognised. */
const windows = new WeakSet<object>();

export function knowFrame(frame: HTMLIFrameElement | null | undefined): void {
  if (frame?.contentWindow) windows.add(frame.contentWindow);
}

export const isOwnFrame = (source: MessageEventSource | null | undefined): boolean => !!source && windows.has(source);
