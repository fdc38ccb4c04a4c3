/** Events of the calendar: written, changed and published to those whom they concern. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CalendarsService } from '@core/services/calendars.service';
import { fixEntityRefAndGroup } from '@core/services/entity-audience';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { type DateInput, addToDate } from '@design-system/foundation/helpers/dates';
import type { CalendarEvent } from '@models/calendar-event.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { silentGuests } from './event-answers';

@Injectable({ providedIn: 'root' })
export class EventFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly calendars = inject(CalendarsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly formThenSave = inject(FormThenSave);

  /** To read; whoever has made it changes it there. */
  async showEvent({ _id, ...known }: Partial<CalendarEvent> & { _id: string }): Promise<unknown> {
    const event = (await firstValueFrom(this.broker.getById<CalendarEvent>('calendarEvents', _id))) ?? { _id, ...known };
    if (event.creatorRef === this.session.userId) return this.onShowEventUpsert(event as CalendarEvent);
    return this.utils.showFormDynamic({
      data: event,
      options: { collectionName: 'calendarEvents', title: 'ZUVEXAEVENT', readonly: true },
    });
  }

  /** A new event, on `date` when there is one, or a change of the given. Null when the form was left. */
  async onShowEventUpsert(event?: CalendarEvent | null, date?: DateInput | null): Promise<EntityBase | null> {
    const { CalendarEvent: model } = await import('@models/calendar-event.model');
    const creatorRef = this.session.userId;
    const data = event ?? {
      ...{ eventType: 'private', shared: true, creatorRef, group: this.session.getCreationGroups() },
      ...(date && { startDate: date, endDate: addToDate(date, 'hour', 1) }),
    };
    const options = {
      ...{ collectionName: model, title: event ? 'EDITEVENT' : 'NEWEVENT', saveText: event ? 'UPDATE' : 'CREATE' },
      slidesTransform: this.calendars.getEventSlideTransform(this.authentication.hasRole('eventcreator')),
    };
    return this.formThenSave.open({ data, options }, (answers: CalendarEvent) => this.publishEvent(answers));
  }

  /** Private events reach those who are invited, the others their groups. */
  async publishEvent(event?: CalendarEvent | null): Promise<EntityBase | null> {
    if (!event) return null;
    const { user } = this.session;
    const isPublic = (event.eventType as string) !== 'private';
    const audience = user ? fixEntityRefAndGroup(event as never, user, isPublic) : event;
    const record = {
      ...(audience as CalendarEvent),
      ...{ isPublic, eventType: isPublic ? 'public' : 'private' },
      totalUserCount: (await this.getGuests({ ...(audience as CalendarEvent), isPublic })).length,
    };
    const saved = await firstValueFrom(this.broker.upsert('calendarEvents', record));
    this.utils.eventUpsert$.emit({ ...record, ...saved });
    void this.dialog.toast({
      message: 'EVENTPUBLISHED',
      icon: 'check',
      cssClass: 'app-color',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
    return saved;
  }

  /** Those who have not answered are asked again. */
  async remindGuests(event: CalendarEvent): Promise<void> {
    const allUserIds = silentGuests(event, await this.getGuests(event));
    await this.utils.showReminderNotification({ allUserIds, entity: event, entityType: 'calendarEvents' });
  }

  private async getGuests({ isPublic, group, usersRef }: CalendarEvent): Promise<string[]> {
    if (!isPublic) return usersRef ?? [];
    if (!group?.length) return [];
    return (await firstValueFrom(this.authentication.getAllDescendantUserIds(false, group))) ?? [];
  }
}
