/** All records of any collection, including the company's own datasets. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  Injector,
  computed,
  inject,
  runInInjectionContext,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService, datasetFiles } from '@core/services/custom-models.service';
import { autoTranslateRecord } from '@core/services/machine-translation';
import { TranslatePipe } from '@core/services/translate.pipe';
import { type TenantTranslation, TranslateService } from '@core/services/translate.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/zux-ion-content';
import { FormFieldType } from '@helpers/field-types';
import type { EntityAction } from '@helpers/actions';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { ModelRegistry } from '@models';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import type { FormSlide } from '@models/form-definition/definition';
import { languagesOf } from '@models/form-definition/translations';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { AdminSettings } from '@shell/lists/admin-entry';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from './ask-call-tell';
import { ConsoleFrame, ConsoleHeaderComponent } from './console-header.component';
import { offeredCollections } from './database-collections';
import { ListMenu } from './list-menu';
import { RestoreBackup } from './restore-backup';

/** The backend works these fields out: people can filter by them, but no column shows them. */
const COMPUTED_FIELDS: Record<string, string[]> = {
  missiondescriptions: ['campaignStats.storesCount', 'campaignStats.finishedMissionsCount', 'campaignStats.completionRate'],
  dashboards: ['viewsCount', 'isViewedByMe'],
};

/** Deleting one of these leaves what belongs to it. */
const DELETE_QUESTIONS: Record<string, string> = { catalogs: 'DELETECATALOGCONFIRM', folders: 'DELETEFOLDERCONFIRM' };

/** The rules for changes that the collection's own list has, such as those for the groups of a person: they hold here, too. */
// prettier-ignore
const RULES = [
  'beforeCreateFn', 'beforeUpsertFn', 'beforeSaveFn', 'afterUpsertFn', 'beforeUpsertAllFn', 'afterUpsertAllFn', 'afterDeleteFn',
  'beforeDeleteAllFn', 'afterDeleteAllFn', 'slidesTransform', 'hiddenFields', 'allowEditAll',
  'allowDelete', 'deleteConfirm',
] satisfies (keyof AdminSettings)[];

/** Messages and answers of people. They can't be changed here. */
const SAID = ['comments', 'feedsComments', 'questionsAnswers', 'missiondatas'];
/** Finished missions can't be changed any more, except for to-dos, cards, and visits that nobody has judged yet. */
const isOpen = ({ status, type = 'mission', validatedByRef }: Mission): boolean =>
  status !== 'finished' || ['todo', 'kanban'].includes(type) || (type === 'visit' && !validatedByRef);

/**
 * Besides its value, a text has a field for each language, named by the language code.
 */
type Text = EntityBase & TenantTranslation;

/**
 * The handler is added in settings, as it needs the component.
 */
const RESTORE_BUTTON = { text: 'RESTOREBACKUP', icon: 'database-history', iconSlot: 'start', size: 'small', color: 'light' };

/**
 * A choice in the form goes into wanted, and from there into collectionName as soon as the grid
 * isn't loading. That signal drives the rest: dataset and ownSettings are worked out from it, and
 * settings joins both with the defaults of this view for the grid. What people may do is asked
 * from the console through ConsoleFrame.
 */
@Component({
  selector: 'app-database-view',
  imports: [AppFormDynamicComponent, AppGridComponent, ConsoleHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-console-header>
      @if (allowCreateDatabase()) {
        <zux-button slot="end" color="app-color" (click)="onCreate($event)">
          <zux-icon slot="start" name="plus" size="small" />
          {{ 'CREATE' | translate }}
        </zux-button>
      }
      <zux-icon-button slot="end" icon="more" text="ZUVEXAMORE" (click)="onShowMoreDatabase($event)" />
    </app-console-header>
    <zux-ion-content class="page-body">
      <app-grid [settings]="settings()" (loadingChanged)="showWanted($event)">
        <app-form-dynamic
          slot="search-buttons-before"
          class="chooser"
          extraClass="inline-row"
          [hideOptional]="true"
          [focusForm]="false"
          [scrollable]="false"
          [formDefinition]="collectionNamesSlides"
          [data]="chosen"
          (dataChanged)="onCollectionNameSelected($event)"
        />
      </app-grid>
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    zux-ion-content {
      flex: 1;
      min-height: 0;
    }
    .chooser {
      display: block;
      width: 18rem;
      margin-inline-start: var(--spacing-08);
    }
  `,
})
export class DatabaseViewComponent {
  /**
   * Has to stay the first field: the initialiser of collectionName below already reads from it.
   */
  private readonly frame = inject(ConsoleFrame);
  /**
   * The collection that the grid shows. The console's wish is read once, when the view is created;
   * later changes come only through showWanted.
   */
  protected readonly collectionName = signal(this.frame.wantedCollection ?? 'missiondescriptions');
  /**
   * The starting value for the chooser. It isn't updated when another collection is chosen, so
   * read collectionName for the current one.
   */
  protected readonly chosen = { collectionName: this.collectionName() };
  protected readonly gridDatabase = viewChild(AppGridComponent);
  /**
   * The last choice of the user. It is ahead of collectionName while the grid is loading.
   */
  private wanted = this.collectionName();

  private readonly injector = inject(Injector);
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly menu = inject(ListMenu);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly act = inject(AskCallTell);
  private readonly backups = inject(RestoreBackup);
  private readonly rowHistory = this.menu.historyOfRow(() => this.gridDatabase());

  /** Fills in the languages that a text lacks. */
  private readonly translateRow: EntityAction<EntityBase> = {
    text: 'TRANSLATENEWTEXTS',
    icon: 'translate',
    handler: async (row) => {
      // Works on a copy, so the row in the grid stays as it was when translating or saving fails.
      const text = { ...row } as Text;
      const isDone = await this.act.call(async () => {
        await autoTranslateRecord(text, null, this.injector);
        // Only the id and the languages are sent, so other fields of the record, which may have
        // changed meanwhile, are not written back.
        const filled = Object.fromEntries(['_id', ...AVAILABLE_LANGUAGES].map((name) => [name, text[name]]));
        return firstValueFrom(this.broker.patch('translations', filled));
      });
      // After a failure, the copy is dropped, and neither the grid nor the shown texts change.
      if (!isDone) return;
      this.gridDatabase()?.update(text);
      this.showText(text);
      void this.act.tellDone('TEXTTRANSLATED');
    },
  };

  /**
   * The choices are gathered once, when the view is created, so a dataset added later isn't
   * offered until the view is opened again. The initialiser uses datasets and translate, which
   * therefore must be declared above.
   */
  protected readonly collectionNamesSlides: FormField[] = [
    {
      name: 'collectionName',
      title: 'COLLECTION',
      type: FormFieldType.autocomplete,
      icon: 'database',
      isLocal: true,
      idOnly: true,
      clearable: false,
      hideLabel: true,
      values: offeredCollections(this.datasets.getAll(), (key) => this.translate.get(key)),
    },
  ];

  /**
   * Undefined for ordinary collections. Its presence is what makes settings add the filter, the
   * export name and the file options of a dataset, and what turns tags off.
   */
  private readonly dataset = computed<CustomModel | undefined>(() =>
    this.datasets.getAll().find(({ name }) => name === this.collectionName()),
  );

  /**
   * The settings that the collection's own list would have in the console, built for the grid of
   * this view. A collection without a list gives an empty object.
   */
  private readonly ownSettings = computed<AdminSettings>(() => {
    const list = this.frame.listOf(this.collectionName());
    const grid = (): AppGridComponent => this.gridDatabase() as AppGridComponent;
    // The factory needs an injection context for its inject calls. It runs untracked so that
    // signals it happens to read don't become dependencies: only another collection or other
    // entries build the settings again.
    return untracked(() => runInInjectionContext(this.injector, () => list?.settings?.(grid) ?? {}));
  });

  /**
   * The order of the spreads decides. Defaults come first, then the rules of the collection's own
   * list, and last the parts that this view sets itself, such as the row actions and the hooks for
   * translations, which replace rules of the same name.
   */
  protected readonly settings = computed<GridSettings>(() => {
    // Of these, only the names in RULES and the secondary actions are taken over. Rules that are
    // undefined are skipped, as they would erase a default: the question for deleting catalogs
    // stays unless the list brings its own.
    const own = this.ownSettings();
    const [collectionName, dataset] = [this.collectionName(), this.dataset()];
    // Keys are handled one at a time: no multiple selection, and a form that only shows them. They
    // count as editable without asking mayEdit, while disableEdit keeps their fields from being
    // changed.
    const isKey = collectionName === 'publicAPITokens';
    // Visits lose both editing and deleting by default, through disableEdit and allowDelete.
    const isVisit = collectionName === 'waitlistZuvexaVisits';
    // Issues can't be edited here whatever mayEdit says, and can't be deleted unless a rule of
    // their own list sets allowDelete.
    const isIssue = collectionName === 'internalIssues';
    return {
      collectionName,
      emptyState: 'database',
      displayType: 'card-grid',
      sorts: this.utils.getDefaultSorts(),
      keepSelection: true,
      showSearch: true,
      showFilters: true,
      showGlobalActions: true,
      showAdvancedQueryBuilder: true,
      hasDefaultQuickView: true,
      quickViewClass: 'no-top',
      editsInFormOnly: true,
      // Keys can be deleted, and not changed.
      editable: isKey || (!isIssue && this.frame.mayEdit(collectionName)),
      allowDelete: !isIssue && !isVisit,
      deleteConfirm: DELETE_QUESTIONS[collectionName],
      disableEdit: isKey || isVisit || SAID.includes(collectionName),
      ...(collectionName === 'missions' && { allowEditFn: isOpen }),
      taggable: this.isTaggable(),
      multiple: !isKey,
      forceSelect: !isKey,
      showReadOnlyForm: isKey,
      showSelectAll: !isKey,
      ...(dataset && {
        filters: [[is('custommodelRef', 'eq', dataset._id)]],
        exportFileName: dataset.title,
        ...datasetFiles(dataset),
      }),
      advancedFiltersFields: (COMPUTED_FIELDS[collectionName] ?? []).map((name) => ({
        name,
        filterable: true,
        type: name === 'isViewedByMe' ? FormFieldType.toggle : FormFieldType.number,
        columnDefinition: { hide: true },
      })),
      ...Object.fromEntries(RULES.flatMap((name) => (own[name] === undefined ? [] : [[name, own[name]]]))),
      secondaryActions: [
        ...(own.secondaryActions ?? []),
        ...(collectionName === 'translations' ? [this.translateRow] : []),
        this.rowHistory,
      ],
      searchActions: this.backups.isFor(collectionName) ? [{ ...RESTORE_BUTTON, handler: () => this.onRestore() }] : [],
      ...(collectionName === 'translations' && {
        slidesTransform: withForm,
        beforeSaveFn: withLanguages,
        // Runs with the saved record, so the interface has the new wording without being loaded
        // again.
        afterUpsertFn: (saved: Text) => this.showText(saved),
      }),
      customViewsId: `securitydatabase${collectionName}`,
    };
  });

  protected onCollectionNameSelected(detail?: { collectionName?: string } | null): void {
    // The form may report no data or an empty name; the current collection then stays.
    if (!detail?.collectionName) return;
    this.wanted = detail.collectionName;
    this.showWanted();
  }

  /** Shows the list that was chosen last. While another one is still loading, it waits. */
  protected showWanted(isLoading = this.gridDatabase()?.isLoading): void {
    // Called after a choice, when it asks the grid, and by the grid whenever its loading state
    // changes. If B and then C are chosen while A loads, only C is shown once A is done. Without a
    // grid nothing is loading, so the choice applies at once. Setting the same name again changes
    // nothing.
    if (!isLoading) this.collectionName.set(this.wanted);
  }

  protected allowCreateDatabase(): boolean {
    // The console decides by the collection's own list if there is one, and otherwise by
    // writersOf; an archive never allows it.
    return this.frame.mayCreate(this.collectionName());
  }

  protected onShowMoreDatabase(event: Event): void {
    const grid = this.gridDatabase();
    // Before the first rendering there is no grid, and the button does nothing. Extra menu entries
    // from a list's moreActions are not passed on here.
    if (grid) void this.menu.open(event, grid, this.allowCreateDatabase());
  }

  protected onCreate(event: Event): unknown {
    // onCreate isn't among the RULES and so never reaches the grid settings; it is taken from the
    // list here. For people, this keeps the preset group when they are added from this view.
    return (this.ownSettings().onCreate ?? (() => this.gridDatabase()?.onCreate(event)))();
  }

  /** A changed text is shown at once. */
  private showText(text: Text): void {
    // Only the language in use now is updated with the text.
    this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), [text]);
  }

  private isTaggable(): boolean {
    // Records of a dataset never get tags here, whatever the model registry says about their
    // collection.
    return !this.dataset() && !ModelRegistry.hasNoTags(this.collectionName());
  }

  private async onRestore(): Promise<void> {
    // For an ordinary collection, the second argument is undefined.
    await this.backups.open(this.collectionName(), this.dataset());
  }
}

/** When a text is corrected, languages that only repeat it follow; real translations stay. */
const withLanguages = (text: Text, before?: Text): Text => {
  // A language counts as a repetition only if it equalled the old value before the change and
  // still does in the entered text. A new text, or one whose old value was empty, has nothing to
  // compare with, so no language follows.
  const isSame = (language: string): boolean => !!before?.value && [before, text].every((one) => one[language] === before.value);
  // If the value 'Shop' becomes 'Store', a German 'Shop' becomes 'Store' as well, and a French
  // 'Boutique' stays. A German text typed in the same edit is kept, because it no longer equals
  // 'Shop'.
  return { ...text, ...Object.fromEntries(languagesOf(text).flatMap((code) => (isSame(code) ? [[code, text.value]] : []))) };
};

/** In this view, a text can be given to a form. */
const withForm = (pages: FormSlide[]): FormSlide[] =>
  pages.map((page) => ({
    ...page,
    items: page.items.map((field) => (field.name === 'missionDescriptionRef' ? { ...field, readonly: false } : field)),
  }));
