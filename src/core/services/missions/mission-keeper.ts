/** What the device keeps of missions, so that people fill them in without a network. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CacheService } from '@core/data/offline/cache.service';
import { isOfflineId, OFFLINE_PREFIX } from '@core/data/offline-id';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { LogService } from '@core/services/log.service';
import { TenantTexts } from '@core/services/tenant-texts';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { type Observable, defer, firstValueFrom, map } from 'rxjs';

const ID_LENGTH = 24;
const FORMS = 'missiondescriptions';
/** Marks what is here before the user has begun with it. */
const AHEAD = 'isKeptAhead';
/** Marks the row of a mission that has its answers as they were opened. */
const OPENED = ':opened';

/** A mission that was booked on the device is known there by this id. */
export const getBookedOfflineId = (id: string): string => (isOfflineId(id) ? id : OFFLINE_PREFIX + id);
/** Booked or created on the device. */
export const isBookedOffline = (id: string | null | undefined): boolean => isOfflineId(id);
/** The backend has never heard of it. */
export const isCreatedOffline = (id: string | null | undefined): boolean =>
  isOfflineId(id) && id.length > OFFLINE_PREFIX.length + ID_LENGTH;

/**
 * By which a mission is known, whatever id it has at the moment: it gets another when it is sent. An answer to a poll is a copy
 * of it, and most polls take one of each person.
 */
export const missionKey = ({ _id, type, bookedFromRef, allowMultiple }: Pick<Mission, '_id'> & Partial<Mission>): string =>
  type === 'poll' && bookedFromRef && !allowMultiple ? bookedFromRef : finalIdOf(_id);
/** All ids that a mission may have on the device. */
const idsOf = (id: string): string[] => [...new Set([id, finalIdOf(id), OFFLINE_PREFIX + finalIdOf(id)])];

/** Answers as they were kept; by `cacheDate` the form sees whether the backend has later ones. */
export type KeptAnswers = MissionData & { cacheDate?: Date | string };

const BELONGING = ['missions', 'missiondatas', 'missionprogress', 'missionhistory'];

type KeptMission = Mission & { [AHEAD]?: boolean };

interface Kept {
  _id: string;
  value: unknown;
}

@Injectable({ providedIn: 'root' })
export class MissionKeeper {
  private readonly cache = inject(CacheService);
  private readonly log = inject(LogService);
  private readonly texts = inject(TenantTexts);

  // Missions

  /** The form is kept once for its campaign. `isAhead`: the user has not begun with the mission. */
  async addMissionToCache(mission: Mission, isAhead = false): Promise<void> {
    const { description, [AHEAD]: _, ...record } = mission as KeptMission;
    const { slides: __, ...campaign } = description ?? {};
    // It stands there once.
    if (isBookedOffline(mission._id)) await this.cache.removeFromDatabaseCollection('missions', finalIdOf(mission._id));
    const kept = { ...record, ...(description && { description: campaign }), ...(isAhead && { [AHEAD]: true }) };
    await this.cache.upsertInDatabaseCollection('missions', kept);
  }

  getAllMissionsFromCache(): Promise<Mission[]> {
    return this.cache.getDatabaseCollection<Mission>('missions');
  }

  /** What the user does of it already, or waits to be sent. A copy knows from which mission it was booked. */
  async getOwnMission(mission: Mission): Promise<Mission | undefined> {
    const key = missionKey(mission);
    const own = ((await this.getAllMissionsFromCache()) as KeptMission[]).filter((kept) => !kept[AHEAD]);
    const isBegunCopy = ({ bookedFromRef, status }: Mission) => bookedFromRef === key && status === 'booked';
    return own.find((kept) => missionKey(kept) === key) ?? own.find(isBegunCopy);
  }

  /**
   * The backend no longer gives the mission to the user: from now on it is one of the device, as if it had been booked here.
   * Lists show it, and it can be opened, sent again or thrown away. Answers the id that it has now.
   */
  async keepHere(id: string): Promise<string> {
    if (isBookedOffline(id)) return id;
    const here = getBookedOfflineId(id);
    for (const list of BELONGING) {
      for (const suffix of ['', OPENED]) {
        const row = await this.cache.getByIdFromDatabaseCollection(list, id + suffix);
        if (row) await this.cache.upsertInDatabaseCollection(list, { ...row, _id: here + suffix });
        if (row) await this.cache.removeFromDatabaseCollection(list, id + suffix);
      }
    }
    return here;
  }

  /** Finished here, and not yet at the backend. */
  savePending(mission: Mission): Promise<void> {
    return this.addMissionToCache({ ...mission, status: 'pending' });
  }

  /** Requests that were made here, drafts too, stand among the missions. */
  addMissionServiceToCache(request: Mission): Promise<void> {
    return this.addMissionToCache(request);
  }

  addMissionWorkflowToCache(mission: Mission): Promise<void> {
    return this.addMissionToCache(mission);
  }

  removeMissionFromCache(id: string): Observable<void> {
    return this.remove('missions', id);
  }

  removeMissionServiceFromCache(id: string): Observable<void> {
    return this.remove('missions', id);
  }

  // What belongs to a mission

  addMissionDataToCache(mission: Pick<Mission, '_id'>, answers: Partial<MissionData>): Promise<void> {
    return this.add('missiondatas', mission._id, { ...answers, cacheDate: new Date() });
  }

  /** The answers as the backend had them when the form was opened: what differs from them was changed here. */
  keepOpenedAnswers(missionId: string, opened: object | null): Promise<void> {
    return this.add('missiondatas', missionId + OPENED, opened);
  }

  /** Nothing when no form was open yet, null when the backend had no answers then. */
  getOpenedAnswers(missionId: string): Observable<object | null | undefined> {
    return this.read('missiondatas', missionId + OPENED);
  }

  getMissionDataFromCache(missionId: string): Observable<KeptAnswers | undefined> {
    return this.read('missiondatas', missionId);
  }

  removeMissionDataFromCache(missionId: string): Observable<void> {
    return this.remove('missiondatas', missionId);
  }

  addMissionProgressToCache(mission: Pick<Mission, '_id'>, progress: unknown): Promise<void> {
    return this.add('missionprogress', mission._id, progress);
  }

  getMissionProgressFromCache<T = unknown>(missionId: string): Observable<T | undefined> {
    return this.read('missionprogress', missionId);
  }

  removeMissionProgressFromCache(missionId: string): Observable<void> {
    return this.remove('missionprogress', missionId);
  }

  addMissionHistoryToCache(mission: Pick<Mission, '_id'>, records: MissionData[]): Promise<void> {
    return this.add('missionhistory', mission._id, records);
  }

  getMissionHistoryFromCache(missionId: string): Observable<MissionData[] | undefined> {
    return this.read('missionhistory', missionId);
  }

  removeMissionHistoryFromCache(missionId: string): Observable<void> {
    return this.remove('missionhistory', missionId);
  }

  /** Which files of a submission have arrived, by their places in it. The others are not written once more for that. */
  noteSentFiles(submissionId: string, addresses: Record<string, unknown>): Promise<void> {
    return this.add('missionprogress', submissionId, addresses);
  }

  getSentFiles(submissionId: string): Observable<Record<string, unknown> | undefined> {
    return this.read('missionprogress', submissionId);
  }

  // Forms

  /** Its files and the models that recognise pictures come afterwards: the form is kept whether or not they do. */
  async addMissionDescriptionToCache(description: MissionDescription): Promise<MissionDescription> {
    const known = await this.cache.getByIdFromDatabaseCollection(FORMS, description._id);
    const form = known?.[AHEAD] ? { ...description, [AHEAD]: true } : description;
    const [kept] = await Promise.all([this.cache.upsertInDatabaseCollection(FORMS, form), this.texts.know(form)]);
    const files = this.cache.getFilesToCacheForOffline(description.slides);
    this.cache.cacheFilesForOffline(files).catch((error: unknown) => this.log.error('The files of a form are not kept', error));
    return kept;
  }

  getMissionDescriptionFromCache(id: string): Observable<MissionDescription | undefined> {
    return defer(() => this.cache.getByIdFromDatabaseCollection<MissionDescription>(FORMS, id));
  }

  removeMissionDescriptionFromCache(id: string): Observable<void> {
    return this.remove(FORMS, id);
  }

  /**
   * Keeps the forms with which work can begin without a network, and no longer those that are not among `known`. `read`
   * answers those that have changed here.
   */
  async supplyForms(
    known: readonly Pick<EntityBase, '_id' | '_lmt'>[],
    read: (ids: string[]) => Promise<MissionDescription[]>,
  ): Promise<void> {
    const kept = new Map((await this.cache.getDatabaseCollection(FORMS)).map((form) => [form._id, form]));
    const timeOf = (form?: Pick<EntityBase, '_lmt'>) => Number(new Date(form?._lmt ?? 0));
    const changed = known.filter((form) => !kept.get(form._id)?.[AHEAD] || timeOf(kept.get(form._id)) !== timeOf(form));
    const forms = changed.length ? await read(changed.map(({ _id }) => _id)) : [];
    if (forms.length) await this.cache.updateDatabaseCollection(FORMS, forms.map((form) => ({ ...form, [AHEAD]: true }))); // prettier-ignore
    await this.texts.know(forms);
    const used = new Set((await this.getAllMissionsFromCache()).map(({ descriptionRef }) => descriptionRef));
    const wanted = new Set(known.map(({ _id }) => _id));
    const gone = [...kept.values()].filter((form) => form[AHEAD] && !wanted.has(form._id) && !used.has(form._id));
    if (gone.length) await this.cache.cleanupDeletedDatabaseCollection(FORMS, gone.map(({ _id }) => _id)); // prettier-ignore
  }

  /**
   * Missions that can be begun without a network. What the user does already stays as it is here, and so does what was written
   * here and is not sent yet.
   */
  async supplyMissions(missions: readonly Mission[]): Promise<void> {
    const kept = (await this.getAllMissionsFromCache()) as KeptMission[];
    const own = new Set(kept.flatMap((mission) => (mission[AHEAD] ? [] : missionKey(mission))));
    // Lists also hold what only this device knows.
    const supplied = missions.filter((mission) => !isBookedOffline(mission._id) && !own.has(missionKey(mission)));
    const ids = new Set(supplied.map(({ _id }) => _id));
    const gone = kept.filter((mission) => mission[AHEAD] && !ids.has(mission._id)).map(({ _id }) => _id);
    if (gone.length) await this.cache.dropCopies('missions', gone);
    await this.cache.updateDatabaseCollection(
      'missions',
      supplied.map((mission) => ({ ...mission, [AHEAD]: true })),
    );
  }

  /** What the user has begun and the backend knows, apart from `open`: it may have been finished elsewhere. */
  async getBegunBeyond(open: readonly Mission[]): Promise<Mission[]> {
    const known = new Set(open.map(({ _id }) => _id));
    const kept = (await this.getAllMissionsFromCache()) as KeptMission[];
    return kept.filter(
      ({ _id, status, ...more }) =>
        !more[AHEAD] &&
        (status === 'booked' || status === 'pending' || more.type === 'todo') &&
        !isBookedOffline(_id) &&
        !known.has(_id),
    );
  }

  // Afterwards

  /**
   * What has ended leaves the device, but not what somebody has done there and not sent: tasks of a to-do, and answers to a
   * mission that somebody else has finished, which still takes the parts of those with whom it was shared.
   */
  async forgetEnded(ended: readonly Mission[], userId: string | null): Promise<void> {
    const todos = ended.flatMap(({ _id, type }) => (type === 'todo' ? _id : []));
    if (todos.length) await this.cache.dropCopies('missions', todos);
    for (const mission of ended.filter(({ type }) => type !== 'todo')) {
      const isOwn = mission.ownerRef === userId;
      if (isOwn || !(await firstValueFrom(this.getMissionDataFromCache(mission._id)))) await this.cleanupMissionCache(mission);
    }
  }

  /** Processes keep their form: the next step needs it again. */
  async cleanupMissionCache({ _id, description, descriptionRef, hasWorkflow }: Mission): Promise<void> {
    const form = description?.slides ?? (descriptionRef && (await this.cache.getByIdFromDatabaseCollection<MissionDescription>(FORMS, descriptionRef))?.slides); // prettier-ignore
    const isLast = await this.cleanupMissionCacheById(_id, hasWorkflow ? null : descriptionRef);
    if (isLast && form) await this.cache.cleanFilesFromCache(this.cache.getFilesToCacheForOffline(form));
  }

  /** Forgets the form too when no other mission on the device has it, and answers whether it did. */
  async cleanupMissionCacheById(missionId: string, descriptionRef?: string | null): Promise<boolean> {
    const ids = idsOf(missionId).flatMap((id) => [id, id + OPENED]);
    for (const list of BELONGING) await this.cache.cleanupDeletedDatabaseCollection(list, ids);
    if (!descriptionRef) return false;
    const others = await this.getAllMissionsFromCache();
    if (others.some((mission) => mission.descriptionRef === descriptionRef)) return false;
    if ((await this.cache.getByIdFromDatabaseCollection(FORMS, descriptionRef))?.[AHEAD]) return false;
    await this.cache.removeFromDatabaseCollection(FORMS, descriptionRef);
    return true;
  }

  private async add(list: string, _id: string, value: unknown): Promise<void> {
    await this.cache.upsertInDatabaseCollection<Kept>(list, { _id, value });
  }

  private read<T>(list: string, id: string): Observable<T | undefined> {
    return defer(() => this.cache.getByIdFromDatabaseCollection<Kept>(list, id)).pipe(map((row) => row?.value as T | undefined));
  }

  private remove(list: string, id: string): Observable<void> {
    return defer(() => this.cache.removeFromDatabaseCollection(list, id));
  }
}
