/** Visits to stores, which people write down afterwards, and missions that they plan for themselves. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { type CalendarMission, MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { type DateInput, addToDate, formatDate, parseDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { whenIdle } from '@helpers/load-ahead';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { storeAddress } from '@models/shared/location-form';
import { storePicker } from '@models/shared/pickers';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * The visit as the form handles it. The times can be a date, a text or null here, until `stored`
 * turns them into full dates.
 */
type Visit = Partial<Mission> & { startTime?: DateInput | null; endTime?: DateInput | null };

/**
 * Both flows build the data for a form and give `formThenSave.open` a callback that does the
 * saving with the answers. Events for the rest of the app are sent only after a save has
 * succeeded. `stored` and `atTime` translate between the form, which has one day and two times,
 * and the record, which has full dates.
 */
@Injectable({ providedIn: 'root' })
export class VisitFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly creator = inject(MissionCreatorService);
  private readonly missions = inject(MissionsService);

  /** Makes a visit, or changes `visit`. Null when the user closes the form. */
  async showVisitUpsert(locationId?: string | null, visit?: Visit | null, date?: DateInput | null): Promise<EntityBase | null> {
    // The model is loaded while the data is prepared. An existing visit is copied, because the
    // next statement rewrites `finishedDate` and the caller's object must keep its own.
    // `locationId` and `date` matter only for a new visit.
    const [{ MissionVisit }, data] = await Promise.all([
      import('@models/mission-visit.model'),
      visit ? { ...visit } : this.newVisit(locationId, date),
    ]);
    // The form asks for the day and the times apart.
    data.finishedDate &&= formatDate(data.finishedDate, 'YYYY-MM-DD');
    const options = { collectionName: MissionVisit, title: 'VISIT', saveText: visit ? 'ZUVEXASAVE' : 'CREATE' };
    // The id decides, not the mere presence of `visit`: a visit that was passed without one is
    // created under a new id. For a change, the former visit goes through `stored` as well, so
    // that both sides are compared in the same shape and the conversion of the times does not look
    // like an edit.
    const saved = await this.formThenSave.open({ data, options }, (answers: Visit, _, newId) =>
      visit?._id
        ? this.broker.change('missions', this.stored(answers), this.stored(visit))
        : this.broker.upsert('missions', { ...this.stored(answers), _id: newId() }, undefined, false, true),
    );
    if (!saved) return null;
    this.utils.visitCreated$.emit(saved);
    // Phones know it in the next dead spot, too.
    whenIdle(() => this.utils.supplyMissions());
    return saved;
  }

  /** Takes on a mission of a campaign for a certain day. */
  async showMissionPlan(date: Date): Promise<EntityBase | null> {
    // Offers only campaigns that are active and not archived. `neq true` also lets those pass that
    // have no `archived` field.
    const isRunning = [is('active', 'eq', true), is('archived', 'neq', true)];
    const ofMissions = [[is('type', 'eq', 'mission'), ...isRunning, this.missions.forMyRole()]];
    const formDefinition: FormField[] = [
      {
        name: 'missiondescription',
        title: 'CAMPAIGN',
        type: FormFieldType.autocomplete,
        collectionName: 'missiondescriptions',
        filters: ofMissions,
        hiddenFields: ['type', 'active'],
        required: true,
        icon: 'campaign',
      },
      { ...storePicker, name: 'location', title: 'STORE', required: true },
      { name: 'date', title: 'DATE', type: FormFieldType.datetime, required: true },
      { name: 'comments', title: 'COMMENT', type: FormFieldType.textarea },
    ];
    const form = { data: { date }, options: { formDefinition, title: 'MISSION', saveText: 'CREATE', noTenant: true } };
    // Runs with the answers of the form. The campaign and the store are both read again, since a
    // picker's entry may hold only some of their fields, and the picked entry is used when the
    // read returns nothing.
    return this.formThenSave.open(form, async (asked: CalendarMission, _, newId) => {
      const id = asked.missiondescription._id;
      const campaign = await firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
      const missiondescription = campaign ?? asked.missiondescription;
      // The store from the picker lacks its people, so it is read.
      const location = (asked.location && (await this.readStore(asked.location._id))) ?? asked.location;
      // The order matters: the keys after `...asked` replace the picked campaign and store with
      // the full ones.
      const wish = { ...asked, _id: newId(), missiondescription, location, addToCalendar: true };
      const mission = await firstValueFrom(this.creator.createFromCalendar(wish));
      this.utils.missionBooked$.emit(mission as EntityBase);
      return mission as EntityBase;
    });
  }

  /**
   * Fills the form for a visit that has just taken place: finished, owned and created by the
   * current user, and one hour long. Opened at 14:37, it proposes 14:30 to 15:30. Without a store,
   * or when it cannot be read, the fields of the store stay empty and the user can still go on.
   */
  private async newVisit(locationId?: string | null, date?: DateInput | null): Promise<Visit> {
    const { User } = await import('@models/user.model');
    const { user, userId } = this.session;
    const location = locationId ? await this.readStore(locationId) : null;
    // The present moment stands in twice: for a date that was not given, and for one that cannot
    // be parsed.
    const start = quarterBefore(parseDate(date ?? new Date()) ?? new Date());
    return {
      type: 'visit',
      status: 'finished',
      finishedDate: start,
      startTime: start,
      endTime: addToDate(start, 'hour', 1),
      owner: user,
      ownerRef: userId,
      creator: user,
      creatorRef: userId,
      ownerDisplayName: User.getDisplayName(user),
      location: location ?? undefined,
      locationRef: location?._id,
      _geoloc: location?._geoloc ?? null,
      address: (location && storeAddress(location)) ?? null,
    } as Visit;
  }

  /**
   * Gives null instead of failing when there is no network, so callers need a fallback: `newVisit`
   * leaves the store open, and `showMissionPlan` keeps the one from the picker.
   */
  private readStore(id: string): Promise<Location | null> {
    const store = this.broker.getById<Location>('locations', id).pipe(orWithoutNetwork(null));
    return this.utils.whileLoading(() => firstValueFrom(store));
  }

  /**
   * Turns the answers of the form into the record. The rest pattern drops `validated` and makes a
   * copy, so the changes below do not reach the object that was passed in.
   */
  private stored({ validated: _, ...visit }: Visit): EntityBase {
    // Taken out first, because the next line overwrites `finishedDate` with the start, and the end
    // still needs the day as it was given.
    const { finishedDate, startTime, endTime } = visit;
    if (finishedDate && startTime) visit.finishedDate = visit.startTime = atTime(finishedDate, startTime);
    if (finishedDate && endTime) {
      // For 5 March with 22:30 and 00:15, the end is first 00:15 on 5 March, which is before the
      // start, and so becomes 00:15 on 6 March. An end equal to the start stays on the same day,
      // and so does an end without a start.
      const end = atTime(finishedDate, endTime);
      const start = parseDate(visit.startTime ?? undefined);
      // An end before the start is on the next day.
      visit.endTime = start && end < start ? addToDate(end, 'day', 1) : end;
    }
    // Writes the access rights onto the copy, with the current user and the user's groups in the
    // last list. It has to happen before the copy is returned for saving.
    this.broker.setAcl(visit, null, null, null, [this.session.userId ?? '', ...this.session.groups]);
    return visit as EntityBase;
  }
}

/**
 * Rounds down to the quarter of an hour: at 14:37 the remainder is 7, which gives 14:30, while
 * 14:45 stays as it is. Works on a copy, so the date passed in is unchanged.
 */
function quarterBefore(date: Date): Date {
  const rounded = new Date(date);
  rounded.setMinutes(date.getMinutes() - (date.getMinutes() % 15), 0, 0);
  return rounded;
}

/** The day of one date with the time of another, which may also be a text such as "14:30". */
export function atTime(day: DateInput, time: DateInput): Date {
  // A new object, so that `setHours` below does not alter the caller's day. A day that cannot be
  // parsed becomes today.
  const date = new Date(parseDate(day) ?? new Date());
  // Reads the hours and minutes at the beginning of a text: "9:05" gives 9 and 05, and in
  // "14:30:15" the seconds are ignored. A full date as text does not match, because it does not
  // begin with hours and a colon.
  const [, hours, minutes] = (typeof time === 'string' && /^(\d{1,2}):(\d{2})/.exec(time)) || [];
  // Parsed as a date only when the pattern found no hours. Its local hours and minutes are then
  // used, and its own day is dropped.
  const moment = hours === undefined ? parseDate(time) : undefined;
  date.setHours(moment?.getHours() ?? Number(hours), moment?.getMinutes() ?? Number(minutes), 0, 0);
  return date;
}
