/** Above the news on the phone: what the user is asked to read, and what he has planned himself. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, inject, signal } from '@angular/core';
import { FeedsService, type FeedPersonalStats } from '@core/services/feeds/feeds.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/zux-banner';
import { PagePart } from '@shell/pages/page-part';

/**
 * Renders up to two banners from one signal of counts, which stays undefined until the first load
 * finishes, so nothing appears before then. A count of 0 hides its banner, and each button opens
 * the filtered feed page for its own count.
 */
@Component({
  selector: 'app-post-banners',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (stats(); as waiting) {
      @if (waiting.unread.count; as count) {
        <zux-banner
          class="danger"
          icon="warning"
          [text]="'UNREADFEEDS' | translate: { smart_count: count }"
          footerBtnText="SEEALL"
          (bannerButtonClicked)="showUnread()"
        />
      }
      @if (waiting.scheduled.count; as count) {
        <zux-banner
          class="energized"
          icon="calendar"
          [text]="'SCHEDULEDFEEDS' | translate: { smart_count: count }"
          footerBtnText="SEEALL"
          (bannerButtonClicked)="showScheduled()"
        />
      }
    }
  `,
  styles: ':host { display: block }',
})
export class PostBannersComponent extends PagePart implements OnInit {
  private readonly feeds = inject(FeedsService);
  protected readonly stats = signal<FeedPersonalStats | undefined>(undefined);

  /**
   * Assigned in ngOnInit, so it must not be called before that.
   */
  refresh!: () => Promise<void>;

  /**
   * The signal is set only after the request resolves: if it fails, the earlier counts stay on
   * screen.
   */
  ngOnInit(): void {
    this.refresh = this.keepRead(['feeds'], async () => this.stats.set(await this.feeds.getFeedPersonalStats(true)));
  }

  protected showUnread(): void {
    void this.utils.showFeedFilterPage('unread', { ignoreType: true });
  }

  /**
   * With 3 scheduled posts and a sticky count of 0, focusGeneral is true; a sticky count of 1
   * makes it false.
   */
  protected showScheduled(): void {
    void this.utils.showFeedFilterPage('schedule', { focusGeneral: !this.stats()?.scheduled.sticky.count });
  }
}
