/** The custom apps of a tenant, and the templates for new ones. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { CustomApp } from '@models/custom-app.model';
import { is } from '@models/filters';
import type { EntityAction } from '@helpers/actions';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { KeptWork } from '@shell/pages/kept-work';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import type { AppWork } from './creator.page';
import { AppStore } from './app-store';

/**
 * The flag decides what a click does: a template is copied first, any other app is opened itself.
 */
type StoredApp = CustomApp & { isTemplate?: boolean };

/**
 * One grid serves both tabs, and the selected tab decides its filter and actions. Existing apps,
 * new ones, copies and kept drafts all reach the creator through `open`. Whether a stored state
 * goes along tells an app that the backend has from one that was never saved.
 */
@Component({
  selector: 'app-customapps-page',
  host: { class: 'page' },
  imports: [AppGridComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <zux-icon-button slot="start" icon="close" text="CLOSE" (click)="closeModal()" />
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'APPCREATOR' | translate }}
      @if (isAdmin) {
        <zux-button slot="end" color="app-color" (click)="onCreate()">
          <zux-icon slot="start" name="plus" size="small" />
          {{ 'ADDNEW' | translate }}
        </zux-button>
      }
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
    </app-page-header>
    <zux-ion-content class="page-body">
      <app-grid [settings]="selectedGridConfig()" (selected)="onSelected($event)" />
      @if (isOpening()) {
        <zux-loader class="absolute" />
      }
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
  `,
})
export class AppCustomappsPageComponent extends BasePage {
  private readonly grid = viewChild(AppGridComponent);
  private readonly store = inject(AppStore);
  private readonly kept = inject(KeptWork);
  /**
   * Shows the loader and also locks: while it is true, onSelected ignores further clicks, so that
   * a double click does not copy a template twice.
   */
  protected readonly isOpening = signal(false);
  /**
   * Ordinary apps have no isTemplate field, as onCreate and the copying leave it out. That is why
   * the filter for them asks for "not true" and not for false.
   */
  protected readonly selectedGridConfig = computed<GridSettings>(() => ({
    collectionName: 'customapps',
    displayType: 'card-list',
    heading: this.translate.get('MYAPPS'),
    showSearch: true,
    forceSelect: true,
    showGlobalActions: true,
    customViewsId: 'customapps-grid',
    sorts: [{ colId: '_lmt', sort: 'desc' }],
    filters: [[this.isTemplates ? is('isTemplate', 'eq', true) : is('isTemplate', 'neq', true)]],
    ...(this.isAdmin && {
      editable: true,
      multiple: true,
      keepSelection: true,
      emptyStateActions: this.isTemplates ? undefined : [{ text: 'ADDNEW', handler: () => this.onCreate() }],
    }),
    // Choosing a template opens a copy of it. Administrators can also edit the template itself.
    ...(this.isTemplates && this.isAdmin && { secondaryActions: [this.editTemplate] }),
    // The form of the list only has the title: apps are edited in the creator.
    allowEditFn: () => false,
    deleteConfirm: 'DELETEAPPCONFIRM',
    // The grid deletes without the store, so the session has to be read again from here for the
    // client to notice that the app is gone.
    afterDeleteFn: () => void this.store.announce(),
    afterDeleteAllFn: () => void this.store.announce(),
  }));

  /**
   * May stand below selectedGridConfig, which uses it, because a computed runs its function when
   * it is first read and not while the fields are being set.
   */
  private readonly editTemplate: EntityAction<StoredApp> = {
    icon: 'pen',
    text: () => this.translate.get('EDIT'),
    // Passing false opens the template itself, so that saving changes the template and not a copy.
    handler: ({ _id }) => this.onSelected({ _id }, false),
  };

  private get isTemplates(): boolean {
    return this.selectedTab()?.value === 'templates';
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Only administrators create apps, so only they see the templates.
    const names = ['myapps', ...(this.isAdmin ? ['templates'] : [])];
    // The value is also the key of the title: 'myapps' is translated as 'MYAPPS'. isTemplates
    // compares with 'templates', so a renamed value must be changed there too.
    this.tabs.set(names.map((value) => ({ title: this.translate.get(value.toUpperCase()), value })));
    this.initSelectedTab();
    // Not awaited, so the list does not wait for the author's answer. The method catches its own
    // errors.
    void this.resumeDraft();
  }

  /** Opens the app. Of a template it opens a copy. */
  protected async onSelected(row: Pick<EntityBase, '_id'> | undefined, asCopy = true): Promise<void> {
    if (!row?._id || this.isOpening()) return;
    this.isOpening.set(true);
    try {
      // The rows of the list come without the pages of the apps.
      const app = await firstValueFrom(this.broker.getById<StoredApp>('customapps', row._id, ['*']));
      // The app may have been deleted since the list was loaded.
      if (!app) return void (await this.dialog.alert('ERROR', 'NORESULTS'));
      // Both conditions count: a click on an ordinary app also comes with asCopy true, but opens
      // the app itself.
      const isCopy = asCopy && app.isTemplate === true;
      // A copy goes without a stored state, like a new app: its forms and datasets are in the
      // backend already, the app itself is not.
      await (isCopy ? this.open(await this.store.copy(app)) : this.open(app, app));
    } catch (error) {
      await this.utils.showGenericError(error);
    } finally {
      // Needed for the ways out that never reach `open`, such as a missing app or a failed copy.
      // Otherwise the list would stay locked.
      this.isOpening.set(false);
      this.grid()?.clearSelection(true);
    }
  }

  protected async onCreate(): Promise<void> {
    // Read before the form is shown, so that the app belongs to the tab on which the author began.
    const isTemplate = this.isTemplates;
    const title = { name: 'title', title: 'TITLE', type: FormFieldType.text, required: true };
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        title: 'ADDNEW',
        saveText: 'ZUVEXANEXT',
        formDefinition: [title],
        showSaveAsFooter: true,
        noTenant: true,
      },
    });
    if (!answer?.data) return;
    // Nothing is stored yet. The id is made here because forms and datasets created in the creator
    // refer to the app by it before it is saved.
    const start = { _id: newObjectId(), title: answer.data['title'] as string, isActive: false, pages: [] };
    await this.open({ ...start, ...(isTemplate && { isTemplate }) });
  }

  /** Offers the author the changes that he could not save because his session had ended. */
  private async resumeDraft(): Promise<void> {
    try {
      // Only the latest of these apps: the next visit asks about the others.
      const [name] = (await this.kept.names('apps/')).slice(-1);
      const place = this.kept.at<AppWork>(name ?? '');
      const work = await place.find();
      if (!work) return;
      const { app, stored } = work;
      const isWanted = await this.kept.isWanted('APPCREATOR', app.title);
      // An author who closes the question without an answer is asked again the next time.
      if (isWanted === null) return;
      // The kept stored state goes along, so an app that was never saved is still treated as new.
      // If the author declines such an app, its forms and datasets are deleted, since no app would
      // lead to them.
      if (isWanted) await this.open(app, stored);
      else if (!stored) await this.store.discard(app);
      // Comes last on purpose: if opening or discarding throws, the draft is still there on the
      // next visit.
      await place.forget();
    } catch (error) {
      this.log.error('The app of the last session stays on the device.', error);
    }
  }

  /**
   * The creator is loaded on first use. The import of AppWork at the top is for types only and
   * does not load it. Resolves when the creator has closed.
   */
  private async open(app: StoredApp, stored?: StoredApp): Promise<void> {
    const { AppCreatorPageComponent: component } = await import('./creator.page');
    // The loader has covered the loading of the creator and must not lie over the list while the
    // creator is open.
    this.isOpening.set(false);
    const answer = await this.dialog.modal({
      component,
      data: { app, stored },
      cssClass: 'fullscreen',
      enterAnimation: 'fadeEnterAnimation',
      leaveAnimation: 'fadeLeaveAnimation',
    });
    // A copy has lost the isTemplate flag, so after it the list changes from the templates to the
    // author's apps, where the copy appears. After editing a template itself the tab stays.
    if (answer?.data && !app.isTemplate) this.setActiveTab('myapps');
  }
}
