/**
 * The documents of the tenant by folder, the latest ones, and the articles of its wiki. With `selectionMode` the user chooses a document to
 * send, which closes the page.
 */
import { Directive, inject, signal } from '@angular/core';
import { FilesService } from '@core/data/files.service';
import { QuestionsService } from '@core/services/questions.service';
import type { EntityAction } from '@helpers/actions';
import { canDownloadDocument, canEmailDocument, saveFileToDevice } from '@design-system/foundation/documents';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { HeaderFunction } from '@grid/state/grid-properties';
import { type DocumentRecord, isPdfFile } from '@media/documents/document-record';
import type { FileOrFolder } from '@models/file-or-folder.model';
import type { Question } from '@models/question.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { type PickedDocument, getDateHeaderFn, getDocumentCustomFilters, getFilesFoldersSorts } from './document-lists';

/** A row in the list of the latest files, or in the list of files and folders. */
export type DocumentRow = DocumentRecord & Pick<FileOrFolder, '_id' | 'fftype' | 'name'>;

/** Milliseconds between the closing of two pages, when a document was chosen in a folder. */
const BETWEEN_PAGES = 200;

/**
 * getLists describes the tabs, and a tap on a row ends in onFileOrFolderSelect or
 * onDocumentSelect. These open the folder or document and pass its result to onHandleDocumentRet.
 * Subclasses provide the template, and may set modalHost and override the select methods; the
 * lists call those through arrow functions, so the overrides apply.
 */
@Directive()
export abstract class DocumentsPage extends TabbedListPage {
  protected readonly title = 'DOCUMENTS';
  /** The page always opens with the tab of the folders. */
  protected override readonly keepsTab: boolean = false;
  /**
   * Read when the tabs are built, where it removes the wiki, and again at each tap, where it is
   * passed on to the page that opens.
   */
  readonly selectionMode = signal(false);

  protected readonly files = inject(FilesService);
  private readonly questions = inject(QuestionsService);
  /** The element beside the list in which folders open. On the phone there is none: they open over the list. */
  protected modalHost: HTMLElement | null = null;
  /**
   * A plain field, not a signal: the filters of the latest files are computed from it once, when
   * recents() runs, so a change takes effect only with new lists.
   */
  private isUserFilterEnable = false;

  protected getLists(): ListTab[] {
    // The wiki is left out while choosing, because its rows open a question and hand no document
    // back.
    const hasWiki = !this.isWeb && !this.selectionMode() && this.permissions.canViewQuestionKnowledgeBaseInDocuments;
    return [this.browse(), this.recents(), ...(hasWiki ? [this.wiki()] : [])];
  }

  /**
   * Shared by the folder list and the list of the latest files. Each read builds a new object, and
   * what a list states after the spread wins.
   */
  private get common(): GridSettings {
    return {
      displayType: 'card-list',
      displayTypes: this.gridDisplayTypes,
      showSearch: true,
      showActionsAsMore: false,
      hideGlobalActions: true,
      emptyStateDescription: 'DOCUMENTEMPTY',
    };
  }

  /**
   * The normal filter asks for entries whose parent and folder are both null, which is the top
   * level. The filter for searches lacks these two conditions, so that entries inside folders are
   * found too; on the phone both still leave out what is hidden there.
   */
  private browse(): ListTab {
    const { files } = this;
    const settings: GridSettings = {
      ...this.common,
      collectionName: 'filesFolders',
      entityType: 'filesFolders',
      emptyState: 'folder',
      hideAdvancedFilters: true,
      sorts: getFilesFoldersSorts(),
      customFilter: getDocumentCustomFilters(),
      gridExtraOptions: { gridSearchCustomFilter: getDocumentCustomFilters(true) },
      mapTransform: files.getFilesFoldersTransformAsync(),
      mapTransformAsync: true,
    };
    const onSelected = (row: DocumentRow) => this.onFileOrFolderSelect(row);
    return { title: 'BROWSE', value: 'browse', list: { settings, onSelected, rowActions: this.getRowActions } };
  }

  private recents(): ListTab {
    const { files } = this;
    const toggle: EntityAction = {
      icon: 'assigned',
      text: 'MYDOCUMENTS',
      shape: 'circular',
      fill: 'transparent',
      // A function, so that the colour follows the current state: 'stable' while off, and while on
      // 'success' on the web or 'app-color' on the phone.
      color: () => (this.isUserFilterEnable ? (this.isWeb ? 'success' : 'app-color') : 'stable'),
      handler: () => this.onToggleUserFilter(),
    };
    const settings: GridSettings = {
      ...this.common,
      collectionName: 'files',
      entityType: 'files',
      emptyState: 'file',
      searchActions: [toggle],
      filters: files.getDocumentFilters(this.isUserFilterEnable),
      sorts: files.getDocumentSorts(),
      advancedFiltersFields: files.getDocumentAdvancedFiltersFields() as GridSettings['advancedFiltersFields'],
      mapTransform: files.getFilesTransform(),
      headerFn: this.getFilesHeaderFn(),
    };
    const onSelected = (row: DocumentRow) => this.onDocumentSelect(row);
    return { title: 'RECENTS', value: 'recents', list: { settings, onSelected, rowActions: this.getRowActions } };
  }

  /**
   * Has no row actions, as those expect a file and these rows are questions.
   */
  private wiki(): ListTab {
    const settings: GridSettings = {
      collectionName: 'questions',
      displayType: 'card-feed',
      showSearch: true,
      showFilters: true,
      emptyState: 'wiki',
      filters: [[{ field: 'isWiki', operator: { _id: 'eq' }, value: true }]],
      sorts: this.files.getDocumentSorts(),
      disableLoadingAnimation: true,
      progressCss: 'danger-light',
      advancedFiltersFields: this.questions.getQuestionsAdvancedFiltersFields(true),
      mapTransform: this.questions.getQuestionTransformAsync(),
      mapTransformAsync: true,
    };
    const onSelected = (question: Question) => this.utils.showQuestionDetail(question);
    return { title: 'ZUVEXAWIKI', value: 'wiki', list: { settings, onSelected } };
  }

  /** The list has headings for the days only while it is sorted by time. */
  private getFilesHeaderFn(): HeaderFunction {
    const headerOf = getDateHeaderFn();
    // The sorting is looked up for each row, so headings come and go when the user sorts
    // differently. Only the first sort counts: 'lmt' and '_lmt' give a heading, 'name' gives none,
    // and no sort at all is treated as sorted by time.
    return (...row) => {
      const [first] = this.list()?.grid().gridEl.sortsAndFilters?.sorts ?? [];
      return !first || /^_?lmt$/.test(first.colId) ? headerOf(...row) : undefined;
    };
  }

  protected onToggleUserFilter(): void {
    this.isUserFilterEnable = !this.isUserFilterEnable;
    // The filters are fixed values inside the settings, so the lists are built again to apply the
    // new state.
    this.lists.set(this.getLists());
  }

  /**
   * Used both by the rows of the lists and by the action sheet in offerToSend, which relies on
   * text being a function and on icon and cssClass being plain strings. A new action has to keep
   * to that.
   */
  private readonly rowActions: EntityAction<DocumentRow>[] = [
    {
      actionType: 'email',
      icon: 'email',
      iconColor: 'light',
      cssClass: 'bg-royal light',
      text: () => this.translate.get('EMAIL'),
      // Folders are excluded first, as there is no single file to send.
      isVisible: (row) => row.fftype !== 'folder' && canEmailDocument(row),
      handler: (row) =>
        this.utils.sendFileByEmail({ _downloadURL: row._downloadURL ?? undefined, _filename: row._filename ?? undefined }),
    },
    {
      actionType: 'download',
      icon: 'download',
      iconColor: 'light',
      cssClass: 'bg-dark-to-light light',
      text: () => this.translate.get('DOWNLOAD'),
      isVisible: (row) => row.fftype !== 'folder' && canDownloadDocument(row),
      handler: (row) => saveFileToDevice(row._downloadURL ?? '', row._filename),
    },
  ];

  /**
   * An arrow function in a field, so that it can be handed to the lists without losing its object.
   * It returns the same array for every row; isVisible decides what applies to which row.
   */
  private readonly getRowActions = () => this.rowActions as GridSettings['secondaryActions'];

  // What a tap opens

  async onFileOrFolderSelect(row: DocumentRow): Promise<void> {
    // Beside the list a folder needs no way back, so the icon is null; over the list it is 'left'.
    const closeIcon = this.modalHost ? null : 'left';
    if (row.fftype !== 'folder') return this.onDocumentSelect(row, false, closeIcon);
    // The folder opens in the display type that the user has chosen for the list, or as
    // 'card-list' while there is no grid to ask.
    const displayType = (this.list()?.grid() as AppGridComponent | undefined)?.displayType ?? 'card-list';
    const folder = row as FileOrFolder;
    this.onHandleDocumentRet(
      await this.utils.showFolderDetail(folder, displayType, this.modalHost, closeIcon, this.selectionMode()),
    );
  }

  /**
   * Opens a file, or first asks what to do with it. A subclass may override this with fewer
   * parameters, as the web page does; the values passed by onFileOrFolderSelect are then ignored.
   */
  async onDocumentSelect(file: DocumentRow, skipActionSheet = false, closeIcon?: string | null): Promise<void> {
    this.eventTracking.trackDocumentOpenEvent(file);
    // Phones open a PDF in a viewer of their own, which has no button to send it: so the user is asked before.
    if (this.selectionMode() && this.isNativeMobile && !skipActionSheet && isPdfFile(file)) return this.offerToSend(file);
    // Groups as (closeIcon || modalHost). On the phone, a file tapped among the latest ones has
    // neither and gets 'cross', while one tapped among the folders brings 'left'. The viewer also
    // picks its animation by this value.
    const icon = closeIcon || this.modalHost ? 'left' : 'cross';
    this.onHandleDocumentRet(await this.utils.showDocumentViewer(file, this.modalHost, icon, this.selectionMode()));
  }

  private async offerToSend(file: DocumentRow): Promise<void> {
    // Keeps the actions that apply to this file; one without isVisible counts as visible. Each
    // handler is bound to the file here, because the entries of the sheet are called without a
    // row.
    const actions = this.rowActions
      .filter(({ isVisible }) => isVisible?.(file) ?? true)
      .map(({ text, icon, cssClass, handler }) => ({
        text: (text as () => string)(),
        icon: icon as string,
        cssClass: cssClass as string,
        handler: () => handler?.(file),
      }));
    const send = {
      text: this.translate.get('ZUVEXASEND'),
      icon: 'send',
      cssClass: 'bg-dark-to-light light',
      // Closes this page with the file as its result. No viewer was opened before, so the pause of
      // onHandleDocumentRet is not needed.
      handler: () => this.closeModal(file),
    };
    await openActionSheet([...actions, send]);
  }

  /** Passes a document that was chosen in a folder on to the page that asked for it. */
  protected onHandleDocumentRet(result: PickedDocument): void {
    // The result is null when an article was opened, and has no data when nothing was chosen; in
    // both cases this page stays open. Otherwise it closes a little later than the page above it,
    // so that the two do not close at the same moment.
    const { data } = result ?? {};
    if (this.selectionMode() && data?._id) setTimeout(() => void this.closeModal(data), BETWEEN_PAGES);
  }
}
