import { observeResize } from '@helpers/observers';
import type { ReactiveControllerHost } from 'lit';

/** Pages of a form may be drawn while they are hidden. What is measured there is drawn again once it has a size. */
export function redrawOnResize(host: ReactiveControllerHost & Element): void {
  let resizing: ResizeObserver | undefined;
  host.addController({
    hostConnected: () => (resizing = observeResize(host, () => host.requestUpdate())),
    hostDisconnected: () => resizing?.disconnect(),
  });
}
