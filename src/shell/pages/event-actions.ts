/** The answers to an invitation, for all places that show an event. */
import { Injectable, inject } from '@angular/core';
import { ActivityService } from '@core/services/activity.service';
import { ANSWERS, EVENT_ANSWERS, type EventAnswer, countAnswers, hasAnswered, withAnswer } from '@helpers/event-answers';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

export interface FeedEventAction {
  actionType: EventAnswer;
  /** The text with the number of people who have given this answer. */
  text(event: CalendarEvent): string;
  icon: string;
  /** Whether the user has given this answer. */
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

  /** Sends an answer. It is shown everywhere at once, and taken back if the backend refuses it. */
  async onUpdateEventActionState(event: CalendarEvent, actionType: EventAnswer): Promise<void> {
    const { eventActionUpdated$ } = this.utils;
    eventActionUpdated$.emit(withAnswer(event, actionType, this.session.user as User));
    try {
      const action = { actionType, entityRef: event._id, entityName: 'calendarEvents' };
      await firstValueFrom(this.activity.performEntityAction(action));
    } catch (error) {
      // An event that nobody has answered comes without these fields, and places that show it add what they get to what they have.
      const { eventInfo, participantStatus } = event;
      eventActionUpdated$.emit({ ...event, eventInfo, participantStatus });
      await this.utils.showGenericError(error);
    }
  }
}
