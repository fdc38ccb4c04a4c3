/** Opens posts of the news, and events in the form of posts. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import type { EventAnswer } from '@core/services/feeds/event-answers';
import type { EventPost } from '@core/services/feeds/feeds.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { CalendarEvent } from '@models/calendar-event.model';
import { EventActions } from '@shell/pages/event-actions';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

export interface FeedDialogRequest {
  feed?: EventPost | null;
  closeIcon?: string;
  host?: Element | null;
  /** The post is not published yet. */
  previewMode?: boolean;
  /** The post stands for its event. */
  eventMode?: boolean;
  modalCssClass?: string;
  extraClass?: string;
}

@Injectable({ providedIn: 'root' })
export class FeedFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly broker = inject(BrokerService);
  private readonly utils = inject(UtilsService);
  private readonly eventTracking = inject(EventTrackingService);
  private readonly eventActions = inject(EventActions);

  async showFeedDialog(request: FeedDialogRequest): Promise<DismissDetail | null> {
    const { feed, host, modalCssClass = '', extraClass = 'large', closeIcon = 'left', ...data } = request;
    if (!feed) return null;
    this.eventTracking.trackNewsFeedEvent('newsfeedNews', feed);
    const { AppFeedDialogPageComponent: component } = await import('./feed-dialog.page');
    const isWeb = this.coreConfig.isWeb();
    const animation = (kind: 'Enter' | 'Leave') => (isWeb ? undefined : modalAnimationName(kind, 'X', true));
    return this.dialog.modal({
      ...{ component, data: { ...data, feed, closeIcon }, cssClass: `${modalCssClass} ${extraClass}`.trim() },
      ...{ enterAnimation: animation('Enter'), leaveAnimation: animation('Leave') },
      ...(host && { host: host as HTMLElement }),
    });
  }

  /** The post with what was said about it. */
  showFeedComments(feed: EventPost): Promise<DismissDetail | null> {
    return this.showFeedDialog({ feed });
  }

  /** The user's answer to an invitation, given on a card. */
  answerEvent(event: CalendarEvent, answer: EventAnswer): Promise<void> {
    return this.eventActions.onUpdateEventActionState(event, answer);
  }

  /** What is gone says so. */
  async showFeedById(id: string, host?: Element | null): Promise<DismissDetail | null> {
    try {
      const feed = await firstValueFrom(this.broker.getById<EventPost & { _id: string }>('feeds', id));
      if (feed) return await this.showFeedDialog({ feed, host });
      await this.dialog.alert('ERROR', 'POSTGONE');
    } catch (error) {
      await this.utils.showGenericError(error);
    }
    return null;
  }
}
