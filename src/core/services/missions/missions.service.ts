import { Injectable, inject } from '@angular/core';
import type { ManyMissions } from '@contract/mission.procedures';
import type { AnyRecord, Where } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { orHere } from '@core/data/broken-connection';
import { mayPass, orWithoutNetwork } from '@core/data/failures';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { OFFLINE_PREFIX } from '@core/data/offline-id';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { recordsWritten$ } from '@core/data/written-records';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import type { Position } from '@core/services/position';
import type { TenantTranslation } from '@core/services/translate.service';
import { getDistance } from '@helpers/distance';
import { FormFieldType } from '@helpers/field-types';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { getSlideFields } from '@helpers/conditions/field-value';
import { generateUniqueId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import { is, oneOf } from '@models/filters';
import type { Location } from '@models/location.model';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { type Observable, defer, firstValueFrom, from, map, of } from 'rxjs';
import { MissionFilters } from './mission-filters';
import { MissionKeeper, getBookedOfflineId, isBookedOffline, isCreatedOffline, isNewerHere, missionKey } from './mission-keeper';
import * as rules from './mission-rules';
import { MissiondatasService } from './missiondatas.service';

export type Decision = 'validate' | 'reject';

/** What the form for validating or rejecting a mission returns. */
export interface Verdict {
  comments?: string;
  rating?: number;
  /** One of the company's texts, as it was chosen. */
  reason?: TenantTranslation;
  republish?: boolean;
  republishWithAnswers?: boolean;
}

const dateOf = (value: Date | string | undefined) => (value ? new Date(value).toISOString() : undefined);

/** Members that are removed when the mission is given back. */
const OF_ITS_OWNER = ['status', 'owner', 'ownerRef', 'sharedWithUsersRef', 'sharedWith', 'refusal', 'progress'] as const;

/** Whether others have gone on with a process from where it is on the device. */
const isFurther = ({ _id, status, workflowState }: Mission, here: Mission): boolean =>
  isBookedOffline(_id)
    ? here.refusal === 'WORKFLOWMOVED'
    : Boolean(here.hasWorkflow) && (status === 'finished' || workflowState?.stepId !== here.workflowState?.stepId);
/** Lists have a mission that was booked on the device as it is there, and so nobody who has its next step. */
const ownerOf = (mission: Mission) => {
  const { owner, ownerRef, ownerDisplayName } = isBookedOffline(mission._id) ? ({} as Partial<Mission>) : mission;
  return { owner, ownerRef, ownerDisplayName };
};

/** Has the form of the backend's refusals, so that people read the reason. */
const formMissing = () => Object.assign(new Error('The form is not here'), { error: { error: { name: 'MISSIONFORMMISSING' } } });

/**
 * What people do with missions. Answers are sent by `features/missions/submission`; `MissionKeeper` keeps missions on the
 * device, and `MissionFilters` says which lists show them.
 */
@Injectable({ providedIn: 'root' })
export class MissionsService extends MissionFilters {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly procedures = inject(ProceduresService);
  private readonly network = inject(NetworkService);
  private readonly keeper = inject(MissionKeeper);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly log = inject(LogService);
  /** The answers that somebody has just read: when he loses the network, he goes on with these. */
  private lastRead?: { missionRef: string; userId: string | null; answers: MissionData | null };

  constructor() {
    super();
    recordsWritten$.subscribe((name) => name === 'missiondatas' && (this.lastRead = undefined));
  }

  // Rights of the user

  isSchedulable = (mission: Mission) => rules.isSchedulable(mission, this.user);
  isAssignable = (mission: Mission) => rules.isAssignable(mission, this.user);
  isBookable = (mission: Mission) => rules.isBookable(mission, this.user);
  isTickable = (mission: Mission) => rules.isTickable(mission, this.user);
  isPreviewable = (mission: Mission) => rules.isPreviewable(mission, this.user);
  isUnbookable = (mission: Mission) => rules.isUnbookable(mission, this.user);
  isDeletable = (mission: Mission) => rules.isDeletable(mission, this.user);
  isToReview = (mission: Mission) => rules.isToReview(mission, this.user);
  isToValidate = (mission: Mission) => rules.isToValidate(mission, this.user);
  isCorrectable = (mission: Mission) => rules.isCorrectable(mission, this.user);
  canParticipate = (mission: Mission) => rules.canParticipate(mission, this.user);
  isBookedOffline = isBookedOffline;
  getBookedOfflineId = getBookedOfflineId;

  // Booking

  /**
   * Books a mission and answers it with its form. The answers with which it begins are kept on the device; the caller keeps the
   * mission itself. Without a network, the user goes on with the mission as it is on his device, even if the list shows an older
   * state. Some missions can be done several times: `isAgain` books a new copy, although the answers to the former one are not
   * sent yet.
   */
  book(mission: Mission, isAgain = false): Observable<Mission> {
    // The same id in both ways: the backend may have made the copy, although its answer was lost.
    const copyId = OFFLINE_PREFIX + generateUniqueId();
    const book = () =>
      this.network.isOffline() ? this.bookHere(mission, copyId) : this.bookOnline(mission, finalIdOf(copyId), isAgain);
    return orHere(this.network, () => from(book()));
  }

  /** Books at the backend a mission that was booked on the device. A second call answers the same mission. */
  bookFromOffline({ _id, isCalendar, bookedUntil, originalId, bookedFromRef }: Mission): Observable<Mission> {
    const copied =
      isCreatedOffline(_id) && bookedFromRef ? { id: bookedFromRef, copyId: finalIdOf(_id) } : { id: finalIdOf(_id) };
    return this.procedures.call('missionBook', { ...copied, isCalendar, bookedUntil: dateOf(bookedUntil), originalId });
  }

  /** Gives a mission back. Null when it no longer exists. */
  unbook(mission: Mission): Observable<Mission | null> {
    return defer(async () => {
      const { _id, descriptionRef, refusal, type } = mission;
      const isHere = isBookedOffline(_id);
      const release = () => firstValueFrom(this.procedures.call('missionUnbook', { id: finalIdOf(_id) }));
      // The backend may have booked the mission for the user before it refused his answers.
      if (isHere && refusal && type !== 'service' && !this.network.isOffline()) await release().catch(() => undefined);
      const isCopy = isCreatedOffline(_id);
      const answer = isHere
        ? isCopy
          ? null
          : mission
        : await (release() as Promise<Mission | null>).catch(async (error: unknown) => {
            // The mission is finished or belongs to somebody else, so it is removed from the device.
            if (!mayPass(error)) await this.keeper.cleanupMissionCacheById(_id, descriptionRef);
            throw error;
          });
      await this.keeper.cleanupMissionCacheById(_id, descriptionRef);
      for (const name of OF_ITS_OWNER) delete mission[name];
      // Without a network the mission can be booked here again.
      if (isHere && !isCopy) await this.keeper.addMissionToCache({ ...mission, _id: finalIdOf(_id) }, true);
      return answer;
    });
  }

  assign({ _id }: Mission, users: AnyRecord | [AnyRecord, ...AnyRecord[]]): Observable<{ data: Mission }> {
    const user = Array.isArray(users) ? users[0] : users;
    return this.procedures.call('missionAssign', { id: _id, userRef: user._id }).pipe(map((data) => ({ data: data })));
  }

  schedule({ _id }: Mission, schedule: { duedate?: Date | string } | Date | string | null): Observable<Mission> {
    const date = schedule && typeof schedule === 'object' && !(schedule instanceof Date) ? schedule.duedate : schedule;
    return this.procedures.call('missionSchedule', {
      id: _id,
      duedate: dateOf(date ?? undefined),
    });
  }

  /** Saves the given members, without joined records and without a status that only this device knows. */
  update(mission: Mission): Observable<Mission> {
    const { description: _, location: __, owner: ___, creator: ____, aisle: _____, refusal: ______, status, ...record } = mission; // prettier-ignore
    const isLocal = status === 'pending' || status === 'draft';
    return this.broker.save('missions', { ...record, ...(status && !isLocal && { status }) });
  }

  /** Mails the answers of missions. What was mailed under this `sendingId` already is not mailed again. */
  sendResults(ids: string[], sendingId: string, emails: string[], comment?: string) {
    return this.procedures.call('missionsSendResult', { ids, sendingId, emails, comment });
  }

  // Validating and rejecting

  /** `former` is the verdict that the user has seen. If another one was given since, the backend refuses his. */
  validate(id: string, verdict: Verdict, location?: Location, former?: string): Observable<Mission> {
    return this.judge('validate', id, verdict, location, former);
  }

  reject(id: string, verdict: Verdict, location?: Location, former?: string): Observable<Mission> {
    return this.judge('reject', id, verdict, location, former);
  }

  /** Validates or rejects many missions with one call. The backend finishes it, and tells people, even if the client is closed. */
  judgeMany(decision: Decision, ids: string[], verdict: Verdict, former?: string): Observable<ManyMissions> {
    return this.procedures.call('missionsValidate', { ids, ...this.wordsOf(decision, verdict), former });
  }

  bookMany(ids: string[]): Observable<ManyMissions> {
    return this.procedures.call('missionsBook', { ids });
  }

  scheduleMany(ids: string[], date: Date): Observable<ManyMissions> {
    return this.procedures.call('missionsSchedule', { ids, duedate: date.toISOString() });
  }

  // Reading missions

  getWithSlides(mission: Mission): Observable<Mission> {
    return defer(async () => {
      if (mission.description?.slides?.length) return mission;
      const { descriptionRef } = mission;
      const withKeptForm = async (): Promise<Mission | undefined> => {
        const description = descriptionRef && (await firstValueFrom(this.keeper.getMissionDescriptionFromCache(descriptionRef)));
        return description ? Object.assign(mission, { description }) : undefined;
      };
      // Drafts, and missions booked on the device, are known only here until they are sent.
      const begun = (this.network.isOffline() || isBookedOffline(mission._id)) && (await withKeptForm());
      if (begun) return begun;
      const include = ['description', 'location', 'owner', 'creator', 'aisle'];
      const found = await firstValueFrom(
        this.broker.getById<Mission>('missions', finalIdOf(mission._id), ['*'], include).pipe(orWithoutNetwork(undefined)),
      );
      // No answer came, as the network broke.
      if (found === undefined) return (await withKeptForm()) ?? mission;
      return found ?? mission;
    });
  }

  getMissionNumbers({ description }: Mission): { questions: number; photos: number; slides: number } {
    const slides = description?.slides ?? [];
    const fields = slides.flatMap(({ items }) => items ?? []);
    const photosOf = ({ type, ...field }: (typeof fields)[number]): number => {
      if (type === FormFieldType.multiphotos) return Math.max(Number((field as { minPhotos?: number }).minPhotos ?? 0), 1);
      return type === FormFieldType.photo ? 1 : 0;
    };
    return {
      questions: fields.filter((field) => field.type !== FormFieldType.photo && !isDisplayOnlyField(field)).length,
      photos: fields.reduce((sum, field) => sum + photosOf(field), 0),
      slides: slides.length,
    };
  }

  /** Null when nothing was answered. Fails without a network if the device cannot know that. */
  getData(missionId: string): Observable<MissionData | null> {
    const missionRef = finalIdOf(missionId);
    const fields = ['*', 'mission.title', 'location.title', 'location._geoloc'];
    const filters = [[is('missionRef', 'inq', [{ _id: missionRef }])]];
    const include = ['mission', 'location'];
    return defer(async () => {
      const { lastRead, session } = this;
      const isRead = lastRead?.missionRef === missionRef && lastRead.userId === session.userId;
      if (this.network.isOffline()) {
        const here = isRead ? deepCopy(lastRead.answers) : await this.keeper.getSuppliedAnswers(missionRef);
        if (here !== undefined) return here;
      }
      const answers = await firstValueFrom(this.first<MissionData>({ collectionName: 'missiondatas', fields, include, filters }));
      this.lastRead = { missionRef, userId: session.userId, answers: deepCopy(answers) };
      return answers;
    });
  }

  /** The last finished mission of the same campaign, place and type. For missions without a store only the user's own. */
  async getPreviousMission(mission: Mission, ownOnly = false): Promise<Mission | undefined> {
    return (await this.getPreviousMissions(mission, 1, ownOnly))[0];
  }

  /** The last one first. A store may have a mission for each aisle, or for each person. */
  private async getPreviousMissions(mission: Mission, limit: number, ownOnly = false): Promise<Mission[]> {
    const { locationRef, descriptionRef, aisleRef, publishOnUsers, ownerRef, type } = mission;
    const { userId } = this.session;
    const owner = ownOnly || !locationRef ? userId : publishOnUsers && (ownerRef ?? userId);
    const group = [
      ...[is('locationRef', 'inq', [locationRef ?? null]), is('descriptionRef', 'inq', [descriptionRef])],
      ...[is('aisleRef', 'inq', [aisleRef ?? null]), ...(owner ? [is('ownerRef', 'inq', [owner])] : [])],
      ...[is('status', 'inq', ['finished']), is('type', 'inq', [type])],
    ];
    const sorts = this.getMissionFinishedSorts();
    const asked = { collectionName: 'missions', filters: [group], sorts, limit, orNone: true };
    return firstValueFrom(this.broker.getAll<Mission>({ ...asked, noCount: true }));
  }

  /** The to-dos that were created from the answers of a mission. */
  async getTodos(missionId: string): Promise<Mission[]> {
    const filters = [[is('originalMissionId', 'eq', finalIdOf(missionId)), is('type', 'eq', 'todo')]];
    const { data } = await firstValueFrom(this.broker.getAll<Mission>({ collectionName: 'missions', filters, limit: -1 }));
    return data;
  }

  /**
   * Answers from earlier missions of the same campaign in the same place, the last sent first. Sent answers have a status, forgotten
   * drafts have none. The time of the last change does not count: managers validate and correct older answers, too.
   */
  loadHistory(mission: Mission, limit = 1): Observable<PagedResult<MissionData>> {
    return defer(async () => {
      const { _id, locationRef, descriptionRef, aisleRef, publishOnUsers } = mission;
      const filters = [is('locationRef', 'eq', locationRef), is('missiondescriptionRef', 'eq', descriptionRef)];
      // Answers don't say for which aisle or person their mission was.
      if (aisleRef || publishOnUsers) {
        const former = await this.getPreviousMissions(mission, limit);
        filters.push(oneOf('missionRef', former.map((each) => each._id))); // prettier-ignore
      } else filters.push(is('missionRef', 'neq', _id));
      const answers = this.broker.getAll<MissionData>({
        collectionName: 'missiondatas',
        filters: [[...filters, is('status', 'exists', true)]],
        sorts: [{ colId: 'date', sort: 'desc' }],
        limit,
      });
      return firstValueFrom(answers);
    });
  }

  getLastVisitDate(locationId: string, userId = this.session.userId): Observable<Date | string | null> {
    const filters = [[is('locationRef', 'eq', locationId), is('ownerRef', 'eq', userId), is('status', 'eq', 'finished')]];
    const options = { collectionName: 'missions', filters, sorts: this.getMissionFinishedSorts() };
    return this.first<Mission>(options).pipe(map((mission) => mission?.finishedDate ?? null));
  }

  /** The average score of other stores in the same campaign; undefined when the user may not read any of them. */
  getNetworkAverageScore({ locationRef, descriptionRef = '' }: Mission): Observable<number | undefined> {
    return this.getCampaignScore(descriptionRef, { locationRef: { nin: [locationRef] }, status: 'finished' });
  }

  /** The average score of the finished missions that fit the query; undefined when none has a score. */
  getCampaignScore(campaignId: string, query: Where = {}): Observable<number | undefined> {
    return this.rq
      .post<{ score: number }>({ url: `${this.config.apiUrl}businesslogic/getCampaignScore`, body: { campaignId, query } })
      .pipe(map(({ score }) => score || undefined));
  }

  /** For lists of missions: shows each as it is on the device where that is newer, and adds its distance. */
  getPendingTransform(position?: Pick<Position, 'latitude' | 'longitude'> | null) {
    return (page?: PagedResult<Mission> | null): Observable<PagedResult<Mission>> => {
      if (!page?.data?.length) return of({ count: 0, data: [] });
      return from(this.keeper.getAllMissionsFromCache()).pipe(
        map((kept) => {
          const byKey = new Map(kept.map((mission) => [missionKey(mission), mission]));
          const data = page.data.map((mission) => {
            const here = byKey.get(missionKey(mission));
            const shown = here && isNewerHere(here) ? { ...mission, ...here } : mission;
            return withDistance(here?.refusal && isFurther(mission, here) ? { ...shown, ...ownerOf(mission) } : shown, position);
          });
          return { ...page, data };
        }),
      );
    };
  }

  /** The same for polls; each poll is shown once. */
  getPollTransform() {
    const [asHere, once] = [this.getPendingTransform(), this.getPollMapTransform()];
    return (page?: PagedResult<Mission> | null): Observable<PagedResult<Mission>> => asHere(page).pipe(map(once));
  }

  // Earlier answers

  /** Continues the checklists where the store left them the last time. A failure is only logged, as the mission is booked already. */
  updateChecklistsAndFetchHistory(
    slides: Parameters<typeof getSlideFields<FormField>>[0],
    answers: Partial<MissionData>,
    mission: Mission,
    storeHistory = true,
  ): Observable<Mission> {
    return defer(async () => {
      if (this.network.isOffline() || !slides?.length || !mission.locationRef || !mission.descriptionRef) return mission;
      try {
        const { data } = await firstValueFrom(this.loadHistory(mission, 5));
        if (data[0]) {
          carryChecklists(getSlideFields<FormField>(slides), data[0], answers, Boolean(mission.republishCount));
          await this.keeper.addMissionDataToCache(mission, answers);
        }
        // An empty history is kept as well: it tells the device that the mission begins without earlier answers.
        if (storeHistory) await this.keeper.addMissionHistoryToCache(mission, data);
      } catch (error) {
        this.log.error('Earlier answers do not load', error);
      }
      return mission;
    });
  }

  private async bookHere(mission: Mission, copyId: string): Promise<Mission> {
    const { user, userId } = this.session;
    const own = await this.keeper.getOwnMission(mission);
    const form = await firstValueFrom(this.getWithSlides({ ...(own ?? mission) })).catch(() => mission);
    if (!form.description?.slides?.length) throw formMissing();
    if (own) return { ...own, description: form.description };
    const booked = { ...mission, description: form.description, status: 'booked', owner: user, ownerRef: userId };
    const isPoll = mission.type === 'poll';
    if (isPoll ? !form.description.allowMultiple : !mission.autoRenewOnBooking)
      return { ...booked, _id: getBookedOfflineId(mission._id) } as Mission;
    // It can be done again, so the user gets a copy, as he does from the backend.
    const copy = { _id: copyId, bookedFromRef: mission._id, autoRenewOnBooking: undefined };
    return { ...booked, ...copy, ...(isPoll && { allowMultiple: true }) } as Mission;
  }

  private async bookOnline(mission: Mission, copyId: string, isAgain: boolean): Promise<Mission> {
    const { _id, isCalendar, bookedUntil, originalId, distance, republishedWithAnswers } = mission;
    const id = finalIdOf(_id);
    const params = { id, isCalendar, bookedUntil: dateOf(bookedUntil), originalId, copyId, continues: !isAgain };
    const answer = await firstValueFrom(
      this.procedures.call('missionBook', { ...params, republishedWithAnswers: Boolean(originalId) }),
    );
    const { originalData, ...booked } = answer as Mission & { originalData?: MissionData };
    return this.beginWith({ ...booked, distance }, originalData, republishedWithAnswers);
  }

  /**
   * Prepares a mission that was assigned to the user, booked without a network, or that he continues on another device: it gets
   * the same earlier answers as one that he books himself. `answers` are those that this device has already; they are all that
   * he has, unless he has begun without the earlier ones (`lacksEarlier`).
   */
  async beginHere(mission: Mission, answers?: Partial<MissionData>, lacksEarlier = !answers): Promise<void> {
    const { description, originalId, republishedWithAnswers } = mission;
    if (answers && !lacksEarlier) {
      await firstValueFrom(this.updateChecklistsAndFetchHistory(description?.slides ?? [], answers, mission));
      return;
    }
    const isCarried = republishedWithAnswers || getSlideFields<FormField>(description?.slides ?? []).some(isReloaded);
    const original = isCarried ? (originalId ?? (await this.getPreviousMission(mission))?._id) : undefined;
    const originalData = original ? await firstValueFrom(this.getData(original)) : undefined;
    await this.beginWith(mission, originalData, republishedWithAnswers, lacksEarlier);
  }

  private async beginWith(
    booked: Mission,
    originalData?: MissionData | null,
    withAnswers = false,
    lacksEarlier = false,
  ): Promise<Mission> {
    const slides = booked.description?.slides ?? [];
    const fields = getSlideFields<FormField>(withAnswers ? slides : slides.filter(({ service }) => !service));
    const isUnderWay = booked.hasWorkflow && booked.workflowHistory?.length;
    const carried = withAnswers ? fields : isUnderWay ? [] : fields.filter(isReloaded);
    const isSameAgain = Boolean(booked.republishCount);
    const isOwn = isSameAgain && [undefined, this.session.userId].includes(originalData?.userRef);
    // Tasks have become to-dos, and the actions of a checklist are up for review, unless the same visit is done again. Nobody signs for others,
    // nor for what has yet to be looked at.
    const isNotCarried = ({ type }: FormField): boolean =>
      type === FormFieldType.task ||
      (type === FormFieldType.checklist && !isSameAgain) ||
      (type === FormFieldType.signature && !isOwn);
    const names = carried.flatMap((field) => (isNotCarried(field) ? [] : field.name));
    // A user who has begun the mission here before continues with his own answers.
    const own = await firstValueFrom(this.keeper.getMissionDataFromCache(booked._id));
    const earlier = originalData
      ? this.missionDatas.cleanupOriginalData(originalData, names, isSameAgain ? [] : ['comments'])
      : {};
    const isAdded = !own || lacksEarlier;
    const answers = isAdded ? { ...earlier, ...own } : own;
    if (isAdded && Object.keys(answers).length) {
      const kept = this.keeper.addMissionDataToCache(booked, answers as Partial<MissionData>);
      await kept.catch((error: unknown) => this.log.error('Earlier answers are not kept', error));
    }
    return firstValueFrom(this.updateChecklistsAndFetchHistory(slides, answers as Partial<MissionData>, booked));
  }

  private judge(decision: Decision, id: string, verdict: Verdict, location?: Location, former?: string): Observable<Mission> {
    const judging = this.procedures.call('missionValidate', { id, ...this.wordsOf(decision, verdict), former });
    return judging.pipe(map((answer) => ({ ...answer, location }) as Mission));
  }

  private wordsOf(decision: Decision, { comments, rating, reason, republish, republishWithAnswers }: Verdict) {
    if (decision === 'validate') return { status: true, reason: comments, rating };
    // It may have been written after this client has read the texts.
    if (reason) this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), [reason]);
    const text = reason ? `${this.translate.get(reason.key)} ${comments ?? ''}` : (comments ?? '');
    return { status: false, reason: text, reasonKey: reason?.key, rating: 0, republish, republishWithAnswers };
  }

  private first<T>(options: Omit<Parameters<BrokerService['getAll']>[0], 'noCount' | 'limit'>): Observable<T | null> {
    return this.broker.getAll<T>({ ...options, limit: 1 }).pipe(map(({ data }) => data[0] ?? null));
  }

  private get user(): rules.MissionUser {
    const { canValidate, canValidateVisit } = this.authentication.getPermissions();
    return {
      userId: this.session.userId,
      role: this.session.user?.['role'] as string | undefined,
      groups: this.session.accessEntries,
      isAdmin: this.authentication.isAdmin(),
      isOffline: this.network.isOffline(),
      canValidate,
      canValidateVisit,
    };
  }
}

const isReloaded = ({ autoreload }: FormField): boolean => autoreload === true;

function withDistance(mission: Mission, position?: Pick<Position, 'latitude' | 'longitude'> | null): Mission {
  const [longitude, latitude] = mission._geoloc ?? [];
  if (typeof position?.latitude !== 'number' || typeof position.longitude !== 'number') return mission;
  const hasPlace = typeof latitude === 'number' && typeof longitude === 'number';
  const distance = hasPlace ? getDistance(position.latitude, position.longitude, latitude, longitude) : undefined;
  return { ...mission, distance };
}

interface Checklist {
  currentTasks?: string[];
  previousTasks?: { text: string }[];
}

/** After a rejection, the latest visit is the rejected one: actions that came along from it are not up for review as well. */
function carryChecklists(fields: FormField[], latest: MissionData, answers: Partial<MissionData>, isRejected: boolean): void {
  type Lists = Record<string, { value?: Checklist } | undefined>;
  for (const { name } of fields.filter(({ type }) => type === FormFieldType.checklist)) {
    const tasks = (latest as unknown as Lists)[name]?.value?.currentTasks;
    if (!tasks?.length) continue;
    const lists = answers as Lists;
    const answer = (lists[name] ??= {});
    const value = (answer.value ??= {});
    const isCarried = value.previousTasks?.length || (isRejected && value.currentTasks);
    if (!isCarried) value.previousTasks = tasks.map((text) => ({ text }));
  }
}
