/*
 * Shows the list beside a panel. Each tap on a file or folder first clears the panel, and goes on
 * only if that succeeds. A folder then opens as a dialog inside the panel element, while a file is
 * shown through the selectedDocument signal without a dialog.
 */
import { type AfterViewInit, CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { GlobalEventDetail } from '@helpers/host-bridge';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { AppDocumentViewerDialogComponent } from './document-viewer.page';
import { type DocumentRow, DocumentsPage } from './documents.page';

/** The list at the left, and the chosen document or folder at the right. */
@Component({
  selector: 'documents-page',
  imports: [AppDocumentViewerDialogComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './documents.web.html',
  styleUrl: './documents.web.css',
  host: { class: 'split-left', '(_globalEvent)': 'onHandleGlobalEvent($event)' },
})
export class DocumentsWebPageComponent extends DocumentsPage implements AfterViewInit {
  protected readonly selectedDocument = signal<DocumentRow | undefined>(undefined);
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  ngAfterViewInit(): void {
    // The panel exists only once the view is built. Without it the value stays null, and folders
    // open as on the phone.
    this.modalHost = this.panel()?.nativeElement ?? null;
  }

  override async onFileOrFolderSelect(row: DocumentRow): Promise<void> {
    // For a file, the inherited method calls onDocumentSelect below, which clears the panel once
    // more.
    if (await this.clearPanel()) await super.onFileOrFolderSelect(row);
  }

  override async onDocumentSelect(file: DocumentRow): Promise<void> {
    if (!(await this.clearPanel())) return;
    // Tracked after clearing, so that a tap that leads nowhere is not counted.
    this.eventTracking.trackDocumentOpenEvent(file);
    // Called without a host, so an article does not open inside the panel.
    if (file.mimeType === 'wiki') return void (await this.utils.showDocumentViewer(file));
    this.selectedDocument.set(file);
  }

  /** Closes the folders that are open over each other at the right. */
  private clearPanel(): Promise<boolean> {
    this.selectedDocument.set(undefined);
    return this.dialog.leave(this.modalHost);
  }

  /** Closes what is open at the right, never the page itself. */
  protected onHandleGlobalEvent(event: Event): void {
    const { type, eventTarget } = (event as CustomEvent<GlobalEventDetail>).detail;
    if (eventTarget !== 'app-documents') return;
    // Events addressed to this page are stopped whatever their type, so that no handler further up
    // acts on them too; only 'close-modal' changes anything here.
    event.stopPropagation();
    event.preventDefault();
    if (type === 'close-modal') this.selectedDocument.set(undefined);
  }
}
