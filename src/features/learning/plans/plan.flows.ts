/** Creates, edits, copies and archives courses. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoursesService } from '@core/services/learning/courses.service';
import type { LessonDescription } from '@core/services/learning/lesson-descriptions.service';
import { PlanCopies } from '@core/services/learning/plan-copies.service';
import { PlansService } from '@core/services/learning/plans.service';
import { type Notice, PushService } from '@core/services/push.service';
import { QuestionsService } from '@core/services/questions.service';
import { StoredTexts } from '@core/services/stored-texts';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { endOfUnit, isDateBefore } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import type { FormPage } from '@forms/engine/form-options';
import { is, oneOf } from '@models/filters';
import type { Plan } from '@models/plan.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { firstValueFrom } from 'rxjs';

type Plans = readonly Pick<Plan, '_id' | 'title' | 'users'>[];

/** What users can change who may publish a course, but not edit it. */
const OF_PUBLISHERS = ['isActive', 'group', 'autoAssignmentGroups'];

@Injectable({ providedIn: 'root' })
export class PlanFlows {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);
  private readonly rights = inject(AuthenticationService);
  private readonly plans = inject(PlansService);
  private readonly copies = inject(PlanCopies);
  private readonly courses = inject(CoursesService);
  private readonly push = inject(PushService);
  private readonly questions = inject(QuestionsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly texts = inject(StoredTexts);

  /** Creates a course or edits its settings. Returns its lessons and the stored course, or null if nothing was saved. */
  async showPlanUpsert(plan?: Plan | null, isPublisher = false): Promise<[{ data: LessonDescription[] }, Plan] | null> {
    const before: Partial<Plan> = deepCopy(plan ?? this.newPlan());
    const [texts, competencies] = await Promise.all([
      this.texts.open(before, ['title', 'description']),
      this.plans.getCompetencies(),
    ]);
    const data = { ...deepCopy(before), ...texts.shown, isActive: before.isActive === true };
    const limit = (pages: FormPage[]): FormPage[] =>
      pages.map((page) => ({
        ...page,
        items: page.items.map((field) => ({
          ...field,
          ...(field.name === 'autoAssignmentGroups' && { filters: groupsAmong(before.group ?? []) }),
          ...(field.name === 'competency.title' && { values: competencies }),
          ...(isPublisher && !OF_PUBLISHERS.includes(field.name) && { readonly: true }),
        })),
      }));
    const options = { collectionName: 'plans', title: plan ? 'UPDATEPLAN' : 'NEWPLAN', height: 'medium', slidesTransform: limit } as const; // prettier-ignore
    return this.formThenSave.open({ data, options }, async (answers: Partial<Plan>, _, newId) => {
      const { background } = answers;
      if (typeof background === 'string' && background) answers.background = { _downloadURL: background };
      await texts.close(answers);
      const { availableFrom, availableTo } = answers;
      // The form returns the beginning of the day, but learners have the whole day.
      if (availableTo && availableTo !== before.availableTo) answers.availableTo = endOfUnit(availableTo, 'day')?.toISOString();
      const isMoved = availableFrom !== before.availableFrom || availableTo !== before.availableTo;
      if (isMoved && availableFrom && isDateBefore(answers.availableTo, availableFrom))
        throw new NotAcceptable('COURSEDUEBEFOREOPENING');
      return this.savePlan(before, answers, before._id ?? newId());
    });
  }

  private newPlan(): Partial<Plan> {
    const { userId, tenant } = this.session;
    return {
      isRatingEnabled: true,
      // Its learners are told when it is switched on, and by then it has lessons.
      isActive: false,
      sections: [],
      ownerRef: userId ?? undefined,
      // Empty lists, because missing ones would keep everybody out.
      editorsRef: [],
      publishersRef: [],
      viewersRef: [],
      group: this.rights.isZuvexaAdmin() ? [] : this.session.getCreationGroups(),
      ...(tenant && { _tenantRef: tenant._id }),
    };
  }

  private async savePlan(
    before: Partial<Plan>,
    answers: Partial<Plan>,
    _id: string,
  ): Promise<[{ data: LessonDescription[] }, Plan]> {
    const removed = (before.group ?? []).filter((id) => !answers.group?.includes(id));
    if (before._id && removed.length && before.users?.list.length) {
      const message = this.translate.get('UNASSIGNGROUPSCONFIRM', { count: removed.length, smart_count: removed.length });
      if (!(await this.dialog.confirm({ header: 'UNASSIGNGROUPS', message, cssClass: 'danger' })))
        throw new NotAcceptable('GROUPSNOTREMOVED');
    }
    if (before._id) {
      const { users: _, missiondescriptionsRef: __, coursecategory: ___, ...given } = answers;
      const { group = [] } = await firstValueFrom(this.broker.change<Partial<Plan>>('plans', given, before as Plan));
      if (removed.length) await this.courses.deleteByGroupIds(_id, removed);
      if (removed.length || answers.group?.length !== before.group?.length) await this.questions.updateAllGroups(_id, group);
    } else await firstValueFrom(this.plans.create({ ...before, ...answers, _id }));
    const saved = await firstValueFrom(this.plans.getById(_id));
    if (!saved) throw new NotAcceptable('COURSENOTFOUND');
    const lessons = before._id ? (await firstValueFrom(this.plans.getAllLessons(_id))).data : [];
    return [{ data: lessons }, saved];
  }

  /**
   * After a course was activated: offers to notify the learners who still have lessons to do. Those who have got it just now, by their
   * groups, know of it.
   */
  async tellSwitchedOn({ _id, title, background }: Plan, before: Plan): Promise<void> {
    const fields = ['ownerRef', 'missiondescriptionsRef'];
    const { data } = await firstValueFrom(this.courses.getAll({ fields, include: [], filters: [[is('planRef', 'eq', _id)]], limit: -1 })); // prettier-ignore
    const waiting = data.flatMap(({ ownerRef, missiondescriptionsRef }) => (ownerRef && before.users?.list.includes(ownerRef) && missiondescriptionsRef?.ongoing?.length ? ownerRef : [])); // prettier-ignore
    if (!waiting.length) return;
    const message = this.translate.get('NOTIFYCONFIRM', { total: waiting.length, smart_count: waiting.length });
    if (!(await this.dialog.confirm({ header: 'NOTIFY', message }))) return;
    const picture = typeof background === 'string' ? background : background?._downloadURL;
    const notice: Notice = {
      mode: 'notification',
      title: '%NEWCOURSETITLE%',
      body: '%NEWCOURSEBODY%',
      important: true,
      data: { type: 'NEWCOURSE', entityType: 'plans', entityId: _id, sentDate: new Date() },
      pendingBadgePath: 'pendingBadges.courses.ongoing',
      notificationOptions: { ...(picture && { ios_attachments: { 0: picture }, big_picture: picture }) },
      useServerTranslations: true,
    };
    const { user } = this.session;
    const names = { user_firstname: user?.firstName || userDisplayName(user), title };
    await firstValueFrom(this.push.notifyUsersById(waiting, notice, names));
  }

  /** Asks for the name of a new section, and asks again if saving fails. */
  async showCreatePlanSectionForm(save: (title: string) => Promise<unknown>): Promise<void> {
    const name = {
      name: 'name',
      title: 'ZUVEXANAME',
      type: FormFieldType.text,
      required: true,
      placeholder: this.translate.get('PLANSECTIONNAMEPLACEHOLDER'),
    };
    const options = { formDefinition: [name], title: 'NEWPLANSECTION', height: 'small' as const, saveText: 'ZUVEXASAVE', noTenant: true }; // prettier-ignore
    await this.formThenSave.open(
      { data: {}, options },
      async (data: { name: string }) => void (data.name.trim() && (await save(data.name.trim()))),
    );
  }

  async archivePlans(plans: Plans): Promise<boolean> {
    if (!plans[0]?.title || !(await this.isSure('ARCHIVE', plans))) return false;
    await this.plans.archive(plans);
    return true;
  }

  async unArchivePlans(plans: Plans): Promise<boolean> {
    if (!plans.length || !(await this.isSure('UNARCHIVE', plans))) return false;
    await this.plans.unarchive(plans);
    return true;
  }

  clonePlans(plans: Plans): Promise<Plan[]> {
    return this.copies.clone(plans);
  }

  /** Asks before it deletes courses, and says how many learners have them. */
  async deletePlans(plans: Plans): Promise<boolean> {
    const learners = new Set(plans.flatMap(({ users }) => users?.list ?? [])).size;
    if (!plans.length || !(await this.isSure('DELETE', plans, { learners }))) return false;
    await this.plans.delete(plans);
    return true;
  }

  private async isSure(verb: 'ARCHIVE' | 'UNARCHIVE' | 'DELETE', plans: Plans, more: object = {}): Promise<boolean> {
    const kind = `${verb}PLAN${plans.length > 1 ? 'S' : ''}`;
    const title = translateStoredText(plans[0]?.title ?? '');
    const message = [this.translate.get(`${kind}CONFIRM`, { count: plans.length, title, ...more })];
    return (await this.dialog.confirm({ header: kind, message, cssClass: verb === 'DELETE' ? 'danger' : '' })) === true;
  }
}

/** Only groups that can see the course can get it automatically. */
const groupsAmong = (ids: readonly string[]) => [[oneOf('_id', ids), is('isRole', 'neq', true)]];
