/** The page on which head office manages its documents: tables of each folder, and buttons to add documents. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { formatNumber } from '@helpers/format';
import type { Filters } from '@models';
import type { FileOrFolder } from '@models/file-or-folder.model';
import { is, oneOf } from '@models/filters';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { ListTab } from '@shell/pages/tabbed-list.page';
import { firstValueFrom } from 'rxjs';
import { CreateDocuments } from './create-documents';
import { getFilesFoldersFilters } from './document-lists';
import { type DocumentRow, DocumentsPage } from './documents.page';

/**
 * Adds walking through folders to the base page. `currentPath` is the state that the methods
 * share: `walkTo` sets it and builds the lists again, `getLists` reads its last entry for the
 * filters, and the create methods pass the same entry on, so that new records are made with the
 * open folder in mind.
 */
@Component({
  selector: 'app-documents-page',
  imports: [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './managed-documents.page.html',
  styles: `
    app-live-list {
      box-sizing: border-box;
      padding: var(--spacing-24) var(--spacing-24) 0;
    }
  `,
  host: { class: 'single-column' },
})
export class AppDocumentsPageComponent extends DocumentsPage {
  protected override readonly keepsTab = true;
  /** The open folder, with the folders around it before it. */
  protected readonly currentPath = signal<FileOrFolder[]>([]);
  private readonly creation = inject(CreateDocuments);

  /**
   * Builds both tabs from the lists of the base class. Only the documents tab follows the open
   * folder; the recent files are the same wherever the user stands.
   */
  protected override getLists(): ListTab[] {
    const [documents, recent] = super.getLists();
    // Undefined for an empty path, which is the top level.
    const folder = this.currentPath().at(-1);
    const wide: GridSettings = {
      displayType: 'card-grid',
      displayTypes: ['card-grid', 'card-cell'],
      scrollable: true,
      showFilters: true,
      multiple: true,
      keepSelection: true,
      forceSelect: true,
      hideGlobalActions: false,
      showGlobalActions: true,
      hideAdvancedFilters: true,
      editable: this.permissions.canCreateDocument,
      // Rows of both kinds share one table, so the collection has to be found for each row.
      getCustomCollectionName: (_, row) => this.collectionOf(row),
      deleteConfirm: (ids) => this.askBeforeDelete(ids),
      // A saved record without an `fftype` is treated as a file, by the default in `rowOf`.
      afterUpsertFn: (saved: DocumentRow) => this.rowOf(saved as EntityBase, saved.fftype),
      // Files and folders of a deleted folder move up into this list.
      afterDeleteFn: ({ fftype }: DocumentRow) => fftype === 'folder' && this.list()?.refresh(),
    };
    // Undefined at the top level, so that `tab` falls back to its empty default and the filters of
    // the base list stay.
    const inside = folder && {
      filters: getFilesFoldersFilters(folder),
      customFilter: undefined,
      gridExtraOptions: {},
      emptyStateDescription: 'FOLDEREMPTY',
    };
    // Later spreads win: the settings of the base list, then `wide`, then what is special to the
    // tab. That is how `headerFn: undefined` removes an inherited header from the recent files.
    const tab = (base: ListTab, title: string, value: string, more: GridSettings = {}): ListTab => {
      const settings = { ...base.list.settings, ...wide, ...more };
      return { title, value, list: { ...base.list, settings, onSelected: (row) => this.onItemSelect(row as DocumentRow) } };
    };
    return [
      tab(documents, 'DOCUMENTS', 'documents', inside),
      tab(recent, 'RECENTS', 'recent', {
        headerFn: undefined,
        customViewsId: 'recentfiles-grid',
        firstFields: ['_filename', '_lmt', 'group', 'tags'],
        visibleFields: ['_filename', '_lmt', 'group', 'tags'],
      }),
    ];
  }

  /** Says what stays: the content of folders, and articles, which a document only leads to. In a dead spot that may be unknown. */
  private async askBeforeDelete(ids: string[]): Promise<string> {
    // Counts how many of the chosen ids lie in one collection. The ids may mix files and folders,
    // so the same ids are looked up in both.
    const count = (collectionName: string, ...more: Filters[number]) =>
      firstValueFrom(this.broker.getCount({ collectionName, filters: [[oneOf('_id', ids), ...more]], orNone: true }));
    // For three ids, of which one is a folder and one a wiki file, both counts are 1: the question
    // is the one for folders, and the sentence about articles follows it.
    const [folders, articles] = await Promise.all([count('folders'), count('files', is('mimeType', 'eq', 'wiki'))]);
    const question = folders.count ? 'DELETEFOLDERCONFIRM' : 'DELETEALLCONFIRM';
    // Without articles the bare translation key is returned. Below, the question is translated
    // here, because a second sentence is joined to it, so the caller has to cope with a key as
    // well as with finished text.
    if (!articles.count) return question;
    const { translate } = this;
    const asked = translate.get(question, { total: formatNumber(ids.length), smart_count: ids.length });
    return `${asked} ${translate.get('ARTICLESSTAY')}`;
  }

  /**
   * The type of the row decides first. Without a row, or with one of no known type, the tab
   * decides: `files` for the recent ones, otherwise the mixed `filesFolders`.
   */
  private collectionOf(row?: Partial<DocumentRow> | null): string {
    if (row?.fftype === 'folder') return 'folders';
    return row?.fftype === 'file' || this.selectedTab()?.value === 'recent' ? 'files' : 'filesFolders';
  }

  async onItemSelect(row: DocumentRow): Promise<void> {
    // The pressed folder is taken out of the path before it is added at the end. With the path A,
    // B, a second press on B gives A, B again and not A, B, B.
    const path = this.currentPath();
    // The second press of a double click still meets the list around the folder.
    if (row.fftype === 'folder') this.walkTo([...path.filter(({ _id }) => _id !== row._id), row as FileOrFolder]);
    else await this.utils.showDocumentViewer(row);
  }

  protected onBreadCrumbSelect({ detail: { index } }: CustomEvent<{ index: number }>): void {
    // The end of `slice` is exclusive, hence the 1: in the path A, B, C, index 1 leaves A, B.
    this.walkTo(this.currentPath().slice(0, index + 1));
  }

  /** Opens a folder with a list of its own, which starts without the search of the list before. */
  protected walkTo(path: FileOrFolder[]): void {
    // The path has to be set first, because `getLists` reads the open folder from it.
    this.currentPath.set(path);
    this.lists.set(this.getLists());
  }

  // What managers add

  protected onCreate(event: Event): void {
    const { permissions, translate } = this;
    const buttons = [
      { text: translate.get('CREATEFOLDER'), icon: 'folder', handler: () => this.onCreateFolder() },
      { text: translate.get('CREATEFILE'), icon: 'file', handler: () => this.onCreateFile() },
      ...(permissions.canViewQuestionKnowledgeBaseInDocuments
        ? [{ text: translate.get('CREATEWIKI'), icon: 'badge-book', handler: () => this.onCreateWiki() }]
        : []),
    ];
    // The browser clears `currentTarget` once the event is handled, so it is read here and not
    // later in a handler.
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  async onCreateFolder(): Promise<void> {
    // Nothing comes back if no folder was made, and then the lists stay untouched.
    const folder = await this.creation.createFolder(this.currentPath().at(-1), this.isWeb);
    if (!folder) return;
    // Only this tab shows the folder itself; the other one shows the new files in it.
    if (this.selectedTab()?.value === 'documents') this.insert(folder, 'folder');
    else await this.list()?.refresh();
  }

  async onCreateFile(): Promise<void> {
    const files = await this.creation.createFiles(this.currentPath().at(-1));
    // Rows are inserted one by one, and an empty result changes nothing.
    for (const file of files) this.insert(file);
  }

  async onCreateWiki(): Promise<void> {
    const file = await this.creation.createArticle(this.currentPath().at(-1));
    if (file) this.insert(file);
  }

  /**
   * Shows a record that exists already. If no list is drawn at the moment, only the row is left
   * out.
   */
  private insert(record: EntityBase, fftype?: string): void {
    this.list()?.grid().insert(this.rowOf(record, fftype), undefined, false, true);
  }

  /** Prepares a new record in the same way as the loaded rows. */
  private rowOf(record: EntityBase, fftype = 'file'): EntityBase | undefined {
    // Files get their `name` from `_filename`; for folders the spread of `false` adds nothing, and
    // they keep their own name.
    const row = { ...record, fftype, ...(fftype === 'file' && { name: record['_filename'] }) };
    // The transform works on a whole result, so the single row is wrapped as a result of one and
    // taken out again.
    return this.files.getFilesTransform()({ count: 1, data: [row] }).data[0];
  }

  protected override onShowMore(event: Event): void {
    const { translate } = this;
    const buttons = [
      {
        text: translate.get('EXPORTEXCEL'),
        icon: 'file-excel',
        // The list is looked up on the press, so the export takes the one shown then.
        handler: () => this.list()?.grid().doExportOrPrint('print', 'xlsx'),
      },
      { text: translate.get('EXPORTCSV'), icon: 'file-csv', handler: () => this.list()?.grid().doExportOrPrint('print', 'csv') },
    ];
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }
}
