/** The people of the company: how active they are, and actions for several of them at once. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { userDisplayName } from '@helpers/text';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/zux-ion-content';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import type { FormField } from '@models/form-field';
import { PARTS_OF_PERSON, PERSON_COLUMN } from '@models/shared/person-column';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { type ChosenRecords, withCount } from '@shell/lists/list-choice';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { STATS, usersWithStats } from './user-stats';

/** Beside the name, the list shows the store, the role and these figures. */
const COLUMNS = STATS.map(({ title, name }, at) => ({
  name: `stats.${name}`,
  title,
  type: FormFieldType.number,
  readonly: true,
  isWorkedOut: true,
  visible: true,
  filterable: false,
  sortable: false,
  exportOrder: 3 + at,
})) as FormField[];
/**
 * The name column already shows the parts of a person, and the role appears through `aclRoleRef`.
 */
const HIDDEN_COLUMNS = [...PARTS_OF_PERSON, 'role'];
/**
 * Three fixed columns stand before the figures, which matches their `exportOrder` of 3 to 6.
 * Whoever adds a column in front should adjust that start as well.
 */
const FIRST_COLUMNS = [PERSON_COLUMN.name, 'aclRoleRef', 'location', ...COLUMNS.map(({ name }) => name)];

/**
 * The list of people, with sorting by activity on the web. `engagementSort` is the centre: the
 * menu sets it, the title and the menu show it, and `settings` builds a new pipeline from it. When
 * the user sorts by a column instead, the pipeline reports this and the choice is cleared. On the
 * phone the list is plain, without choice or tags.
 */
@Component({
  selector: 'app-users-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24); --above-table: 9.625rem' },
  imports: [AppGridComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isWeb || isModal()) {
      <app-page-header [isClosable]="isModal()" closeIcon="left" (closed)="closeModal()">
        @if (!isModal()) {
          <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        }
        {{ 'USERS' | translate }}
        @if (isInviteVisible) {
          <zux-button slot="end" color="app-color" (click)="onInvite()">
            <zux-icon slot="start" name="plus" size="small" />
            {{ 'INVITEUSER' | translate }}
          </zux-button>
        }
      </app-page-header>
    } @else {
      <h1 class="only-heard">{{ 'USERS' | translate }}</h1>
    }
    <zux-ion-content class="page-body">
      @if (!isWeb) {
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(grid(), $event.target)" />
      }
      <app-grid [settings]="settings()" (selected)="onUserSelected($event)">
        @if (isWeb) {
          <zux-context-menu slot="search-buttons" class="width-unset" [contentButtons]="sortMenu()">
            <zux-button color="light" size="medium">
              <zux-icon slot="start" name="sort" size="small" />
              {{ sortTitle() }}
            </zux-button>
          </zux-context-menu>
        }
      </app-grid>
    </zux-ion-content>
  `,
})
export class AppUsersPageComponent extends BasePage {
  private readonly forms = inject(FormThenSave);
  /**
   * Must stay above `canTag` and `canNotify`, whose initialisers read it.
   */
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly grid = viewChild.required(AppGridComponent);
  /**
   * Tags can be changed only on the web, by editors of roles, admins of roles and admins. Together
   * with `canNotify` it also decides whether people can be chosen at all.
   */
  private readonly canTag =
    this.isWeb && (this.authentication.isRoleEditor() || this.authentication.isRoleAdmin() || this.isAdmin);
  private readonly canNotify = this.isWeb && this.permissions.canNotifyUsers;
  protected readonly isInviteVisible = this.permissions.canInviteNewLearners;

  /** The name of one of `STATS` by which the list is sorted; without it, the people who were changed last come first. */
  protected readonly engagementSort = signal<string | undefined>(undefined);
  /**
   * Shows the title of the chosen figure, for example that of `LIKESHEADER` for `likesCount`, or
   * the general sort label while nothing is chosen.
   */
  protected readonly sortTitle = computed(() => {
    this.translate.version();
    return this.translate.get(STATS.find(({ name }) => name === this.engagementSort())?.title ?? 'ZUVEXASORT');
  });
  protected readonly sortMenu = computed((): ContextMenuButton[] => {
    this.translate.version();
    const chosen = this.engagementSort();
    // Without a name, the entry stands for the order by last change. It is then highlighted while
    // nothing is chosen, because both sides of the comparison are undefined.
    const entry = (title: string, name?: string): ContextMenuButton => ({
      text: this.translate.get(title),
      textClass: name === chosen ? 'app-color' : null,
      handler: () => this.onSortChange(name),
    });
    return [entry('LASTUPDATE'), ...STATS.map(({ title, name }) => entry(title, name))];
  });

  /**
   * A new choice in the menu gives new settings, and with them a fresh `usersWithStats` that takes
   * the first sort model it sees as its starting point. Say the user picks `likesCount` and later
   * clicks a column: the sort model differs, the callback clears the choice, and the next pipeline
   * follows the column. The callback runs while a pipeline is being built, so `queueMicrotask`
   * puts off the change of the signal until that is done.
   */
  protected readonly settings = computed((): GridSettings => {
    const common = { collectionName: 'user', emptyState: 'user', showSearch: true, sorts: this.sorts };
    // The phone leaves here, before `engagementSort` is read, so that signal never rebuilds its
    // settings.
    if (!this.isWeb) return { ...common, displayType: 'card-list', showFilters: true, multiple: false };
    // Choosing people only makes sense if something can be done with them, be it tagging or
    // sending a message.
    const isChoosing = this.canTag || this.canNotify;
    return {
      ...common,
      displayType: 'card-grid',
      displayTypes: ['card-grid', 'card-list'],
      gridStateId: 'webMainUsersGrid',
      customViewsId: 'users-grid',
      advancedFiltersFields: [PERSON_COLUMN, ...COLUMNS],
      hiddenFields: HIDDEN_COLUMNS,
      firstFields: FIRST_COLUMNS,
      showFilters: true,
      aggregateOptions: usersWithStats(this.engagementSort(), () => queueMicrotask(() => this.engagementSort.set(undefined))),
      // Tags can be changed in this list, everything else in the form of a person.
      editable: this.canTag,
      taggable: this.canTag,
      disableEdit: true,
      allowDelete: false,
      showGlobalActions: isChoosing,
      multiple: isChoosing,
      keepSelection: isChoosing,
      forceSelect: true,
      showAdvancedQueryBuilder: true,
      globalActions: this.canNotify
        ? [
            {
              // A function, so that the text is looked up when it is needed. A text fetched here
              // would keep its language until the settings are built again.
              text: () => this.translate.get('MESSAGEPEOPLE'),
              icon: 'activity',
              handler: (people: ChosenRecords) => this.onNotify(people),
            },
          ]
        : [],
    };
  });

  /**
   * Choosing the entry that is already active sets an equal value, so the settings are not
   * rebuilt.
   */
  protected onSortChange(name?: string): void {
    this.engagementSort.set(name);
  }

  /**
   * Opens the person only for a single record. Null and arrays, as the type allows them, are
   * ignored. The details get a shallow copy, so replacing a field there does not touch the row of
   * the list.
   */
  protected onUserSelected(user: EntityBase | EntityBase[] | null): void {
    if (user && !Array.isArray(user)) void this.utils.showUserDetail({ ...user }, this.menuPageEl, undefined, this.isWeb);
  }

  protected async onInvite(): Promise<void> {
    await this.utils.inviteUsers();
  }

  /** Sends a message, which the user writes himself, to all chosen people. */
  private async onNotify(people: ChosenRecords): Promise<void> {
    const field = { name: 'text', type: FormFieldType.textarea, title: 'MESSAGETOPEOPLE', required: true };
    // The title tells how many people will get the message. The count is awaited first, so the
    // form opens only once it is known.
    const form = {
      data: {},
      options: {
        title: withCount('MESSAGEPEOPLE', await people.count()),
        height: 'medium' as const,
        saveText: 'ZUVEXASEND',
        showSaveAsFooter: true,
        formDefinition: [field],
        noTenant: true,
      },
    };
    // The callback does the sending and returns true only after it went through. If it throws,
    // `isSent` cannot become true by way of this return.
    const isSent = await this.forms.open(form, async ({ text }: { text: string }, _, newId) => {
      // The message carries the name of its sender as the title, and the text as its body.
      const title = userDisplayName(this.session.user);
      const body = text.trim();
      const notice = {
        mode: 'notification' as const,
        title,
        body,
        important: true,
        // People who have the client open see the message at once.
        data: { entityType: 'activity' as const, body, sender_photo: this.session.user?.['imageData'] ?? null },
        pendingBadgePath: 'pendingBadges.activity',
        sendingId: newId(body),
      };
      // The ids are fetched at this point and not when the form opens, so a cancelled message does
      // not cost that request. `firstValueFrom` subscribes to the observable and turns its first
      // value into a promise; an error, or an end without a value, rejects it.
      await firstValueFrom(this.push.notifyUsersById(await people.ids(), notice));
      return true;
    });
    // A form that was closed without sending ends here, with no toast.
    if (!isSent) return;
    void this.dialog.toast({
      message: 'MESSAGESENTTOPEOPLE',
      position: 'top',
      duration: 3000,
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
  }
}
