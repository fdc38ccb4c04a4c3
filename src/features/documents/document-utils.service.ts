/** Opens the documents of the tenant. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DocumentRecord } from '@media/documents/document-record';
import type { FileOrFolder } from '@models/file-or-folder.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { PickedDocument } from './document-lists';

/**
 * May be null because the list pages keep their panel in a nullable field; it becomes undefined
 * before it reaches the dialog.
 */
type Host = Element | null;

/**
 * Each method imports its page only when called, and resolves with what the dialog returns, so a
 * caller can wait for the user's choice.
 */
@Injectable({ providedIn: 'root' })
export class DocumentUtilsService {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly tracking = inject(EventTrackingService);
  private readonly utils = inject(UtilsService);

  /** Shows all documents. With `selectionMode` the user chooses one of them. */
  async showDocuments(selectionMode = false, isDevice?: boolean): Promise<PickedDocument> {
    this.tracking.trackEvent('documentSection');
    const isWeb = this.coreConfig.isWeb();
    // Web and phone have pages of their own, and only the one needed is loaded. Both receive the
    // same data.
    const component = isWeb
      ? (await import('./documents.web')).DocumentsWebPageComponent
      : (await import('./documents.mobile')).DocumentsMobilePageComponent;
    return this.dialog.modal({
      component,
      data: { closeIcon: isWeb ? 'close' : 'left', selectionMode },
      cssClass: 'fullscreen',
      ...modalAnimations('X', true),
      isDevice,
    });
  }

  /**
   * Shows what a folder holds. To leave out the icon, pass null: undefined would bring back the
   * default 'left'.
   */
  async showFolderDetail(
    folder: FileOrFolder,
    displayType = 'card-list',
    host?: Host,
    closeIcon: string | null = 'left',
    selectionMode = false,
    isDevice?: boolean,
  ): Promise<PickedDocument> {
    const { DocumentsDetailPageComponent: component } = await import('./folder.page');
    // The element is handed over twice: to the page as modalHost in its data, and to the dialog as
    // the host to open in.
    const data = { folder, closeIcon: closeIcon ?? undefined, displayType, modalHost: host, selectionMode };
    return this.dialog.modal({ component, data, ...modalAnimations('X', true), host: host ?? undefined, isDevice });
  }

  /** Shows a document. An article of the wiki opens on the page for articles. */
  async showDocumentViewer(
    document: DocumentRecord,
    host?: Host,
    closeIcon: string | null = 'left',
    selectionMode = false,
    isDevice?: boolean,
  ): Promise<PickedDocument> {
    // Both conditions are needed: without wikiRef there is no article to look up, and the record
    // goes to the viewer like other files. An article returns null, so it never counts as a chosen
    // document.
    if (document.mimeType === 'wiki' && document.wikiRef) {
      await this.utils.showQuestionDetailById(document.wikiRef, host);
      return null;
    }
    // Not awaited, so that the document opens without waiting for the read mark.
    void this.broker.noteRead('files', document);
    const { AppDocumentViewerDialogComponent: component } = await import('./document-viewer.page');
    const title = document.title || document._filename || '';
    // The animation matches the icon: 'left' moves along 'X', as folders do, and other values use
    // 'Y'.
    return this.dialog.modal({
      component,
      data: { title, document, closeIcon: closeIcon ?? undefined, modalHost: host, selectionMode },
      cssClass: this.coreConfig.isWeb() ? 'fullscreen' : undefined,
      ...(closeIcon === 'left' ? modalAnimations('X', true) : modalAnimations('Y')),
      host: host ?? undefined,
      isDevice,
    });
  }
}
