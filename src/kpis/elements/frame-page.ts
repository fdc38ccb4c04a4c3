/** The HTML page in the frame of an outside view. It loads the script of the service, and one of the client. */
import { settings } from '@core/platform/settings';
import { isDarkTheme } from '@helpers/colors';
import { escapeMarkup } from '@helpers/markup';

interface FramedView {
  url: string;
  containerId: string;
  /** Height and width are in pixels. */
  height: number;
  width: number;
}

export function framePage(view: FramedView): string {
  const { url, integrity } = settings.outsideViews;
  const own = new URL('assets/js/tableau.zuvexa.iframe.js', document.baseURI).href;
  const check = integrity ? ` integrity="${escapeMarkup(integrity)}" crossorigin="anonymous"` : '';
  const given = JSON.stringify({ ...view, origin: location.origin });
  // In another colour scheme than the client's, a frame gets a white ground.
  return `<!doctype html>
<meta name="color-scheme" content="${isDarkTheme() ? 'dark' : 'light'}">
<script src="${escapeMarkup(url)}"${check}></script>
<script src="${escapeMarkup(own)}" data-view="${escapeMarkup(given)}"></script>
<body style="margin: 0">
<div id="${view.containerId}" class="loading"></div>`;
}
