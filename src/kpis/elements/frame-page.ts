/** The page within the frame of an outside view: the service's script, and the client's own beside it. */
import { settings } from '@core/platform/settings';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';

interface FramedView {
  url: string;
  containerId: string;
  /** In pixels. */
  height: number;
  width: number;
}

export function framePage(view: FramedView): string {
  const { url, integrity } = settings.outsideViews;
  const own = new URL('assets/js/tableau.zuvexa.iframe.js', document.baseURI).href;
  const check = integrity ? ` integrity="${escapeMarkup(integrity)}" crossorigin="anonymous"` : '';
  // An address cannot end the script.
  const given = JSON.stringify({ ...view, origin: location.origin }).replace(/</g, '\\u003c');
  return `<!doctype html>
<script src="${escapeMarkup(url)}"${check}></script>
<script src="${escapeMarkup(own)}"></script>
<body style="margin: 0">
<div id="${view.containerId}" class="loading"></div>
<script>addEventListener('load', () => onIFrameLoaded(${given}))</script>`;
}
