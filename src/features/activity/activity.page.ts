/** The user's notifications, and on the phone also his finished missions and photos. */
import { Directive, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { MissionsService } from '@core/services/missions/missions.service';
import { NotificationsService } from '@core/services/notifications.service';
import type { EntityAction } from '@helpers/actions';
import { latestPhotos } from '@helpers/photo-order';
import { isAnnotated } from '@helpers/stored-notes';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { Mission } from '@models/mission.model';
import type { Photo } from '@models/photo.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { firstValueFrom } from 'rxjs';
import { Inbox, type InboxView } from './inbox';
import type { SlidesRecord } from '@shell/media/slides.flows';

/**
 * Gives Angular the metadata of a base class that has no template of its own; the web and mobile
 * components extend it and supply one. getLists builds the tabs, and later changes of a view or
 * filter rebuild one tab and put it in place through replace.
 */
@Directive()
export abstract class ActivityPage extends TabbedListPage {
  protected readonly title: string = 'ACTIVITY';
  protected override readonly keepsTab = false;
  protected readonly view = signal<InboxView>('all');
  protected readonly views: { view: InboxView; text: string }[] = [
    { view: 'all', text: 'ZUVEXAALLNOTIFICATIONS' },
    { view: 'important', text: 'IMPORTANTNOTIF' },
    { view: 'unread', text: 'UNREADNOTIF' },
  ];
  /** On the web, the place beside the list where notifications open. */
  protected modalHost?: HTMLElement;

  private readonly inbox = inject(Inbox);
  private readonly notifications = inject(NotificationsService);
  private readonly missions = inject(MissionsService);
  /**
   * A plain field, not a signal: changing it refreshes nothing by itself, so onToggleUserFilter
   * has to rebuild the history tab as well.
   */
  private isUserFilterEnable = false;

  protected getLists(): ListTab[] {
    // On the web there is only the notification tab. Elsewhere, history and photos are added if
    // the user has the access asked for here, which makes one tab or three.
    const hasWork = !this.isWeb && this.authentication.hasAccessToTolvarin();
    return [this.notificationTab(), ...(hasWork ? [this.historyTab(), this.photoTab()] : [])];
  }

  private notificationTab(): ListTab {
    // Reads the current view while the list is being built, so a later change of view needs a new
    // tab. The callback goes through this.onNotificationSelect, so the overrides in the subclasses
    // take effect.
    const list = this.inbox.getList(this.view(), (row) => this.onNotificationSelect(row as EntityBase));
    return { title: 'NOTIFICATIONS', value: 'notification', list };
  }

  private historyTab(): ListTab {
    // Copies the flag as it is now. The colour and the filters below both use this copy, so they
    // agree with each other until the tab is built again.
    const { missions, utils, isUserFilterEnable } = this;
    const own: EntityAction = {
      icon: 'assigned',
      text: 'MYHISTORY',
      shape: 'circular',
      fill: 'transparent',
      color: () => (isUserFilterEnable ? 'app-color' : 'stable'),
      handler: () => this.onToggleUserFilter(),
    };
    const settings: GridSettings = {
      collectionName: 'missions',
      displayType: 'card-list',
      emptyState: 'mission',
      customViewsId: 'history-mobile-grid',
      showSearch: true,
      disableLoadingAnimation: true,
      searchActions: [own],
      filters: isUserFilterEnable
        ? missions.getMissionFinishedFilters(null, true, true)
        : missions.getMissionFinishedAllFilters(this.permissions),
      sorts: missions.getMissionFinishedSorts(),
      advancedFiltersFields: missions.getMissionFinishedAdvancedFiltersFields(),
    };
    const onSelected = (mission: Mission) => utils.showMissionDetail({ mission });
    return { title: 'HISTORY', value: 'history', list: { settings, onSelected } };
  }

  private photoTab(): ListTab {
    const settings: GridSettings = {
      collectionName: 'photos',
      displayType: 'card-cell',
      displayTypes: ['card-cell', 'card-feed'],
      emptyState: 'photo',
      customViewsId: 'photos-mobile-grid',
      showSearch: true,
      disableLoadingAnimation: true,
      sorts: latestPhotos(),
      icons: this.photoIcons(),
    };
    return {
      title: 'PHOTOS',
      value: 'photo',
      list: { settings, changed: this.utils.photoUpdated$, onSelected: (photo, grid) => this.showPhoto(photo, grid) },
    };
  }

  /** The actions on photos that are shown like posts. */
  private photoIcons(): EntityAction<Photo>[] {
    const { utils } = this;
    const canAnnotate = this.authentication.hasRoles(['admin', 'manager']);
    // Administrators and managers may change every photo, others only their own. The Boolean check
    // keeps a photo without userRef from counting as own when the session has no userId either.
    const isOwn = ({ userRef }: Photo): boolean => canAnnotate || (Boolean(userRef) && userRef === this.session.userId);
    const colour = (isDone: boolean): string => (isDone ? 'app-color' : 'stable-alt');
    return [
      {
        icon: 'flag',
        // Only a strict true counts as flagged; a missing value gives the same colour as false.
        color: ({ flagged }: Photo) => colour(flagged === true),
        isVisible: () => canAnnotate,
        handler: (photo: Photo) => utils.flagPhoto(photo),
      },
      {
        icon: 'tag',
        color: ({ tags }: Photo) => colour(Boolean(tags?.length)),
        isVisible: isOwn,
        handler: (photo: Photo) => utils.tagPhoto(photo),
      },
      {
        icon: 'pen',
        color: (photo: Photo) => colour(isAnnotated(photo)),
        isVisible: isOwn,
        handler: (photo: Photo) => utils.annotatePhoto(photo),
      },
    ];
  }

  /** Opens a photo. Users who may judge photos can flag, tag and draw on them there. */
  private showPhoto(photo: Photo, grid: AppGridComponent): Promise<unknown> {
    // The viewer gets the rows that the grid holds now, so the user can move on from the chosen
    // photo. indexOf compares by identity: the photo must be the very object in the grid's data,
    // or the index is -1.
    const items = grid.getData() as Photo[];
    const canAnnotate = this.authentication.hasRoles(['admin', 'manager']);
    return this.utils.showSlidesMedia({
      items: items as SlidesRecord[],
      index: items.indexOf(photo),
      isReadonly: !canAnnotate,
      canAnnotate,
    });
  }

  protected onNotificationSelect(notification: EntityBase): unknown {
    // Where no modalHost was set, as on the phone, undefined is passed on.
    return this.utils.showNotificationDetail(notification, this.modalHost);
  }

  protected onView(view: InboxView): void {
    // The view is set first, because notificationTab reads it to choose the filters. The other way
    // round, the list would still show the previous view.
    this.view.set(view);
    this.replace(this.notificationTab());
  }

  private onToggleUserFilter(): void {
    this.isUserFilterEnable = !this.isUserFilterEnable;
    this.replace(this.historyTab());
  }

  /**
   * Swaps the tab with the same value and keeps the others as the same objects. After a toggle,
   * for instance, only 'history' is new, while 'notification' and 'photo' stay as they were.
   */
  private replace(changed: ListTab): void {
    this.lists.update((lists) => lists.map((tab) => (tab.value === changed.value ? changed : tab)));
  }

  protected override onShowMore(event: Event): void {
    const { notifications, translate } = this;
    // Each handler asks the service for its request only when its button is chosen, so opening the
    // sheet marks nothing.
    const buttons = [
      { text: translate.get('MARKALLASREAD'), icon: 'read', handler: () => this.markAll(notifications.markAllAsRead()) },
      { text: translate.get('MARKALLASUNREAD'), icon: 'unread', handler: () => this.markAll(notifications.markAllAsUnread()) },
    ];
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  private async markAll(marking: ReturnType<NotificationsService['markAllAsRead']>): Promise<void> {
    // firstValueFrom subscribes to the request and turns its first value into a promise, so that
    // busy has something to wait for.
    await this.busy(() => firstValueFrom(marking));
  }
}
