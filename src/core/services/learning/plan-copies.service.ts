/** Copies courses and lessons. A copy gets texts of its own, so that changing them leaves the original as it is. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId, newObjectId } from '@helpers/ids';
import { deepCopy } from '@helpers/objects';
import type { FormDefinition } from '@models/form-definition/definition';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { type TranslationEntry, markAsCopy, renewTranslationKeys } from '@models/form-definition/translations';
import { is } from '@models/filters';
import type { Plan } from '@models/plan.model';
import { firstValueFrom } from 'rxjs';
import type { LessonDescription } from './lesson-descriptions.service';
import { PlansService } from './plans.service';

type Copied = { _id: string; title?: string; baseLanguage?: string; group?: string[] };

/** Members that are not copied. */
const OWN = ['_acl', '_ect', '_lmt', '_tenantRef', 'ownerRef', 'creatorRef', 'creator', 'owner'] as const;
// prettier-ignore
const OF_PLAN = [
  'users', 'missiondescriptionsRef', 'usersCount', 'lessonsCount', 'autoAssignmentGroups', 'coursecategory', 'availableFrom',
  'availableTo',
];
const OF_LESSON = ['badges', 'badge', 'plans', 'columns', 'campaignStats'];

@Injectable({ providedIn: 'root' })
export class PlanCopies {
  private readonly broker = inject(BrokerService);
  private readonly plans = inject(PlansService);
  private readonly forms = inject(FormCreatorService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /** Copies plans with their lessons and texts, but without their learners. */
  clone(plans: readonly Pick<Plan, '_id'>[]): Promise<Plan[]> {
    return Promise.all(plans.map(({ _id }) => this.clonePlan(_id)));
  }

  private async clonePlan(id: string): Promise<Plan> {
    const [source, lessons, own] = await Promise.all([
      firstValueFrom(this.plans.getById(id, ['*'])),
      this.readLessons(id),
      this.readTexts([id]),
    ]);
    if (!source) throw new Error(this.translate.get('COURSENOTFOUND'));
    const uids = new Map((source.sections ?? []).map(({ uid }) => [uid, generateUniqueId()]));
    const copy = withoutMembers(source, OF_PLAN);
    copy.sections = (copy.sections ?? []).map((section) => ({ ...section, uid: uids.get(section.uid) ?? section.uid }));
    const texts = this.renew(copy, own, true);
    copy.ownerRef = this.session.userId ?? undefined;
    // Like a new course: its author changes it before learners find it.
    copy.isActive = false;
    try {
      const saved = { ...copy, ...(await firstValueFrom(this.plans.create(copy))) };
      await Promise.all([this.saveTexts(texts), this.copyLessons(lessons, saved, uids)]);
      return saved;
    } catch (error) {
      // When a part can't be copied, the incomplete plan is deleted again, also when only an answer was lost.
      await this.plans.delete([copy]).catch(() => undefined);
      throw error;
    }
  }

  /** `uids` gives the new ids of the sections by their old ones. */
  async cloneAllLessons(source: Plan, copy: Plan, uids: ReadonlyMap<string, string> = new Map()): Promise<LessonDescription[]> {
    return this.copyLessons(await this.readLessons(source._id), copy, uids);
  }

  /** The lessons as they are stored, without joined records. */
  private readLessons(planId: string): Promise<LessonDescription[]> {
    const filters = [[is('plansRef', 'inq', [planId]), is('lessonType', 'exists', true)]];
    const sorts = [{ colId: 'order', sort: 'asc' }];
    const all = { collectionName: 'missiondescriptions', include: [], filters, sorts, limit: -1 };
    return firstValueFrom(this.broker.getAll<LessonDescription>({ ...all, noCount: true }));
  }

  private async copyLessons(
    lessons: readonly LessonDescription[],
    copy: Plan,
    uids: ReadonlyMap<string, string>,
  ): Promise<LessonDescription[]> {
    if (!lessons.length) return [];
    const texts = await this.textsOf(lessons);
    const added: TranslationEntry[] = [];
    const copies = lessons.map((lesson) => {
      const sectionUid = uids.get(lesson.sectionUid ?? '');
      const section = copy.sections?.find(({ uid }) => uid === sectionUid)?.title;
      const renewed = { ...withoutMembers(lesson, OF_LESSON), plansRef: [copy._id], sectionUid, section };
      added.push(...this.renew(renewed, texts.filter(({ missionDescriptionRef }) => missionDescriptionRef === lesson._id), false)); // prettier-ignore
      return renewed;
    });
    const [saved] = await Promise.all([this.broker.saveMultiple('missiondescriptions', copies), this.saveTexts(added)]);
    return saved;
  }

  /** Copies a lesson, or a template of one. The members of `copy`, such as its plan, replace those of `source`. */
  async saveClonedLessonAndCreateTranslations(
    source: LessonDescription,
    copy: Partial<LessonDescription>,
    isMarked = true,
  ): Promise<LessonDescription> {
    const renewed = { ...withoutMembers(source, OF_LESSON), ...copy };
    renewed._id = copy._id ?? newObjectId();
    const texts = this.renew(renewed, await this.textsOf([source]), isMarked);
    try {
      const saved = await firstValueFrom(this.broker.upsert('missiondescriptions', renewed, undefined, false, true));
      await this.saveTexts(texts);
      return { ...renewed, ...saved } as LessonDescription;
    } catch (error) {
      await firstValueFrom(this.broker.delete('missiondescriptions', renewed._id)).catch(() => undefined);
      throw error;
    }
  }

  /** Only forms with translated texts have texts of their own to read; most have one language and no such texts. */
  private async textsOf(sources: readonly Copied[]): Promise<TranslationEntry[]> {
    const ids = sources.flatMap((source) => (extractTranslationKeys(source as FormDefinition).length ? source._id : []));
    return ids.length ? this.readTexts(ids) : [];
  }

  private async readTexts(ids: string[]): Promise<TranslationEntry[]> {
    return (await this.forms.getAllTranslations('inq', 'missionDescriptionRef', ids)).data;
  }

  /** Gives the copy its own texts. The caller still has to save them. */
  private renew(copy: Copied, texts: readonly TranslationEntry[], isMarked: boolean): TranslationEntry[] {
    const renewed = texts.length ? renewTranslationKeys(copy, texts, copy.baseLanguage ?? 'en') : [];
    const prefix = isMarked ? `${this.translate.get('ZUVEXACOPY')}: ` : '';
    markAsCopy(copy, renewed, prefix);
    return renewed.map((text) => ({ ...text, missionDescriptionRef: copy._id, group: copy.group }));
  }

  private async saveTexts(texts: TranslationEntry[]): Promise<void> {
    if (texts.length) await this.forms.saveAllTranslations(texts);
  }
}

/** A copy without some members. It gets a new id at once, so that sending it twice creates one record. */
function withoutMembers<Source extends { _id: string }>(source: Source, others: readonly string[]): Source {
  const left = new Set<string>([...OWN, ...others]);
  const copy = Object.fromEntries(Object.entries(deepCopy(source)).filter(([name]) => !left.has(name)));
  return { ...copy, _id: newObjectId() } as Source;
}
