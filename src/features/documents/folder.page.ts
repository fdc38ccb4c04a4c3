/*
 * Shows the content of one folder on a page of its own by narrowing a list that the base documents
 * page already builds. `getLists` takes the first list of the base class, points its filters at
 * `folder`, and returns it as the only tab. The template waits for the opening animation before it
 * draws the tabs, and offers pull to refresh only outside the web.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, signal, viewChild } from '@angular/core';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import type { FileOrFolder } from '@models/file-or-folder.model';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { ListTab } from '@shell/pages/tabbed-list.page';
import { getFilesFoldersFilters } from './document-lists';
import { DocumentsPage } from './documents.page';

/** The files and folders in one folder. */
@Component({
  selector: 'documents-detail-page',
  imports: [LiveListComponent, PageHeaderComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon() || 'left'" (closed)="closeModal()">{{ folder().name }}</app-page-header>
    <zux-ion-content class="page-body">
      @if (!isWeb) {
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      }
      @if (isAnimationFinished()) {
        @for (tab of shown(); track tab.value) {
          <app-live-list [list]="tab.list" />
        }
      }
    </zux-ion-content>
  `,
})
export class DocumentsDetailPageComponent extends DocumentsPage {
  readonly folder = signal<Pick<FileOrFolder, '_id' | 'name'>>({ _id: '' });
  readonly displayType = signal('card-list');
  /**
   * Stays undefined until the animation is finished, because the template draws no list before
   * that.
   */
  protected override readonly list = viewChild(LiveListComponent);

  protected override getLists(): ListTab[] {
    const [browse] = super.getLists();
    // The spread has to come first, so that the keys below win; `undefined` clears the inherited
    // custom filter.
    const settings = {
      ...browse.list.settings,
      filters: getFilesFoldersFilters(this.folder()),
      customFilter: undefined,
      gridExtraOptions: {},
      displayType: this.displayType(),
      emptyStateDescription: 'FOLDEREMPTY',
    };
    return [{ ...browse, list: { ...browse.list, settings } }];
  }
}
