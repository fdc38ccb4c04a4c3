/**
 * One document over the whole screen. Each kind of file has its own viewer; files without one can be saved. With `inPage`,
 * the element stands beside a list instead of in a modal.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { lateElement } from '@design-system/cards/late-element';
import { loadElement } from '@design-system/element-registry';
import { canDownloadDocument, canEmailDocument, openPdfNative, saveFileToDevice } from '@design-system/foundation/documents';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-loader';
import type { ButtonConfig } from '@helpers/actions';
import { isAndroidDevice, isNativeShell, isWebHost } from '@helpers/device';
import { fileNameOfUrl, getFileExtension, mimeTypeFromExtension, replaceFileExtension } from '@helpers/file-types';
import { base64ToBlob, readStoredFile, saveBlob } from '@helpers/files';
import { dispatchGlobalEvent, isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import { convertLocalFileUrl, isCloudinaryUrl } from '@helpers/media-hosts';
import { safeAddress } from '@helpers/open-link';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateKey } from '@helpers/texts';
import { whenOnline } from '@helpers/when-online';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { dialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal, openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import '@design-system/widgets/tabs/zux-swipe-container';
import { playerTypeOf } from '../players/video-sources';
import { documentDialogStyles } from './document-dialog.styles';
import { type DocumentRecord, documentKind, isChineseContext, isPdfFile } from './document-record';
import { keptPdf } from './kept-pdf';

/** The ways to show a document. */
type Viewer = 'photo' | 'sound' | 'video' | 'pdf' | 'frame' | 'none' | 'missing';

/**
 * The part of the host's answer that is read here. Both levels are optional, so an answer without
 * a link counts the same as no answer.
 */
interface BoxSession {
  expiring_embed_link?: { url?: string };
}

/**
 * Typed as unknown so that `includes` accepts whatever `type` or `documentKind` yields, undefined
 * too.
 */
const PLAYED: unknown[] = ['video', 'youtube', 'url'];
/**
 * Elements whose code has to arrive before their viewer is shown. A viewer that is not listed,
 * such as 'frame' or 'none', is shown without this wait.
 */
const ELEMENTS: Partial<Record<Viewer, string>> = { photo: 'zux-photo-view', video: 'zux-videoplayer-core', pdf: 'zux-pdf' };

/**
 * Every start goes through `restart`, which clears the view and lets `setDocument` pick an address
 * and then a viewer; `render` only draws what was picked. The steps in between are asynchronous,
 * so each run carries a round number and its result is dropped when the number is no longer
 * current.
 */
@customElement('zux-form-document-dialog')
export class ZuxFormDocumentDialogComponent extends ZuxElement {
  static override styles = [baseStyles, dialogStyles, documentDialogStyles];
  static override watchers: Watchers<ZuxFormDocumentDialogComponent> = {
    document: (dialog) => dialog.restart(),
    type: (dialog) => dialog.restart(),
  };

  /** A record, or a recording that was not sent yet. */
  @property({ attribute: false }) document?: DocumentRecord | Blob | null;
  /** The way to show the document; by default it follows from the document itself. */
  @property() type?: string;
  @property() modalTitle?: string;
  /** The user is choosing a document to send. */
  @property({ type: Boolean }) selectionMode = false;
  @property({ type: Boolean }) allowOrientation = false;
  /** For videos, whose player has a header of its own. */
  @property({ type: Boolean }) modalMode = false;
  /**
   * Decides how the dialog closes and whether a video gets the header of this element.
   */
  @property({ type: Boolean }) inPage = false;

  /**
   * Undefined while the choice is still being made; `render` shows the loader for that time.
   */
  @state() private viewer?: Viewer;
  /**
   * True while the host is asked for a session, which keeps the loader visible.
   */
  @state() private isLoading = false;
  /** The address from which the viewer loads the file. */
  private source = '';
  /** The copy on the device: a data address or, on a phone, the address of a file. */
  private kept?: string;
  /**
   * Set only for recordings. This element created the address and has to revoke it, see `release`.
   */
  private objectUrl?: string;
  /**
   * Goes up with each restart and each removal from the page. For example, document A starts round
   * 1 and B starts round 2 while A is still being read: A then finds 1 instead of 2 and stops.
   */
  private round = 0;

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.allowOrientation && isNativeShell()) void nativeBridge().orientation.unlock();
    // On the first connection `hasUpdated` is still false and `componentWillLoad` does the start.
    // An element that is put back needs a new one, as its removal has revoked the object address
    // and ended the round.
    if (this.hasUpdated) this.restart();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Ends the work in progress: pending steps and a waiting `whenOnline` callback compare their
    // number with this one.
    this.round++;
    this.release();
    if (this.allowOrientation && isNativeShell()) {
      void nativeBridge().orientation.lock(isAndroidDevice() ? 'portrait-primary' : 'portrait');
    }
  }

  protected override componentWillLoad(): void {
    this.restart();
  }

  /**
   * Also the watcher for `document` and `type`. The old object address is released before
   * `setDocument` can create another, and the viewer is cleared so that the loader replaces the
   * previous file. An error on the way leads to the 'none' view instead of a loader that never
   * ends.
   */
  protected restart(): void {
    this.release();
    this.viewer = undefined;
    void this.setDocument(++this.round).catch((error: unknown) => {
      reportError(error);
      this.show('none');
    });
  }

  private show(viewer: Viewer): void {
    const { round } = this;
    this.viewer = viewer;
    // The lack of a viewer may be due to the network, so the whole choice is made again once there
    // is one. The round keeps a callback from restarting a dialog that has moved on to another
    // document or was removed.
    if (viewer === 'none') whenOnline(() => round === this.round && this.restart());
  }

  /**
   * Can be called repeatedly: after the first call there is no address left to revoke.
   */
  private release(): void {
    if (this.objectUrl) URL.revokeObjectURL(this.objectUrl);
    this.objectUrl = undefined;
  }

  /** The record of the document; recordings have none. */
  private get record(): DocumentRecord | undefined {
    return this.document instanceof Blob ? undefined : (this.document ?? undefined);
  }

  /**
   * Tries the ways to show the document in a fixed order: the device's own PDF viewer, the frame
   * of the other service, then a viewer of the client. The round is compared after the waits, as
   * the document may have changed meanwhile.
   */
  private async setDocument(round: number): Promise<void> {
    const { document, record } = this;
    const show = (viewer: Viewer): void => {
      if (round === this.round) this.show(viewer);
    };
    // A record needs an address or a `boxId`; with the latter alone, the frame can still show it.
    // A recording carries its own data and passes.
    if (!document || (record && !record._downloadURL && !record.boxId)) return show('missing');
    this.source = await this.findSource();
    if (round !== this.round) return;
    const isPdf = isPdfFile(document);
    const onDevice = record && isPdf && isNativeShell() ? await this.openOnDevice(record, round) : undefined;
    // After 'read' the user has seen the file and the dialog is closing, so no viewer is chosen.
    // Undefined means that there was no copy to open, and the search goes on.
    if (onDevice === 'read' || round !== this.round) return;
    // Offline, an http address is of use only if the browser can still answer for it. Addresses of
    // another scheme, such as blob: or data:, skip the test.
    if (isAppOffline() && /^http/.test(this.source) && !(await isAtHand(this.source))) return show('none');
    const hasOwnViewer = isChineseContext() || isNativeShell();
    // A PDF goes into the frame only if the client has no viewer of its own for it here, or if the
    // device turned out to lack one. In a native shell, a PDF with 'without viewer' is framed
    // while online; with undefined it is left to `ownViewer`. Other files may be framed whenever
    // there is a network.
    const isFramed = !isAppOffline() && (!isPdf || !hasOwnViewer || onDevice === 'without viewer');
    // Without a usable link this falls through, and the file's own address is still in `source`.
    if (record?.boxId && isFramed && (await this.initBox(record.boxId, round))) return show('frame');
    const viewer = this.ownViewer(isPdf);
    const element = ELEMENTS[viewer];
    // In a dead spot, the code of the viewer may be missing, too.
    show(!element || (await loadElement(element)) ? viewer : 'none');
  }

  /** The viewer among those that the client itself has. */
  private ownViewer(isPdf: boolean): Viewer {
    // An explicit `type` wins over the kind of the file, and PDF is tested last: a PDF with the
    // type 'image' gets 'photo', one whose type matches no case gets 'pdf'.
    const type = this.type ?? documentKind(this.document);
    if (!this.source) return 'none';
    if (type === 'image') return 'photo';
    if (type === 'audio') return 'sound';
    if (PLAYED.includes(type)) return 'video';
    return isPdf ? 'pdf' : 'none';
  }

  /** The address of the copy on the device, or else of the file itself. */
  private async findSource(): Promise<string> {
    const { document, record } = this;
    if (document instanceof Blob) {
      // Stays valid until `release`, so the viewer can load from it for as long as the recording
      // is shown.
      this.objectUrl = URL.createObjectURL(document);
      return this.objectUrl;
    }
    const url = record?._downloadURL ?? '';
    // Only web addresses are looked up among the stored files. `zux-form-document` may pass a copy
    // as `_downloadURL`; that address is then used directly. A failed read counts as no copy.
    this.kept = /^https?:/.test(url) ? await readStoredFile(fileNameOfUrl(url)).catch(() => undefined) : undefined;
    if (this.kept) return convertLocalFileUrl(this.kept);
    const isPlayed = ['video', 'audio'].includes(this.type ?? documentKind(document));
    // Cloudinary converts a file to the format that its extension names, so clip.mov is requested
    // as clip.mp4. Addresses on other hosts keep their extension, since nothing there would
    // convert them.
    const address = isPlayed && isCloudinaryUrl(url) ? replaceFileExtension(url, 'mp4') : url;
    return convertLocalFileUrl(securedDocumentUrl(address, { forceCookieUrlParam: true }));
  }

  /** Opens a PDF in the device's own viewer. When the user comes back from it, this dialog has nothing more to show. */
  private async openOnDevice(record: DocumentRecord, round: number): Promise<'read' | 'without viewer' | undefined> {
    // Without a copy there is nothing to hand to the device, and the caller goes on with the other
    // viewers.
    const place = await keptPdf(record).catch(() => undefined);
    if (round !== this.round || !place) return undefined;
    return new Promise((resolve) => {
      // The callback reports a device that has no viewer for PDFs, which lets `setDocument`
      // consider the frame. Otherwise the result is 'read' once the call has completed.
      void openPdfNative(place, record._filename ?? '', () => resolve('without viewer')).then(() => {
        // A dialog that was removed or given another document in the meantime must not be closed
        // on behalf of the old one.
        if (round === this.round && this.isConnected) this.close();
        resolve('read');
      });
    });
  }

  /**
   * Asks the host for a temporary link to embed. True means that `source` now holds this link; in
   * all other cases `source` is unchanged. A failed request counts as an answer without a link.
   */
  private async initBox(id: string, round: number): Promise<boolean> {
    this.isLoading = true;
    const session = await sendHostRequest<BoxSession>({ type: 'box-session', params: { id } }).catch(() => undefined);
    // Stands before the loader is switched off, as a newer round may be using `isLoading` for its
    // own request.
    if (round !== this.round) return false;
    this.isLoading = false;
    const link = safeAddress(session?.expiring_embed_link?.url);
    if (link) this.source = link;
    return Boolean(link);
  }

  // What the user does

  private close(result?: unknown): void {
    // In a page there is no modal to dismiss, so the list is told by an event. A result, such as
    // the document to send, goes through `dismissTopModal` in either case.
    if (this.inPage && result === undefined) {
      dispatchGlobalEvent('_globalEvent', this, { type: 'close-modal', eventTarget: 'app-documents' });
    } else void dismissTopModal(result, this);
  }

  /**
   * Built anew on each read, so it follows the current record. Recordings have no actions, and
   * neither does the choice of a document to send.
   */
  private get secondaryActions(): ButtonConfig[] {
    const { record, selectionMode } = this;
    if (!record || selectionMode) return [];
    const isWeb = isWebHost(this);
    const actions: ButtonConfig[] = [
      {
        text: translateKey('EMAIL'),
        icon: 'email',
        iconColor: 'dark-to-light',
        cssClass: isWeb ? 'bg-royal-hover' : 'bg-royal light',
        isVisible: () => canEmailDocument(record),
        handler: () => sendHostRequest({ type: 'email-dialog', params: { item: record } }),
      },
      {
        text: translateKey('DOWNLOAD'),
        icon: 'download',
        iconColor: 'dark-to-light',
        cssClass: isWeb ? 'bg-dark-hover' : 'bg-dark-to-light light-to-dark',
        isVisible: () => canDownloadDocument(record),
        handler: () => this.download(),
      },
    ];
    // The header shows its menu button only if something is left after this.
    return actions.filter(({ isVisible }) => isVisible?.());
  }

  /**
   * An arrow function, so `this` is kept when the method itself is handed to a click listener.
   */
  private readonly download = (): void => {
    const { record, kept } = this;
    if (!record?._downloadURL) return;
    // While there is a network, or when there is no copy, the file comes from its address.
    // Offline, a native shell opens the stored file, and a browser turns the base64 copy back into
    // a blob and saves that.
    if (!kept || !isAppOffline()) void saveFileToDevice(record._downloadURL, record._filename);
    else if (isNativeShell()) void nativeBridge().files.open(kept, mimeTypeFromExtension(record));
    else void saveBlob(base64ToBlob(kept), record._filename ?? fileNameOfUrl(record._downloadURL));
  };

  /**
   * The button is read from `currentTarget` during the event, as the browser clears that property
   * afterwards.
   */
  private onMoreButtonClick(event: Event): void {
    void openActionSheet(this.secondaryActions, undefined, undefined, event.currentTarget as Element, event);
  }

  // What is drawn

  protected override hostClasses() {
    return { [this.type ?? documentKind(this.document)]: true, 'with-box': this.viewer === 'frame' };
  }

  protected override render() {
    const { viewer } = this;
    const content = [
      // The video player has a header of its own, but its button for closing works only in a modal.
      viewer === 'video' && !this.inPage ? nothing : this.renderHeader(),
      html`
        <div class="content">
          ${this.renderViewer()}
          ${
            this.isLoading || !viewer
              ? html`
                  <zux-loader size="large" class="loading"></zux-loader>
                `
              : nothing
          }
        </div>
      `,
    ];
    // Only pictures outside the web host can be swiped away; the other viewers are drawn without
    // the container.
    if (viewer !== 'photo' || isWebHost(this)) return content;
    return html`
      <zux-swipe-container @swipedDown=${() => this.close()}>${content}</zux-swipe-container>
    `;
  }

  private renderHeader() {
    const actions = this.secondaryActions;
    return html`
      <header>
        ${closeButton(() => this.close())}
        <h1><bdi>${this.modalTitle}</bdi></h1>
        ${
          actions.length
            ? html`
                <zux-icon-button icon="more" text="MORE" @click=${this.onMoreButtonClick}></zux-icon-button>
              `
            : nothing
        }
        ${
          this.selectionMode
            ? html`
                <zux-button fill="transparent" color="app-color" @click=${() => this.close(this.document)}>
                  ${translateKey('ZUVEXASEND')}
                </zux-button>
              `
            : nothing
        }
      </header>
    `;
  }

  private renderViewer() {
    const { source, modalTitle = '' } = this;
    switch (this.viewer) {
      case 'photo':
        return lateElement('zux-photo-view', { src: source, alt: modalTitle });
      case 'sound':
        return this.renderSound();
      case 'video':
        return this.renderVideo();
      case 'pdf':
        // A PDF that cannot be shown ends in the view without a preview, where it may still be
        // saved and is tried again through `whenOnline`.
        return lateElement('zux-pdf', { source }, { listeners: { failed: () => this.show('none') } });
      case 'frame':
        return html`
          <iframe
            class="box-frame"
            src=${source}
            title=${modalTitle || translateKey('DOCUMENT')}
            sandbox="allow-scripts allow-same-origin allow-downloads allow-popups"
          ></iframe>
        `;
      case 'missing':
        return html`
          <p class="message" role="alert">${translateKey('DOCUMENTMISSING')}</p>
        `;
      case 'none':
        return this.renderNoPreview();
      default:
        return nothing;
    }
  }

  private renderSound() {
    // In the web host a media card plays the sound, without a close button because the header
    // above has one. Elsewhere the browser's own controls are used.
    if (isWebHost(this)) {
      const card = { mode: 'fullscreen', size: 'small', type: 'audio', showCloseButton: false, className: 'no-footer' };
      return lateElement('zux-card-media', { ...card, src: this.source });
    }
    return html`
      <audio controls preload="metadata" src=${this.source}></audio>
    `;
  }

  private renderVideo() {
    const { source, document, selectionMode, secondaryActions: modalSecondaryActions } = this;
    // The object address of a recording has no file name from which the player could tell the
    // format, so the extension is passed along.
    const extension = document instanceof Blob ? getFileExtension(document) : undefined;
    return lateElement('zux-videoplayer-core', {
      type: playerTypeOf(source),
      videoPlayerCoreParameters: { source, controls: true, fullscreen: false, extension },
      modalOptions: {
        modalMode: true,
        disableHeader: this.inPage,
        header: this.modalTitle || undefined,
        modalSecondaryActions,
        showSendOnly: selectionMode,
        document,
      },
    });
  }

  /** For a file without a viewer: a button that saves it. */
  private renderNoPreview() {
    const { record } = this;
    // Offline without a copy there is nothing to save: the text says so and the button is left
    // out. Offline with a copy, `download` uses that copy.
    const isMissing = isAppOffline() && !this.kept;
    const canSave = !isMissing && record && canDownloadDocument(record);
    return html`
      <div class="message" role="alert">
        <b><bdi>${record?._filename ?? this.modalTitle}</bdi></b>
        <span>${translateKey(isMissing ? 'NOPREVIEWOFFLINE' : 'NOPREVIEW')}</span>
        ${
          canSave
            ? html`
                <zux-button color="app-color" @click=${this.download}>${translateKey('DOWNLOAD')}</zux-button>
              `
            : nothing
        }
      </div>
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // All viewers except the frame of another service show their own progress.
    if (this.viewer && this.viewer !== 'frame' && this.isLoading) this.isLoading = false;
  }
}

/** Without a network, the browser still has some files that it has shown a while ago. */
const isAtHand = (address: string): Promise<boolean> =>
  fetch(address, { mode: 'no-cors', cache: 'force-cache' }).then(
    () => true,
    () => false,
  );
