/** Assigns courses to users: a given course, or courses that are chosen in the same form. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase, EntityQuery } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { GroupsService } from '@core/services/groups.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { activeFilter, notBattleFilter } from '@core/services/learning/plan-filters';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import type { GridQueryValue } from '@grid/state/grid-types';
import type { Filters } from '@models';
import type { Course } from '@models/course.model';
import { oneOf } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Plan } from '@models/plan.model';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * The id says which course to create, and `group` decides which users the form offers.
 */
type Offered = Pick<Plan, '_id' | 'group'>;
/**
 * `plans` is only filled if the form has asked for courses. `users` is a query and not a list of
 * people, because the field has `returnQuery`; `idsOf` turns it into ids.
 */
interface Answers {
  plans?: Offered[];
  users?: GridQueryValue;
}

@Injectable({ providedIn: 'root' })
export class EnrolmentFlows {
  private readonly formThenSave = inject(FormThenSave);
  private readonly broker = inject(BrokerService);
  private readonly groups = inject(GroupsService);
  private readonly courses = inject(CoursesService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  /**
   * Passes no courses on, so the form asks for them.
   */
  assignCoursesFromCreateButtonHandler(): Promise<Course[] | null> {
    return this.assignCourses();
  }

  /** Returns the new courses, or null if the user cancels. Without `plans` the form also asks for the courses. */
  async assignCourses(plans?: readonly Offered[]): Promise<Course[] | null> {
    // The fields are built before the form opens. With given courses this includes looking up
    // their groups, so if that fails, the promise rejects and no form appears.
    const created = await this.formThenSave.open<Course[], Answers>(
      { data: {}, options: { title: 'ASSIGNCOURSES', saveText: 'ASSIGN', height: 'medium', noTenant: true, formDefinition: await this.fieldsFor(plans) } }, // prettier-ignore
      async (answers) => {
        // The query runs when the user saves, so it finds those who match at that moment.
        const userIds = await this.idsOf(answers.users);
        // A required field can still hold a query that matches nobody. Throwing here keeps
        // `create` from being called without users.
        if (!userIds.length) throw new NotAcceptable('NOBODYTOASSIGN');
        // Given courses win over the answers, which contain none in that case.
        return this.courses.create(plans ?? answers.plans ?? [], userIds);
      },
    );
    // Only a cancelled form ends here. An empty list is truthy and goes on, so that the user is
    // told that everybody has the courses already.
    if (!created) return null;
    this.utils.coursesUpdated$.emit(true);
    await this.tellAssigned(created);
    return created;
  }

  /**
   * With given courses the form has only the users field, already filtered. Otherwise that field
   * starts disabled, and `follow` enables it once courses are chosen.
   */
  private async fieldsFor(plans?: readonly Offered[]): Promise<FormField[]> {
    const users: FormField = {
      name: 'users',
      title: 'USERS',
      type: FormFieldType.autocomplete,
      collectionName: 'user',
      icon: 'user',
      required: true,
      multiple: true,
      returnQuery: true,
      disabled: !plans,
      ...(plans && { filters: await this.learnersOf(plans) }),
    };
    if (plans) return [users];
    // Runs at each change of the courses. It clears and disables the users field before it waits
    // for the groups, so that no users picked for the earlier courses remain. If no course is
    // left, the field stays disabled.
    const follow = async (chosen: unknown, data: Answers, _: FormField, pages: Pages, form: RenderedForm): Promise<void> => {
      const item = fieldOfFirstPage(pages, 'users');
      if (!item) return;
      const wanted = (chosen ?? []) as Offered[];
      data.users = undefined;
      form.forceFieldUpdate(Object.assign(item, { disabled: true }));
      if (!wanted.length) return;
      // When it is not known who can see the courses, the author chooses among everybody.
      const filters = await this.learnersOf(wanted).catch(async (error: unknown): Promise<Filters> => {
        await this.utils.showGenericError(error);
        return [];
      });
      // The user may have chosen other courses meanwhile.
      if (data.plans === chosen) form.forceFieldUpdate(Object.assign(item, { disabled: false, filters }));
    };
    const courses: FormField = {
      name: 'plans',
      title: 'COURSES',
      type: FormFieldType.autocomplete,
      collectionName: 'plans',
      icon: 'courses',
      required: true,
      multiple: true,
      filters: [[notBattleFilter(), activeFilter()]],
      onChange: follow as FormField['onChange'],
    };
    return [courses, users];
  }

  /** Everybody who can see one of the courses, through a group or by name. */
  private async learnersOf(plans: readonly Offered[]): Promise<Filters> {
    // Courses often share groups, so duplicates are dropped: [a, b] and [b, c] give a, b, c. A
    // course without groups adds nothing.
    const groups = [...new Set(plans.flatMap(({ group }) => group ?? []))];
    // No filter at all means that every user is offered.
    if (!groups.length) return [];
    const all = await firstValueFrom(this.groups.getAncestry(groups));
    // The two inner lists are alternatives. The second one compares user ids with the entries of
    // `group`, since a course can also name a person there.
    return [[oneOf('_acl.groups.r', all)], [oneOf('_id', groups)]];
  }

  /**
   * Nothing chosen, a total of 0 or a missing query gives an empty list, without a request. The
   * paging and fields of the picker's query are overridden after the spread, so that its current
   * page does not limit who is assigned.
   */
  private async idsOf(chosen?: GridQueryValue): Promise<string[]> {
    if (!chosen?.total || !chosen.query) return [];
    const query = { ...(chosen.query as Partial<EntityQuery>), fields: ['_id'], limit: 0, skip: 0 };
    return (await firstValueFrom(this.broker.getAllQuery<EntityBase>('user', query, null, true))).map(({ _id }) => _id);
  }

  /**
   * Counts different learners and courses, not entries: 6 new courses for 2 learners and 3 plans
   * are told as 2 and 3. An empty list gets its own text.
   */
  private async tellAssigned(created: readonly Course[]): Promise<void> {
    const count = (field: 'ownerRef' | 'planRef'): number => new Set(created.map((course) => course[field])).size;
    const [nb_users, nb_courses] = [count('ownerRef'), count('planRef')];
    const key = created.length ? 'ASSIGNCOURSESSUCCESS' : 'ALLHAVECOURSES';
    await this.dialog.alert('PERFECT', this.translate.get(key, { nb_users, nb_courses }), 'check', 'app-color');
  }
}
