/** A post of the news, or the event that it stands for: when, where, who comes, and the user's own answer. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal } from '@angular/core';
import type { EventPost } from '@core/services/feeds/feeds.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { menuEntry } from '@design-system/foundation/helpers/actions';
import { formatPeriod, relativeTimeFromNow } from '@design-system/foundation/helpers/dates';
import { getFeedMedia } from '@design-system/foundation/helpers/feed-media';
import { openLink, safeAddress } from '@design-system/foundation/helpers/open-link';
import { capitalizeFirst, userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-markdown';
import '@design-system/widgets/zux-tag';
import type { CalendarEvent } from '@models/calendar-event.model';
import { BasePage } from '@shell/pages/base.page';
import { EventActions } from '@shell/pages/event-actions';
import { IconButtonComponent } from '@shell/pages/icon-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

const FACES = 2;

@Component({
  selector: 'app-feed-dialog-page',
  host: { class: 'page' },
  imports: [IconButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './feed-dialog.page.html',
  styleUrl: './feed-dialog.page.css',
})
export class AppFeedDialogPageComponent extends BasePage {
  readonly feed = signal<EventPost>({});
  readonly eventMode = signal(false);
  readonly previewMode = signal(false);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly event = computed(() => this.feed().event);
  protected readonly modalTitle = computed(() => {
    if (this.previewMode()) return 'PREVIEWPOST';
    return this.eventMode() ? 'ZUVEXAEVENT' : 'POSTNOUN';
  });
  protected readonly author = computed(() => this.feed().user ?? this.event()?.creator);
  protected readonly authorName = computed(() => userDisplayName(this.author()));
  protected readonly pictures = computed(() => {
    const { type, mediaSrc } = getFeedMedia({ ...this.feed(), event: null });
    return type === 'photo' ? (mediaSrc as string[]) : [];
  });
  protected readonly published = computed(() => {
    this.translate.version();
    const { _id, startDate, date } = this.feed();
    return relativeTimeFromNow((_id && startDate) || this.event()?._ect || date);
  });
  protected readonly period = computed(() => {
    this.translate.version();
    const { startDate, endDate, allDay } = this.event() ?? {};
    return formatPeriod(startDate, endDate, allDay);
  });
  protected readonly room = computed(() => safeAddress(this.event()?.virtualRoomUrl));
  protected readonly goers = computed(() => this.event()?.eventInfo?.join ?? []);
  protected readonly faces = computed(() => this.goers().slice(0, FACES));
  protected readonly attendance = computed(() => this.describeAttendance(this.event()));
  protected readonly showMore = computed(
    () => this.eventMode() && !this.previewMode() && (this.isAdmin || this.event()?.creatorRef === this.session.userId),
  );
  protected readonly actions = inject(EventActions).getFeedEventActions();

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    const take = (changed: CalendarEvent): void => {
      if (changed._id !== this.event()?._id) return;
      this.feed.update((feed) => ({ ...feed, event: { ...feed.event, ...changed } as CalendarEvent }));
    };
    this.addSubscription(utils.eventActionUpdated$, take);
    this.addSubscription(utils.eventUpsert$, take);
    this.addSubscription(utils.feedUpsert$, ({ item }) => {
      if (item._id === this.feed()._id) this.feed.update((feed) => ({ ...feed, ...item, event: feed.event }) as EventPost);
    });
  }

  protected openRoom(): void {
    const address = this.room();
    if (address) openLink(address, '_blank');
  }

  protected async showPictures(index: number): Promise<void> {
    await this.utils.showSlidesMedia({
      items: this.pictures().map((value) => ({ value, type: 'photo' })),
      index,
      isReadonly: true,
    });
  }

  protected async showAttending(): Promise<void> {
    const event = this.event();
    if (event && !this.previewMode()) await this.utils.showEventAttendingList(event);
  }

  protected async onShowMore(click: Event): Promise<void> {
    const event = this.event();
    if (!event) return;
    const edit = async (): Promise<void> => {
      await this.closeModal();
      await this.utils.onShowEventUpsert(event, this.feed());
    };
    const remove = () =>
      this.utils.onUpdateEntity({
        ...{ item: event, collectionName: 'calendarEvents', type: 'delete', message: 'DELETECONFIRM' },
        actionCallback: () => this.closeModal(),
      });
    const buttons = [menuEntry('ZUVEXAEDIT', 'edit', edit), menuEntry('DELETE', 'delete', remove)];
    await this.dialog.actionsheet({ buttons }, click.currentTarget as Element, click);
  }

  /** Who comes, or how many are asked. */
  private describeAttendance(event?: CalendarEvent): string {
    this.translate.version();
    const goers = this.goers();
    const [first] = goers;
    if (goers.length > 1) return this.translate.get('ZUVEXAAREGOING', { count: goers.length });
    if (first?._id === this.session.userId && first) return this.translate.get('ZUVEXAYOUAREGOING');
    if (first) return this.translate.get('ZUVEXAISGOING', { name: capitalizeFirst(first.firstName ?? userDisplayName(first)) });
    const count = event?.totalUserCount ?? event?.usersRef?.length ?? 0;
    return count ? this.translate.get('ZUVEXAEVENTUSERSINVITE', { smart_count: count }) : '';
  }
}
