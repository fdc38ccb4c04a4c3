/** Creates missions: requests, and the to-dos that follow from answers. Each gets its id before it is saved. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { sessionAt } from '@helpers/conditions/session-placeholders';
import { formatDate, isDateBefore } from '@helpers/dates';
import { newObjectId } from '@helpers/ids';
import { compactList, deepCopy } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { type WorkflowActor, startWorkflow } from '@models/form-definition/workflow-moves';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { type Observable, defer, firstValueFrom } from 'rxjs';
import { User } from '@models/user.model';
import { wishIn } from './wish';

export interface TodoAnswer {
  _id?: string;
  title?: string;
  user?: EntityBase & Pick<User, 'firstName' | 'lastName' | 'email'>;
  duedate?: Date | string;
  reminderdate?: Date | string;
  values?: object[];
  [name: string]: unknown;
}
export interface TodoTask {
  user?: { value?: TodoAnswer['user'] };
  duedate?: { value?: Date | string };
  originalFieldName?: string;
  /** The id of the to-do that was created from this answer. */
  todoRef?: string;
  [name: string]: unknown;
}

export interface CalendarMission {
  /** The id of the new mission. With the same id, a second try makes no second mission. */
  _id?: string;
  missiondescription: MissionDescription;
  comments?: string;
  date: Date | string;
  location?: Location;
  addToCalendar?: boolean;
}

const HOUR = 3_600_000;

const shortUser = ({ _id, firstName, lastName, imageData, email }: EntityBase): EntityBase => ({
  _id,
  firstName,
  lastName,
  imageData,
  email,
});

@Injectable({ providedIn: 'root' })
export class MissionCreatorService {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly procedures = inject(ProceduresService);
  private readonly coreConfig = inject(CoreConfigService);

  /** Puts the mission at the place of a store. With `withTitle` its address begins with the store's name. */
  setLocation(record: Partial<Mission>, location: Location, withTitle = true): void {
    const { _id, title, address, _geoloc, vip } = location as Location & Pick<Mission, '_geoloc' | 'vip'>;
    const place = withTitle ? compactList([title, address]).join(' - ') : address;
    Object.assign(record, { locationRef: _id, location, address: place, _geoloc, vip });
  }

  /** The to-do that an answer asks for; null while it lacks a title, a person or tasks. */
  buildTodo(fieldName: string | string[], todo: TodoAnswer, mission: Mission): Mission | null {
    const { title, user, duedate, values } = todo;
    if (!values?.length || !title || !user) return null;
    const { _tenantRef, descriptionRef, tags, location, locationRef, address, _geoloc, vip, _acl } = mission;
    const { group: _, ...value } = todo;
    const readers = compactList([...(_acl?.groups.r ?? []), user._id, this.session.userId]);
    return {
      _id: todo._id ?? newObjectId(),
      title,
      type: 'todo',
      originalFieldName: fieldName,
      progress: { value: 0 },
      _tenantRef,
      descriptionRef,
      tags,
      originalMissionId: mission._id,
      location,
      locationRef,
      address,
      _geoloc,
      vip,
      ...this.creator(),
      // The to-do gets readers of its own, as not all of them may read the mission.
      _acl: { groups: { r: [...new Set(readers)], w: [...(_acl?.groups.w ?? [])] }, creator: this.session.userId },
      ownerRef: user._id,
      ownerDisplayName: userDisplayName(user),
      ...(duedate && { bookedUntil: duedate, duedate, isCalendar: true }),
      todo: deepCopy({ ...value, user: shortUser(user), ownerDisplayName: userDisplayName(user) }),
    } as Mission;
  }

  /** One to-do for each person, due when the first of his tasks is due. */
  buildTodosFromTasks(tasks: readonly TodoTask[], mission: Mission): Mission[] {
    const byUser = new Map<string, TodoTask[]>();
    for (const task of tasks) {
      const id = task.user?.value?._id;
      if (id) byUser.set(id, [...(byUser.get(id) ?? []), task]);
    }
    const today = formatDate(new Date(), 'L');
    return [...byUser.values()].flatMap((own) => {
      const dates = compactList(own.map(({ duedate }) => duedate?.value));
      const todo: TodoAnswer = {
        title: `${this.translate.get('ZUVEXATODO')} - ${userDisplayName(this.session.user)} - ${today}`,
        user: own[0]?.user?.value,
        duedate: dates.reduce<Date | string | undefined>(
          (first, date) => (first && isDateBefore(first, date) ? first : date),
          undefined,
        ),
        values: own.map((task) => ({ ...task, user: { ...task.user, value: task.user?.value && shortUser(task.user.value) } })),
      };
      return (
        this.buildTodo([...new Set(compactList(own.map(({ originalFieldName }) => originalFieldName)))], todo, mission) ?? []
      );
    });
  }

  /** Saves a to-do. The backend tells its owner of it. */
  async saveTodo(record: Mission): Promise<Mission> {
    const { location: _, ...todo } = record;
    await this.broker.uploadEntityFiles({ entity: todo });
    return (await firstValueFrom(this.broker.createOrReplace('missions', todo))) as Mission;
  }

  /** Creates the to-do of an answer and notes its id there, so that the answer creates no second one. */
  createFromTodo(fieldName: string | string[], todo: TodoAnswer, mission: Mission): Observable<Mission | null> {
    return defer(async () => {
      const record = this.buildTodo(fieldName, todo, mission);
      const saved = record && (await this.saveTodo(record));
      if (saved) todo._id = saved._id;
      return saved;
    });
  }

  createFromTasks(tasks: readonly TodoTask[], mission: Mission): (() => Promise<Mission | null>)[] {
    return this.buildTodosFromTasks(tasks, mission).map((todo) => () => this.saveTodo(todo));
  }

  /** The record of a request, to be saved with its answers. The answers may name its store and its title. */
  buildRequest(campaign: MissionDescription, answers: Record<string, unknown>, _id = newObjectId()): Mission {
    const { roles, group = [], serviceGroups = [] } = campaign as MissionDescription & Mission;
    const request = {
      ...this.ofCampaign(campaign, answers),
      _id,
      type: 'service',
      description: campaign,
      _acl: this.readBy([...group, ...serviceGroups, 'admin']),
    } as Mission;
    if (campaign.hasWorkflow) return this.begin(request, campaign, answers);
    return { ...request, isService: true, serviceData: answers, roles, ...(serviceGroups.length && { serviceGroups }) };
  }

  /** A mission that the user plans for himself on a certain day. */
  createFromCalendar(wish: CalendarMission): Observable<Mission> {
    return defer(async () => {
      const { _id = newObjectId(), missiondescription, comments, date, location, addToCalendar } = wish;
      const { roles, group = [], duration, priority } = missiondescription as MissionDescription & Mission;
      const mission = {
        ...this.ofCampaign(missiondescription, location ? { location: { value: location } } : {}),
        _id,
        type: 'mission',
        roles,
        duration,
        priority,
        comments,
        isCalendar: true,
        // When the user gives the mission back, the people of the store can take it.
        _acl: this.readBy([...(location?.group ?? group), 'admin']),
        status: 'booked',
        bookedUntil: date,
        duedate: date,
        ownerRef: this.session.userId,
        ownerDisplayName: userDisplayName(this.session.user),
      } as Mission;
      const { location: _, ...record } = mission;
      const saved = await firstValueFrom(this.broker.createOrReplace('missions', record));
      if (addToCalendar) await this.createCalendarFromMission(mission);
      return { ...mission, ...saved } as Mission;
    });
  }

  /** Saves a mission and its answers together: the backend stores both or neither. */
  createWithData(campaign: MissionDescription, data: MissionData, progress?: ProgressEmitter): Observable<Mission> {
    return defer(async () => {
      progress?.emit(0);
      const [_acl, answers] = [this.readBy(campaign.group ?? []), { ...data, _acl: undefined as unknown }];
      const mission = { ...this.ofCampaign(campaign, answers), _id: newObjectId(), type: campaign.type, _acl } as Mission;
      const missiondata = { ...answers, _acl, missionRef: mission._id, missiondescriptionRef: campaign._id };
      await this.broker.uploadEntityFiles({ entity: missiondata, progressEmitter: progress, totalOffset: 1 });
      const { location: _, ...record } = mission;
      const params = { mission: record, missiondata, submissionId: mission._id };
      await firstValueFrom(this.procedures.call('missionSaveServiceData', params));
      progress?.emit(100);
      return mission;
    });
  }

  /** Adds the mission to the phone's calendar, for an hour. Null when the calendar refuses it. Outside of the app it does nothing. */
  async createCalendarFromMission(mission: Mission & { comments?: string }, date?: Date | string): Promise<true | null> {
    if (!this.coreConfig.isNativeMobile()) return true;
    const { title, address, comments, bookedUntil } = mission;
    const start = new Date(date ?? bookedUntil ?? Date.now());
    const entry = { title: translateStoredText(title ?? ''), location: address, notes: comments, calendar: 'ZUVEXA' };
    try {
      await nativeBridge().calendar.add({ ...entry, start, end: new Date(start.getTime() + HOUR) });
      return true;
    } catch (error) {
      this.log.error('The calendar of the device takes nothing.', error);
      return null;
    }
  }

  /** What a mission takes over from its campaign. The answers may name its store, its aisle and a title. */
  private ofCampaign(campaign: MissionDescription, answers: Record<string, unknown>): Partial<Mission> {
    const { title, language, skipValidation, versionmin, _tenantRef, skipLocation } = campaign as MissionDescription & Mission;
    const valueOf = <T>(name: string) => (answers[name] as { value?: T } | undefined)?.value;
    const [aisle, location] = [valueOf<EntityBase>('aisle'), valueOf<Location>('location')];
    const record = {
      language,
      skipValidation,
      versionmin,
      _tenantRef,
      skipLocation,
      descriptionRef: campaign._id,
      title: this.titleOf(title, wishIn(campaign, answers)),
      tags: (campaign as { missionTags?: string[] }).missionTags,
      ...(aisle && { aisle, aisleRef: aisle._id }),
      ...this.creator(),
    } as Partial<Mission>;
    if (location) this.setLocation(record, location);
    delete answers['location'];
    return record;
  }

  /** The title of the form, followed by what the person asks for. */
  titleOf(title: string | undefined, wish: string | undefined): string {
    return compactList([title || null, wish]).join(' - ');
  }

  private readBy(groups: readonly string[]) {
    return { groups: { r: [...new Set(groups)], w: [] }, creator: this.session.userId };
  }

  /** Starts a process. The first step is done by the person who starts it. */
  private begin(mission: Mission, { type, workflow }: MissionDescription, answers: object): Mission {
    const own = { type: type === 'process' ? 'service' : type, _acl: this.readBy([this.session.userId ?? '']) };
    const record = { ...mission, ...own, hasWorkflow: true } as Mission;
    return startWorkflow(record, workflow?.steps ?? [], answers, this.workflowActor(mission));
  }

  /** The user in his role for this mission's workflow, whose conditions may ask about the store. */
  workflowActor({ location }: Pick<Mission, 'location'>): WorkflowActor {
    const { session } = this;
    const user = session.user as (SessionUser & { role?: string; managerGroups?: string[] }) | null;
    const short =
      user && Object.fromEntries(User.getSimpleFields().flatMap((name) => (name in user ? [[name, user[name]]] : [])));
    return {
      userId: session.userId,
      groups: session.accessEntries,
      role: user?.role,
      managerGroups: user?.managerGroups,
      user: short,
      displayName: userDisplayName(user),
      session: sessionAt(location),
    };
  }

  private creator(): Pick<Mission, 'creatorRef' | 'creatorDisplayName'> {
    return { creatorRef: this.session.userId ?? undefined, creatorDisplayName: userDisplayName(this.session.user) };
  }
}
