/** Opens the documents of the tenant. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { DocumentRecord } from '@media/documents/document-record';
import type { FileOrFolder } from '@models/file-or-folder.model';
import type { Question } from '@models/question.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { PickedDocument } from './document-lists';

type Host = Element | null;

@Injectable({ providedIn: 'root' })
export class DocumentUtilsService {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly tracking = inject(EventTrackingService);
  private readonly broker = inject(BrokerService);
  private readonly utils = inject(UtilsService);

  /** All documents; with `selectionMode` to pick one. */
  async showDocuments(selectionMode = false, isDevice?: boolean): Promise<PickedDocument> {
    this.tracking.trackEvent('documentSection');
    const isWeb = this.coreConfig.isWeb();
    const component = isWeb
      ? (await import('./documents.web')).DocumentsWebPageComponent
      : (await import('./documents.mobile')).DocumentsMobilePageComponent;
    return this.dialog.modal({
      component,
      data: { closeIcon: isWeb ? 'close' : 'left', selectionMode },
      cssClass: 'fullscreen',
      ...sideways(),
      isDevice,
    });
  }

  async showFolderDetail(
    folder: FileOrFolder,
    displayType = 'card-list',
    host?: Host,
    closeIcon: string | null = 'left',
    selectionMode = false,
    isDevice?: boolean,
  ): Promise<PickedDocument> {
    const { DocumentsDetailPageComponent: component } = await import('./folder.page');
    const data = { folder, closeIcon: closeIcon ?? undefined, displayType, modalHost: host, selectionMode };
    return this.dialog.modal({ component, data, ...sideways(), host: host ?? undefined, isDevice });
  }

  /** An article of the wiki opens as such. */
  async showDocumentViewer(
    document: DocumentRecord,
    host?: Host,
    closeIcon: string | null = 'left',
    selectionMode = false,
    isDevice?: boolean,
  ): Promise<PickedDocument> {
    if (document.mimeType === 'wiki' && document.wikiRef) {
      await this.showQuestionDetailById(document.wikiRef);
      return null;
    }
    const { AppDocumentViewerDialogComponent: component } = await import('./document-viewer.page');
    const title = document.title || document._filename || '';
    const upwards = { enterAnimation: modalAnimationName('Enter', 'Y'), leaveAnimation: 'slideYLeaveAnimation' };
    return this.dialog.modal({
      component,
      data: { title, document, closeIcon: closeIcon ?? undefined, modalHost: host, selectionMode },
      cssClass: this.coreConfig.isWeb() ? 'fullscreen' : undefined,
      ...(closeIcon === 'left' ? sideways() : upwards),
      host: host ?? undefined,
      isDevice,
    });
  }

  async showQuestionDetailById(id: string): Promise<unknown> {
    try {
      const article = await firstValueFrom(this.broker.getById<Question>('questions', id));
      return article && (await this.showQuestionDetail(article));
    } catch (error) {
      return this.utils.showGenericError(error);
    }
  }

  async showQuestionDetail(article: Question): Promise<DismissDetail | null> {
    const { ArticlePageComponent: component } = await import('./article.page');
    const isWeb = this.coreConfig.isWeb();
    const data = { article, closeIcon: isWeb ? 'close' : 'left' };
    return this.dialog.modal({ component, data, cssClass: isWeb ? 'preview large' : undefined, ...sideways() });
  }
}

const sideways = () => ({
  enterAnimation: modalAnimationName('Enter', 'X', true),
  leaveAnimation: modalAnimationName('Leave', 'X', true),
});
