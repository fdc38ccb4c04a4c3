/**
 * A document that opens when it is tapped: pictures are shown as they are, all other files as a card. The field counts as
 * answered once the document has been opened.
 *
 * @fires inputChanged
 * @fires validityChanged
 * @fires galleryOpened
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { nativeBridge } from '@core/platform/native-bridge';
import '@design-system/cards/small/zux-card-file';
import { loadElement } from '@design-system/element-registry';
import { canDownloadDocument, documentActions } from '@design-system/foundation/documents';
import { isNativeShell, isWebHost } from '@helpers/device';
import {
  fileIconFromExtension,
  fileNameOfUrl,
  getFileColor,
  isDocumentFile,
  isImageFile,
  isVideoFile,
  mimeTypeFromExtension,
} from '@helpers/file-types';
import { readStoredFile } from '@helpers/files';
import { designSystemPipes } from '@helpers/format';
import { isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { videoPosterUrl } from '@helpers/media-url';
import { loadAhead } from '@helpers/load-ahead';
import { safeAddress } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tag';
import { type DocumentRecord, documentKind, isPdfFile } from './document-record';

/**
 * A tap runs through `onShowDocument`, which picks one way: the gallery, the wiki, the copy on the
 * device, a menu, the card's own player or the dialog. The ways that open the document itself end
 * in `tellOpened`, which reports the answer to the form. `type` decides between picture and card,
 * while the rest follows from the document's own data.
 */
@customElement('zux-form-document')
export class ZuxFormDocumentComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
      }
      .container {
        position: relative;
        display: block;
        width: 100%;
        padding: 0;
        border: 0;
        background: none;
        color: inherit;
        font: inherit;
        text-align: start;
        cursor: pointer;
      }
      .image-container {
        display: block;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        overflow: hidden;
      }
      .image-container.no-border {
        border: 0;
      }
      .relative-to-window {
        height: 25vh;
      }
      .readonly .image-container {
        max-width: 20rem;
      }
      .readonly zux-tag {
        position: absolute;
        top: var(--spacing-08);
        inset-inline-start: var(--spacing-08);
      }
      .document-container {
        display: block;
        padding: var(--spacing-08);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: inherit;
        text-decoration: none;
      }
      :host(.transparent) .document-container {
        border: 0;
        background: none;
      }
      :host(.banner) .document-container {
        border-radius: 0;
        border-inline: 0;
      }
    `,
  ];

  /**
   * Without a document nothing is drawn.
   */
  @property({ attribute: false }) document?: DocumentRecord | null;
  /** With "image", the picture itself is shown. */
  @property() type?: string;
  @property({ type: Boolean }) readonly = false;
  /** The page has a gallery, which opens instead of the picture. */
  @property({ type: Boolean }) useGallery = false;
  /** With `false`, a tap does nothing while there is a network. */
  @property({ attribute: false }) showDialog = true;
  /** A tap shows a menu with actions for the document. */
  @property({ type: Boolean }) showActionSheet = false;
  /**
   * Passed on to the dialog, which unlocks the orientation while it is open.
   */
  @property({ type: Boolean }) allowOrientation = false;
  /** For printing, where only links can be used. */
  @property({ type: Boolean }) isPdf = false;
  /**
   * Added to the container as well as to the card inside it.
   */
  @property() extraClass = '';
  /**
   * Becomes a class of the element itself, so that styles can depend on it.
   */
  @property() mode = '';
  /**
   * Handed through to the card unchanged.
   */
  @property({ attribute: false }) isVisible = true;

  /**
   * Looks at the property and not at the file: a picture without `type` set to "image" is drawn as
   * a card with a preview.
   */
  private get isImage(): boolean {
    return this.type === 'image';
  }

  /**
   * Both parts are needed, since the host is given `wikiRef` to find the article. A record with
   * only the mime type is treated as a file.
   */
  private get isWiki(): boolean {
    return this.document?.mimeType === 'wiki' && Boolean(this.document.wikiRef);
  }

  /** Loads the viewer ahead, as it must also open without a network. */
  protected override componentDidLoad(): void {
    loadAhead(() => loadElement('zux-form-document-dialog'));
    // Only PDFs outside a native shell need the reader ahead of time. In the shell, the dialog
    // first tries the device's own viewer and loads `zux-pdf` when it comes to that.
    if (!isPdfFile(this.document) || isNativeShell()) return;
    loadAhead(() => loadElement('zux-pdf'));
    loadAhead(async () => (await import('./pdf-kit')).prepareReader());
  }

  // What a tap does

  async onShowDocument(event: Event): Promise<void> {
    // Comes before all the branches, so a tap never reaches a surrounding element or follows a
    // link, even if nothing opens.
    event.stopPropagation();
    event.preventDefault();
    const { document } = this;
    // The page opens its gallery on this event. It is tested before the document is, and it does
    // not count as an answer.
    if (this.readonly && this.isImage && this.useGallery) {
      this.emit('galleryOpened', true);
      return;
    }
    if (!document) return;
    // Articles are shown by the host and not by the dialog, so this stands before the test for the
    // network. The answer is reported first, without waiting for the host.
    if (this.isWiki) {
      this.tellOpened();
      const params = { wikiRef: document.wikiRef, hasBookmarkIcon: false };
      await sendHostRequest({ type: 'show-document-wiki', params });
      return;
    }
    // Stands before `showDialog` is read: without a network the copy is shown even if taps are
    // otherwise switched off.
    if (isAppOffline()) return this.showCopy(document);
    if (!this.showDialog) return;
    // Opening the menu is not an answer yet; that follows from its entry for viewing, through
    // `onShowDocumentDialog`.
    if (this.showActionSheet) return this.showActions(document);
    // A sound is played on the card itself.
    if (documentKind(document) === 'audio') this.tellOpened();
    else this.onShowDocumentDialog();
  }

  /**
   * The form needs both events: one carries the value, the other marks the field as valid.
   */
  private tellOpened(): void {
    this.emit('inputChanged', true);
    this.emit('validityChanged', true);
  }

  /** Uses the copy that the device keeps for times without a network. */
  private async showCopy(document: DocumentRecord): Promise<void> {
    const url = document._downloadURL ?? '';
    // Stored files are found by the name in the address. A failed read counts as no copy.
    const copy = await readStoredFile(fileNameOfUrl(url)).catch(() => undefined);
    // Only a stored PDF or office-like document in a native shell goes to another app on the
    // device, and only if the copy is the address of a file. Pictures, videos and data addresses
    // go to the dialog, as does a file that the device fails to open.
    const isOpened =
      copy?.startsWith('file:') && isNativeShell() && (isPdfFile(document) || isDocumentFile(document))
        ? await nativeBridge()
            .files.open(copy, mimeTypeFromExtension(document))
            .then(
              () => true,
              () => false,
            )
        : false;
    if (isOpened) this.tellOpened();
    else this.onShowDocumentDialog(copy);
  }

  /**
   * Puts an entry for viewing in front of the usual document actions. Viewing is offered under the
   * same condition as downloading.
   */
  private showActions(document: DocumentRecord): Promise<void> {
    const view = {
      text: translateKey('ZUVEXAVIEW'),
      cssClass: isWebHost(this) ? 'bg-dark-hover' : 'bg-dark-to-light light-to-dark',
      isVisible: () => canDownloadDocument(document),
      handler: () => this.onShowDocumentDialog(),
    };
    return documentActions(document, [view], false, this);
  }

  onShowDocumentDialog(url = this.document?._downloadURL): void {
    const { document, allowOrientation } = this;
    const dialog = window.document.createElement('zux-form-document-dialog');
    // The record is spread into a new object, so the replaced address does not end up in the
    // record of the form. The title falls back to the file name and then to an empty text.
    Object.assign(dialog, {
      document: { ...document, _downloadURL: url },
      allowOrientation,
      modalTitle: document?.title ?? document?._filename ?? '',
      modalMode: documentKind(document) === 'video',
    });
    const [enter, leave] = isWebHost(this)
      ? ['fadeEnterAnimation', 'fadeLeaveAnimation']
      : ['slideYEnterAnimation', 'slideYLeaveAnimation'];
    // Not awaited: the document counts as opened when the dialog is presented, not when the user
    // closes it.
    void presentModal(dialog, null, '', enter, leave, true);
    this.tellOpened();
  }

  // What is drawn

  protected override hostClasses() {
    // An empty mode is switched off, as it is no class name.
    return { [this.mode]: Boolean(this.mode) };
  }

  protected override render() {
    const { document, readonly, extraClass } = this;
    if (!document) return nothing;
    const classes = `container ${readonly ? 'readonly' : 'outer-container'} ${extraClass}`;
    // A printed page cannot run a click handler, so the card becomes a link and gets the classes
    // of the container itself. Pictures need no link and are drawn as usual.
    if (this.isPdf && !this.isImage) return this.renderCard(document, classes);
    // The player for sounds has its own buttons.
    if (!this.isImage && documentKind(document) === 'audio') {
      return html`
        <div class=${classes} @click=${this.onShowDocument}>${this.renderCard(document)}</div>
      `;
    }
    // The whole content is one button, which makes it reachable by keyboard. A picture has no text
    // of its own, so its file name serves as the label; a card already shows its name.
    return html`
      <button
        type="button"
        class=${classes}
        aria-label=${(this.isImage && document._filename) || nothing}
        @click=${this.onShowDocument}
      >
        ${this.isImage ? this.renderImage(document) : this.renderCard(document)}
      </button>
    `;
  }

  /**
   * A given height fixes the picture in pixels: 200 yields height:200px, and scaling up is
   * switched off. Without a height, or with 0, the picture is scaled up instead. The key on the
   * address makes a changed document start with a new `zux-img` rather than reuse the one of the
   * previous picture.
   */
  private renderImage({ _downloadURL, height, relativeSizeToWindow, border }: DocumentRecord) {
    // The border goes away only with an explicit `false`; a record that says nothing about it
    // keeps the border.
    const classes = ['image-container', relativeSizeToWindow && 'relative-to-window', border === false && 'no-border'];
    return html`
      ${keyed(
        _downloadURL,
        html`
          <zux-img
            class=${classes.filter(Boolean).join(' ')}
            style=${height ? `height:${height}px` : nothing}
            contained
            ?scaled-up=${!height}
            .src=${_downloadURL ?? undefined}
          ></zux-img>
        `,
      )}
      ${
        this.readonly
          ? html`
              <zux-tag icon="info" iconOnlyColor="light" color="dark-60" size="small"></zux-tag>
            `
          : nothing
      }
    `;
  }

  /**
   * `classes` matter only for printing, where the link is the outermost element. Otherwise the
   * caller has already put them on the button or block around the card.
   */
  private renderCard(document: DocumentRecord, classes = '') {
    const { _downloadURL, _filename, size } = document;
    const kind = documentKind(document);
    const card = html`
      <zux-card-file
        class="document feed ${this.extraClass}"
        type=${kind}
        heading=${_filename ?? fileNameOfUrl(_downloadURL ?? '')}
        subheading=${size ? designSystemPipes.fileSize.transform(size) : nothing}
        icon=${fileIconFromExtension(document)}
        iconColor=${this.classList.contains('transparent-light') ? 'light' : getFileColor(document)}
        .imgSrc=${kind === 'document' ? undefined : previewOf(document)}
        .isVisible=${this.isVisible}
        ._downloadURL=${_downloadURL ?? undefined}
      ></zux-card-file>
    `;
    if (!this.isPdf) {
      return html`
        <div class="document-container">${card}</div>
      `;
    }
    // An address that `safeAddress` does not accept leaves out the `href`, and the card remains
    // without being a link.
    return html`
      <a class="document-container ${classes}" href=${safeAddress(_downloadURL) ?? nothing} target="_blank" rel="noopener">
        ${card}
      </a>
    `;
  }
}

/** For a video, the address of a still. */
function previewOf(document: DocumentRecord): string | undefined {
  // Turns null into undefined, the value for "no preview" here.
  const url = document._downloadURL ?? undefined;
  if (isImageFile(document)) return url;
  // Only Cloudinary can derive a still from the address of a video; videos from other hosts get no
  // preview.
  return isVideoFile(document) && isCloudinaryUrl(url) ? videoPosterUrl(url) : undefined;
}
