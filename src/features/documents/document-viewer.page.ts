/*
 * Passes a document and the selection mode to the dialog element, and derives the rest: videos
 * switch on its modal mode, and a page that is not a modal itself shows it in place.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, signal } from '@angular/core';
import { type DocumentRecord, documentKind } from '@media/documents/document-record';
import '@media/documents/zux-form-document-dialog';
import { BasePage } from '@shell/pages/base.page';

/** One document, over the whole screen or beside the list. */
@Component({
  selector: 'app-document-viewer-dialog',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-document-dialog
      [document]="document()"
      [selectionMode]="selectionMode()"
      [modalTitle]="title() || document()?.title || document()?._filename || ''"
      [modalMode]="isVideo()"
      [inPage]="!isModal()"
    />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class AppDocumentViewerDialogComponent extends BasePage {
  readonly document = input<DocumentRecord>();
  readonly selectionMode = input(false);
  /**
   * Goes before the title and file name of the document; while it is empty, those are used.
   */
  readonly title = signal('');
  protected readonly isVideo = computed(() => documentKind(this.document()) === 'video');
}
