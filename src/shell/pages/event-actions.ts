/** The answers to an invitation, wherever an event is shown. */
import { Injectable, inject } from '@angular/core';
import { ActivityService } from '@core/services/activity.service';
import {
  ANSWERS,
  EVENT_ANSWERS,
  type EventAnswer,
  countAnswers,
  hasAnswered,
  withAnswer,
} from '@design-system/foundation/helpers/event-answers';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

export interface FeedEventAction {
  actionType: EventAnswer;
  /** With the number of those who say so. */
  text(event: CalendarEvent): string;
  icon: string;
  /** It is what the user has answered. */
  isChosen(event: CalendarEvent): boolean;
  handler(event: CalendarEvent): Promise<void>;
}

@Injectable({ providedIn: 'root' })
export class EventActions {
  private readonly utils = inject(UtilsService);
  private readonly activity = inject(ActivityService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  getFeedEventActions(): FeedEventAction[] {
    return ANSWERS.map((actionType) => ({
      actionType,
      icon: EVENT_ANSWERS[actionType][1],
      text: (event) => `${this.translate.get(EVENT_ANSWERS[actionType][0])} (${countAnswers(event, actionType)})`,
      isChosen: (event) => hasAnswered(event, actionType, this.session.userId),
      handler: (event) => this.onUpdateEventActionState(event, actionType),
    }));
  }

  /** Shown at once wherever the event stands, and taken back there when it is refused. */
  async onUpdateEventActionState(event: CalendarEvent, actionType: EventAnswer): Promise<void> {
    const { eventActionUpdated$ } = this.utils;
    eventActionUpdated$.emit(withAnswer(event, actionType, this.session.user as User));
    try {
      const action = { actionType, entityRef: event._id, entityName: 'calendarEvents' };
      await firstValueFrom(this.activity.performEntityAction(action));
    } catch (error) {
      eventActionUpdated$.emit(event);
      await this.utils.showGenericError(error);
    }
  }
}
