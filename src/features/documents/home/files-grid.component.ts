/*
 * Fills a home widget with documents. `init` puts the settings into the shared `list` signal, with
 * filters, sorts and row transform taken from the files service, and the common widget template
 * does the drawing. Presses on the heading and on a row both end in the document utils service.
 */
import { Component, inject } from '@angular/core';
import { FilesService } from '@core/data/files.service';
import type { DocumentRecord } from '@media/documents/document-record';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { DocumentUtilsService } from '../document-utils.service';

/** The latest documents. The heading opens all documents. */
@Component({ selector: 'app-files-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class FilesGridComponent extends HomeGridWidgetBase {
  private readonly files = inject(FilesService);
  private readonly documentUtils = inject(DocumentUtilsService);

  /**
   * Awaits nothing, so the list is set before the returned promise reaches its caller.
   */
  override async init(): Promise<void> {
    const { files, documentUtils } = this;
    this.list.set({
      heading: 'DOCUMENTS',
      collectionName: 'files',
      displayType: 'card-cell',
      forceSelect: true,
      filters: files.getDocumentFilters(),
      sorts: files.getDocumentSorts(),
      mapTransform: files.getFilesTransform(),
      advancedFiltersFields: files.getDocumentAdvancedFiltersFields() as GridSettings['advancedFiltersFields'],
      // The device flag comes from whoever calls this handler, while `onSelected` reads the
      // widget's own `isDevice`.
      headerClickFn: (isDevice: boolean) => documentUtils.showDocuments(false, isDevice),
      emptyState: 'file',
      emptyStateDescription: 'DOCUMENTEMPTY',
    });
  }

  protected override onSelected(file: DocumentRecord): unknown {
    return this.documentUtils.showDocumentViewer(file, this.modalHost(), null, false, this.isDevice);
  }
}
