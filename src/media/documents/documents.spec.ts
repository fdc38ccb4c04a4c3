/*
 * These tests mount the form fields and the viewer in a real document, beside an imitated
 * application element that answers their requests and says whether it is offline. The functions of
 * the device, such as downloading or opening a file, are replaced by mocks. The tests share the
 * module-wide runtime object, localStorage and the registry of custom elements. The first two are
 * put back at the end of a test that changes them, whereas a defined element stays for the tests
 * that follow.
 */
import { html } from 'lit';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { registerElements } from '@design-system/element-registry';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, unmountAll } from '@design-system/testing/mount';
import { type HostBridge, isAppOffline } from '@helpers/host-bridge';
import { notifyUi } from '@helpers/ui-state';
import type { DocumentRecord } from './document-record';
import { keptPdf } from './kept-pdf';
import './zux-form-document';
import type { ZuxFormDocumentComponent } from './zux-form-document';
import './zux-form-document-dialog';
import type { ZuxFormDocumentDialogComponent } from './zux-form-document-dialog';
import './zux-form-plan';
import type { ZuxFormPlanComponent } from './zux-form-plan';
import './zux-form-wiki';
import type { ZuxFormWikiComponent } from './zux-form-wiki';

registerElements({
  'zux-audio-player': () => import('@design-system/widgets/audio/zux-audio-player'),
});

/** Imitates an application that answers every request with the same value. */
function start(answer?: object): { requests: string[]; app: HostBridge; end(): void } {
  // Filled in the order of the requests, so a test can compare the whole list, including that
  // nothing was asked.
  const requests: string[] = [];
  const getAsyncExtraData = async ({ type }: { type: string }) => {
    requests.push(type);
    return answer;
  };
  // The method sits on a real zux-app element in the page, on which tests can also set isOffline.
  // Each test has to call end(), or the element stays for the next one.
  const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
  document.body.append(app);
  return { requests, app, end: () => app.remove() };
}

describe('a document within a form', () => {
  afterEach(unmountAll);

  const AT = 'https://files.example/';
  it.each([
    [
      'opens, which is its answer',
      { document: { _downloadURL: `${AT}a.pdf` } },
      { opens: true, tells: ['inputChanged', 'validityChanged'] },
    ],
    [
      'stays closed where the page says so',
      { document: { _downloadURL: `${AT}a.pdf` }, showDialog: false },
      { opens: false, tells: [] },
    ],
    [
      'is an article of the wiki, also there',
      { document: { mimeType: 'wiki', wikiRef: 'w1' }, showDialog: false },
      { opens: false, tells: ['inputChanged', 'validityChanged'], asks: ['show-document-wiki'] },
    ],
    [
      'plays on its card',
      { document: { _downloadURL: `${AT}a.mp3` } },
      { opens: false, tells: ['inputChanged', 'validityChanged'] },
    ],
    [
      'leads to the gallery of its page',
      { document: { _downloadURL: `${AT}a.png` }, type: 'image', readonly: true, useGallery: true },
      { opens: false, tells: ['galleryOpened'] },
    ],
  ])('%s', async (_, properties, { opens, tells, asks = [] }: { opens: boolean; tells: string[]; asks?: string[] }) => {
    const { requests, end } = start();
    const told: string[] = [];
    const field = await mount<ZuxFormDocumentComponent>(html`
      <zux-form-document></zux-form-document>
    `);
    // The listeners are added before the properties are set, so events sent during the update that
    // follows are counted too.
    for (const name of ['inputChanged', 'validityChanged', 'galleryOpened']) field.addEventListener(name, () => told.push(name));
    // No dialog is opened here. The mock sends the two events itself, so in the case that opens
    // they come from the mock, and in the others from the field.
    const opened = vi.spyOn(field, 'onShowDocumentDialog').mockImplementation(() => {
      field.emit('inputChanged', true);
      field.emit('validityChanged', true);
    });
    Object.assign(field, properties);
    await field.updateComplete;
    await field.onShowDocument(new Event('click'));
    // The order of the events counts as well: inputChanged has to come before validityChanged. A
    // case without asks expects that no request was made.
    expect([opened.mock.calls.length > 0, told, requests]).toEqual([opens, tells, asks]);
    end();
  });
});

describe('the viewer of documents', () => {
  afterEach(unmountAll);

  const open = (document: DocumentRecord | Blob) =>
    mount<ZuxFormDocumentDialogComponent>(html`
      <zux-form-document-dialog style="width:400px;height:400px" .document=${document}></zux-form-document-dialog>
    `);
  // Gives an empty string while there is no alert, so waiting for a truthy text means waiting for
  // the message.
  const textOf = ({ renderRoot }: ZuxFormDocumentDialogComponent): string =>
    renderRoot.querySelector('[role=alert]')?.textContent ?? '';

  it('names a file that nobody can show, and offers it', async () => {
    const { end } = start();
    const viewer = await open({ _downloadURL: 'https://files.example/a.xlsx', _filename: '<b>a</b>.xlsx' });
    // The tags have to turn up in the text itself. Had the name been parsed as markup, textContent
    // would hold only "a" and the tags would be gone.
    await vi.waitFor(() => expect(textOf(viewer)).toContain('<b>a</b>'));
    expect(viewer.renderRoot.querySelector('[role=alert] zux-button')).toBeTruthy();
    end();
  });

  it('opens a PDF again by itself once the network is back', async () => {
    // This imitation of the PDF viewer fails only if it is connected while the application is
    // offline. A name can be defined just once per page, so no other test here may define zux-pdf.
    customElements.define(
      'zux-pdf',
      class extends HTMLElement {
        connectedCallback(): void {
          if (isAppOffline()) this.dispatchEvent(new CustomEvent('failed'));
        }
      },
    );
    const { app, end } = start();
    app.isOffline = true;
    const viewer = await open({ _downloadURL: 'https://files.example/a.pdf' });
    await vi.waitFor(() => expect(textOf(viewer)).toBeTruthy());
    // The flag changes before the notice goes out, so whoever reads it on being notified finds the
    // new state.
    app.isOffline = false;
    notifyUi('offline');
    await vi.waitFor(() => expect(viewer.renderRoot.querySelector('zux-pdf')).toBeTruthy());
    end();
  });

  it('says so when the code of its viewer is missing in a dead spot, and fetches it with the network', async () => {
    // Rejects with a TypeError, as a browser does when a dynamic import can't be fetched. Once
    // online, it defines an empty element, which is enough for the query below.
    const fetchCode = async () => {
      if (isAppOffline()) throw new TypeError('Failed to fetch dynamically imported module');
      customElements.define('zux-photo-view', class extends HTMLElement {});
    };
    registerElements({ 'zux-photo-view': fetchCode });
    // This mock stays until the photo view has appeared, so the viewer recovers while
    // navigator.onLine still says false.
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    const { app, end } = start();
    app.isOffline = true;
    const viewer = await open({ _downloadURL: 'https://files.example/a.png' });
    await vi.waitFor(() => expect(textOf(viewer)).toBeTruthy());
    app.isOffline = false;
    notifyUi('offline');
    await vi.waitFor(() => expect(viewer.renderRoot.querySelector('zux-photo-view')).toBeTruthy());
    online.mockRestore();
    end();
  });

  it('has a PDF shown by the viewing service when the device has no viewer, and none is wanted', async () => {
    // The answer carries the address that the iframe is expected to show at the end.
    const { end } = start({ expiring_embed_link: { url: 'https://box.example/b' } });
    const { files } = nativeBridge();
    Object.assign(runtime, { native: true });
    vi.spyOn(files, 'size').mockResolvedValue(10);
    vi.spyOn(files, 'download').mockImplementation(async (_, target) => target);
    // The download succeeds but opening the copy fails, which stands for a device without a PDF
    // app. The confirm mocked next declines what is then offered.
    vi.spyOn(files, 'open').mockRejectedValue(new Error('There is no such app'));
    vi.spyOn(window, 'confirm').mockReturnValue(false);
    const { renderRoot } = await open({ _id: 'p2', _downloadURL: 'https://files.example/b.pdf', boxId: 'b' });
    await vi.waitFor(() => expect(renderRoot.querySelector('iframe')?.src).toBe('https://box.example/b'));
    // The runtime object outlives the test, so later ones would otherwise run as if on a device.
    Object.assign(runtime, { native: false });
    vi.restoreAllMocks();
    // keptPdf notes its copies in localStorage, and a leftover entry could spare a later test its
    // download.
    localStorage.clear();
    end();
  });
});

it('a PDF is fetched once for the viewer of the device, and again when it has changed', async () => {
  const { files } = nativeBridge();
  const fetched: string[] = [];
  vi.spyOn(files, 'folder').mockResolvedValue('file:///Downloads/');
  // A size that resolves means for keptPdf that the copy exists, so only the dates decide about a
  // new download.
  vi.spyOn(files, 'size').mockResolvedValue(10);
  vi.spyOn(files, 'download').mockImplementation(async (url, target) => {
    fetched.push(url);
    return target;
  });
  const record = { _id: 'p1', _downloadURL: 'https://files.example/a.pdf', _lmt: '2026-03-01T00:00:00Z' };
  // The first round finds nothing stored and downloads. The second has the same date and uses the
  // copy. The third is dated April, after the stored March, and downloads again, which makes two.
  for (const _lmt of [record._lmt, record._lmt, '2026-04-01T00:00:00Z']) {
    // The copy is named after the record's id, not after the a.pdf in its address.
    expect(await keptPdf({ ...record, _lmt })).toBe('file:///Downloads/p1.pdf');
  }
  expect(fetched).toHaveLength(2);
  // Without an _id there is no key to store a copy under, so the result is undefined even though
  // there is an address.
  expect(await keptPdf({ _downloadURL: record._downloadURL })).toBeUndefined();
  vi.restoreAllMocks();
  localStorage.clear();
});

it('an article and a course that cannot be shown say why', async () => {
  const app = document.createElement('zux-app');
  document.body.append(app);
  // Each field is tried online and offline, as the same lack of data has to give a different
  // reason in each state.
  for (const isOffline of [false, true]) {
    Object.assign(app, { isOffline });
    for (const tag of ['zux-form-wiki', 'zux-form-plan']) {
      const field = document.createElement(tag) as ZuxFormWikiComponent | ZuxFormPlanComponent;
      await mount(html`
        ${field}
      `);
      await field.setData(null);
      await field.updateComplete;
      // The expected texts are the translation keys themselves. The tag is passed along so that a
      // failure tells which of the two fields it concerns.
      expect(field.shadowRoot?.querySelector('p')?.textContent, tag).toBe(isOffline ? 'NOTKEPTOFFLINE' : 'CONTENTGONE');
    }
  }
  app.remove();
  unmountAll();
});
