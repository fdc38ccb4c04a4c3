/** What the device keeps of missions, so that people fill them in without a network. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { localFilePaths, valueAt } from '@core/data/entity-files';
import { CacheService } from '@core/data/offline/cache.service';
import { isOfflineId, OFFLINE_PREFIX } from '@core/data/offline-id';
import { AHEAD, SUPPLIED_ANSWERS, SyncedFiles } from '@core/data/offline/synced-files';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { tellWrittenHere } from '@core/data/written-records';
import { LogService } from '@core/services/log.service';
import { TenantTexts } from '@core/services/tenant-texts';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { type Observable, defer, firstValueFrom, map } from 'rxjs';
import { withArrived } from './answer-changes';

const ID_LENGTH = 24;
const FORMS = 'missiondescriptions';
/** Suffix of the id under which the answers are kept as they were when the form was opened. */
const OPENED = ':opened';

/** The id on the device of a mission that was booked there. */
export const getBookedOfflineId = (id: string): string => (isOfflineId(id) ? id : OFFLINE_PREFIX + id);
/** Whether the mission was booked or created on the device. */
export const isBookedOffline = (id: string | null | undefined): boolean => isOfflineId(id);
/** Whether the mission was created on the device and the backend does not have it. */
export const isCreatedOffline = (id: string | null | undefined): boolean =>
  isOfflineId(id) && id.length > OFFLINE_PREFIX.length + ID_LENGTH;

/** Whether lists show the mission as it is on the device, since the backend does not have that yet. */
export const isNewerHere = ({ _id, status, refusal }: Mission): boolean =>
  status === 'pending' || !!refusal || isBookedOffline(_id);

/**
 * Identifies a mission although its id changes when it is sent. The answer to a poll is a copy of the poll's mission; where
 * only one answer is allowed, both have the same key.
 */
export const missionKey = ({ _id, type, bookedFromRef, allowMultiple }: Pick<Mission, '_id'> & Partial<Mission>): string =>
  type === 'poll' && bookedFromRef && !allowMultiple ? bookedFromRef : finalIdOf(_id);
/** All ids that a mission may have on the device. */
const idsOf = (id: string): string[] => [...new Set([id, finalIdOf(id), OFFLINE_PREFIX + finalIdOf(id)])];

/** Answers as they are kept on the device. By `cacheDate` the form sees whether the backend has later ones. */
export type KeptAnswers = MissionData & { cacheDate?: Date | string };

const BELONGING = ['missions', 'missiondatas', 'missionprogress', 'missionhistory'];

type KeptMission = Mission & { [AHEAD]?: boolean };

interface Kept {
  _id: string;
  value: unknown;
}

interface OpenedAnswers {
  value: object | null;
  sent?: object | null;
}

@Injectable({ providedIn: 'root' })
export class MissionKeeper {
  private readonly cache = inject(CacheService);
  private readonly files = inject(SyncedFiles);
  private readonly log = inject(LogService);
  private readonly texts = inject(TenantTexts);

  // Missions

  /**
   * Keeps a mission without the pages of its form, which are kept once for the campaign. `isAhead` means that the user has
   * not begun the mission.
   */
  async addMissionToCache(mission: Mission, isAhead = false): Promise<void> {
    const { description, [AHEAD]: _, ...record } = mission as KeptMission;
    const { slides: __, ...campaign } = description ?? {};
    // Removes the row under the former id, so that the mission is not listed twice.
    if (isBookedOffline(mission._id)) await this.cache.removeFromDatabaseCollection('missions', finalIdOf(mission._id));
    const kept = { ...record, ...(description && { description: campaign }), ...(isAhead && { [AHEAD]: true }) };
    await this.cache.upsertInDatabaseCollection('missions', kept);
    if (isAhead || isNewerHere(mission)) tellWrittenHere('missions', [mission._id]);
  }

  getAllMissionsFromCache(): Promise<Mission[]> {
    return this.cache.getDatabaseCollection<Mission>('missions');
  }

  /**
   * The mission as the user has begun it, or as it waits to be sent. The copy of a poll is found by the mission from which
   * it was booked.
   */
  async getOwnMission(mission: Mission): Promise<Mission | undefined> {
    const key = missionKey(mission);
    const own = ((await this.getAllMissionsFromCache()) as KeptMission[]).filter((kept) => !kept[AHEAD]);
    const isBegunCopy = ({ bookedFromRef, status }: Mission) => bookedFromRef === key && status === 'booked';
    return own.find((kept) => missionKey(kept) === key) ?? own.find(isBegunCopy);
  }

  /**
   * The backend no longer gives the mission to the user. It stays on the device as if it had been booked there: lists show
   * it, and the user can open it, send it again or discard it. Answers its new id.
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
    tellWrittenHere('missions', [here]);
    return here;
  }

  /** Keeps a mission that is finished here and not yet sent. */
  savePending(mission: Mission): Promise<void> {
    return this.addMissionToCache({ ...mission, status: 'pending' });
  }

  /** Keeps a request that was made here, also as a draft, among the missions. */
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

  // Answers and other data of a mission

  addMissionDataToCache(mission: Pick<Mission, '_id'>, answers: Partial<MissionData>): Promise<void> {
    return this.add('missiondatas', mission._id, { ...answers, cacheDate: new Date() });
  }

  /**
   * Keeps the answers as the backend had them when the form was opened. What differs from them was changed here. `sent` are answers
   * that are just being sent, and null once they have arrived. Otherwise those that were sent before may still arrive: the client may
   * have ended meanwhile.
   */
  async keepOpenedAnswers(missionId: string, opened: object | null, sent?: object | null): Promise<void> {
    const kept = { _id: missionId + OPENED, value: opened, ...(sent !== undefined && { sent }) };
    await this.cache.upsertInDatabaseCollection('missiondatas', kept, true);
  }

  /**
   * Undefined when the form was never opened, null when the backend had no answers then. Among the answers that are `stored` now, those
   * that were sent from here count as opened.
   */
  async getOpenedAnswers(missionId: string, stored?: object | null): Promise<object | null | undefined> {
    const row = await this.cache.getByIdFromDatabaseCollection<OpenedAnswers>('missiondatas', missionId + OPENED);
    return row && withArrived(row.value, row.sent, stored);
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

  /**
   * Notes which files of a submission have arrived, by their places in it. Only the addresses are stored, as writing the
   * whole submission again would also write its other files.
   */
  noteSentFiles(submissionId: string, addresses: Record<string, unknown>): Promise<void> {
    return this.add('missionprogress', submissionId, addresses);
  }

  getSentFiles(submissionId: string): Observable<Record<string, unknown> | undefined> {
    return this.read('missionprogress', submissionId);
  }

  // Forms

  /**
   * Keeps a form on the device. Its files and the models of picture recognition are fetched afterwards; the form is kept
   * even if they don't come.
   */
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
   * Keeps the forms that people may need to begin work without a network, and removes those that are no longer among
   * `known`. `read` fetches the forms that have changed.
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
    void this.files.keep();
  }

  /**
   * Keeps missions that people may begin without a network. Missions that the user has begun, and changes that are not yet
   * sent, stay as they are.
   */
  async supplyMissions(missions: readonly Mission[]): Promise<void> {
    const kept = (await this.getAllMissionsFromCache()) as KeptMission[];
    const own = new Set(kept.flatMap((mission) => (mission[AHEAD] ? [] : missionKey(mission))));
    // The list may contain missions that only this device knows.
    const supplied = missions.filter((mission) => !isBookedOffline(mission._id) && !own.has(missionKey(mission)));
    const ids = new Set(supplied.map(({ _id }) => _id));
    const gone = kept.filter((mission) => mission[AHEAD] && !ids.has(mission._id)).map(({ _id }) => _id);
    if (gone.length) await this.cache.dropCopies('missions', gone);
    await this.cache.updateDatabaseCollection(
      'missions',
      supplied.map((mission) => ({ ...mission, [AHEAD]: true })),
    );
  }

  /** Keeps answers that the backend has, and with which people go on without a network. */
  async supplyAnswers(answers: readonly MissionData[]): Promise<void> {
    const kept = await this.cache.getDatabaseCollection(SUPPLIED_ANSWERS);
    const ids = new Set(answers.map(({ _id }) => _id));
    await this.cache.dropCopies(SUPPLIED_ANSWERS, kept.flatMap(({ _id }) => (ids.has(_id) ? [] : _id))); // prettier-ignore
    if (answers.length) await this.cache.updateDatabaseCollection(SUPPLIED_ANSWERS, answers);
    // Former versions have put them among the answers that were given here. Lists took them for all that there are.
    const former = (await this.cache.getDatabaseCollection<MissionData>('missiondatas')).filter(({ missionRef }) => missionRef);
    if (former.length) await this.cache.dropCopies('missiondatas', former.map(({ _id }) => _id)); // prettier-ignore
  }

  getSuppliedAnswers(missionRef: string): Promise<MissionData | undefined> {
    return this.cache.getByIdFromDatabaseCollection<MissionData>(SUPPLIED_ANSWERS, missionRef, 'missionRef');
  }

  /** Missions that the user has begun on this device and that are not among `open`. They may have been finished elsewhere. */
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
   * Removes missions that have ended from the device. What was written here and not sent stays: changed tasks of a to-do,
   * and answers to a mission that a colleague has finished, as the backend still takes the part of those with whom it was
   * shared.
   */
  async forgetEnded(ended: readonly Mission[], userId: string | null): Promise<void> {
    const todos = ended.flatMap(({ _id, type }) => (type === 'todo' ? _id : []));
    if (todos.length) await this.cache.dropCopies('missions', todos);
    for (const mission of ended.filter(({ type }) => type !== 'todo')) {
      const isOwn = mission.ownerRef === userId;
      if (isOwn || !(await firstValueFrom(this.getMissionDataFromCache(mission._id)))) await this.cleanupMissionCache(mission);
    }
  }

  /** Removes a finished mission from the device. A process keeps its form, which the next step needs again. */
  async cleanupMissionCache({ _id, descriptionRef, hasWorkflow }: Mission): Promise<void> {
    await this.cleanupMissionCacheById(_id, hasWorkflow ? null : descriptionRef);
    void this.files.keep();
  }

  /** Forgets the form too when no other mission on the device has it. */
  async cleanupMissionCacheById(missionId: string, descriptionRef?: string | null): Promise<void> {
    const ids = idsOf(missionId).flatMap((id) => [id, id + OPENED]);
    // Photos that were taken for it leave the device like those that were sent.
    for (const id of ids) {
      const answers = (await this.cache.getByIdFromDatabaseCollection('missiondatas', id)) ?? {};
      for (const file of localFilePaths(answers).map((path) => valueAt(answers, path)))
        await this.cache.noteSent(file, String(file));
    }
    for (const list of BELONGING) await this.cache.cleanupDeletedDatabaseCollection(list, ids);
    if (isBookedOffline(missionId)) tellWrittenHere('missions', [missionId]);
    if (!descriptionRef) return;
    const others = await this.getAllMissionsFromCache();
    if (others.some((mission) => mission.descriptionRef === descriptionRef)) return;
    if ((await this.cache.getByIdFromDatabaseCollection(FORMS, descriptionRef))?.[AHEAD]) return;
    await this.cache.removeFromDatabaseCollection(FORMS, descriptionRef);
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
