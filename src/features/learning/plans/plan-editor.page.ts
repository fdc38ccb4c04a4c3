/** The page on which head office edits a course: its sections, the lessons in them, and their order. */
import type { Change } from '@core/data/broker-options';
import { recordsWritten$ } from '@core/data/written-records';
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import { type LessonDescription, LessonDescriptionsService } from '@core/services/learning/lesson-descriptions.service';
import { type DescribedLesson, LessonStatistics } from '@core/services/learning/lesson-statistics';
import { PlanCopies } from '@core/services/learning/plan-copies.service';
import { EntityRole, hasPlanPermission } from '@core/services/learning/plan-rights';
import { type DisplaySection, joinLessons, renumbered } from '@core/services/learning/plan-sections';
import { PlansService } from '@core/services/learning/plans.service';
import { StoredTexts } from '@core/services/stored-texts';
import { TranslatePipe } from '@core/services/translate.pipe';
import { UsersService } from '@core/services/users.service';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { questionsOf } from '@helpers/conditions/quiz-answers';
import { dayOf, formatDate } from '@helpers/dates';
import { generateUniqueId } from '@helpers/ids';
import { isQuizLesson, lessonTypeIcon, lessonTypeName } from '@helpers/lessons';
import { deepCopy } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import '@design-system/learning/zux-detail-bar';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/overlays/zux-empty-state';
import type { SectionItemAction, SectionItemMove } from '@design-system/widgets/sections/section-list-types';
import '@design-system/widgets/sections/zux-section-list';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-tooltip';
import { getLessonQuestionsChartDefinition } from '@kpis/definitions/learning-charts';
import type { FormField } from '@models/form-field';
import type { MissionDescription } from '@models/mission-description.model';
import type { Plan } from '@models/plan.model';
import type { User } from '@models/user.model';
import { SharingFlows } from '@shell/dialogs/sharing.flows';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import type { Back } from '@shell/pages/standing-pages';
import { first, firstValueFrom } from 'rxjs';
import { CourseQuestionsComponent } from '../courses/course-questions.component';
import { LearningUtilsService } from '../learning-utils.service';
import { CourseAnalyticsComponent } from './course-analytics.component';
import { CourseLearnersComponent } from './course-learners.component';
import { LessonFlows } from './lesson.flows';
import { PlanFlows } from './plan.flows';

/**
 * A lesson as the list draws it. `prepareLessonColumns` fills `columns` and `readOutcomes` fills
 * `note`. Neither belongs to the stored lesson, so `storedOf` takes both off before a row goes to
 * a dialog, the preview or a copy.
 */
type Row = LessonDescription & { note?: string; columns?: { icon?: string; color?: string; value?: string | null }[] };
type Section = DisplaySection<Row>;
type Outcome = Pick<DescribedLesson, 'successRate' | 'averageDuration'>;

/**
 * Inside the class, the bare name `owner` is this role, while `this.owner` is the signal with the
 * user who created the course.
 */
const { owner, editor, publisher } = EntityRole;
/**
 * The common look of the toasts here. It is spread in first, so an option that a toast names
 * itself wins over one of these.
 */
const TOLD = { position: 'top', showBackdrop: false, cssClass: 'form-creator' };

@Component({
  selector: 'plan-editor-page',
  host: { class: 'page single-column' },
  imports: [
    CourseAnalyticsComponent,
    CourseLearnersComponent,
    CourseQuestionsComponent,
    FullscreenButtonComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './plan-editor.page.html',
  styleUrl: './plan-editor.page.css',
})
export class PlanEditorPageComponent extends BasePage implements OnInit {
  private readonly plans = inject(PlansService);
  private readonly copies = inject(PlanCopies);
  private readonly lessonDescriptions = inject(LessonDescriptionsService);
  private readonly users = inject(UsersService);
  private readonly statistics = inject(LessonStatistics);
  private readonly texts = inject(StoredTexts);
  private readonly learningUtils = inject(LearningUtilsService);
  private readonly sharing = inject(SharingFlows);
  private readonly flows = inject(PlanFlows);
  private readonly lessonFlows = inject(LessonFlows);
  protected readonly questions = viewChild(CourseQuestionsComponent);

  /**
   * False until a course has been read completely, and again when another one is opened or the
   * page is left. After a failed reading, `init` uses it to tell whether there is still something
   * on the page to stay for.
   */
  protected readonly isInit = signal(false);
  /**
   * Undefined before the first answer and after leaving. The rights below depend on it: without a
   * course, `may` answers false for each role.
   */
  protected readonly selectedPlan = signal<Plan | undefined>(undefined);
  /** The list changes the order within these arrays itself. Only a new array makes it draw again. */
  protected readonly sections = signal<Section[]>([]);
  protected readonly selectedLessons = signal<Row[]>([]);
  /**
   * The learners without the archived ones. Their number appears in the questions before a section
   * or lesson is deleted.
   */
  protected readonly assignedUsersIds = signal<string[]>([]);
  protected readonly owner = signal<User | undefined>(undefined);
  protected readonly gridLessonsHeaders = ['LESSONS', 'ZUVEXATYPE', 'POINTS', 'DURATION'];
  /**
   * The course that the page is on, or an empty string once the page has been left. Readings
   * compare it with their own id after waiting, so a late answer for another course is dropped.
   */
  private planId = '';
  /** The changes of the order that are being stored, one after the other. */
  private saving: Promise<unknown> = Promise.resolve();

  protected readonly title = computed(() => translateStoredText(this.selectedPlan()?.title ?? ''));
  protected readonly image = computed(() => pictureOf(this.selectedPlan()?.background));
  /**
   * Like the other values computed from `sections`, this is only worked out again when the signal
   * gets a new array, not when lessons move within the existing ones.
   */
  protected readonly nbLessons = computed(() => this.sections().reduce((sum, { items }) => sum + items.length, 0));
  /**
   * The inner sum starts with the total of the sections before it. With lessons of 5 and 10 points
   * in the first section and 20 in the second, it is 15 and then 35. A lesson without points
   * counts as 0.
   */
  protected readonly points = computed(() =>
    this.sections().reduce((sum, { items }) => items.reduce((all, { points = 0 }) => all + points, sum), 0),
  );
  protected readonly hasOwnerPermission = computed(() => this.may(owner));
  /**
   * The id stands first, so that the loaded course replaces it with its own. `planId` is no
   * signal: a change of it alone does not make this value be computed again.
   */
  protected readonly mayShare = computed(() => this.sharing.canManagePermissions({ _id: this.planId, ...this.selectedPlan() }));
  /**
   * The roles build on each other: whoever passes as owner passes here as well, and whoever passes
   * here also has the permission to publish.
   */
  protected readonly hasEditPermission = computed(() => this.may(owner, editor));
  protected readonly hasPublisherPermission = computed(() => this.may(owner, editor, publisher));
  protected readonly isPublisherOnlyPermission = computed(() => this.isIn('publishersRef') && !this.hasEditPermission());
  /**
   * Also true as long as no course is loaded, because nobody has a right then.
   */
  protected readonly isViewerOnlyPermission = computed(() => !this.hasPublisherPermission());
  protected readonly hasConfidence = computed(() =>
    this.sections().some(({ items }) => items.some(({ lessonType }) => lessonType === 'confidencequiz')),
  );
  protected readonly period = computed(() => this.getSelectedPlanPeriod());

  /**
   * The rights decide which entries exist at all. For the questions of a lesson, `visible` also
   * looks at the single row, so that entry is only there for quizzes.
   */
  protected readonly lessonItemActions = computed<SectionItemAction[]>(() => {
    // Answers a list with one entry or none, so that spreading it leaves out what the user may not
    // do. Someone who may publish but not edit gets only the questions from the first five calls.
    const action = (text: string, icon: string, isVisible: boolean, handler: (lesson: Row) => unknown): SectionItemAction[] =>
      isVisible ? [{ text, icon, handler: (item) => handler(item as Row) }] : [];
    const canEdit = this.hasEditPermission();
    return [
      ...action('ZUVEXAEDIT', 'pen', canEdit, (lesson) => this.onLessonEdit(lesson)),
      ...action('DUPLICATE', 'duplicate', canEdit, (lesson) => this.onLessonDuplicate(lesson)),
      ...action('SAVEASTEMPLATE', 'campaign', canEdit, (lesson) => this.onSaveAsTemplate(lesson)),
      ...action('LESSONQUESTIONS', 'stats', this.hasPublisherPermission(), (lesson) => this.onShowQuestions(lesson)).map(
        (one) => ({ ...one, visible: (item: object) => isQuizLesson((item as Row).lessonType) }),
      ),
      ...action('LESSONCONTENTEDIT', 'form', canEdit, (lesson) => this.onLessonEditContent(lesson)),
      ...action('DELETE', 'delete', this.hasOwnerPermission(), (lesson) => this.deleteLessons([lesson])),
      ...action('TIMELINE', 'date-time', this.isAdmin, async (lesson) => {
        await this.utils.showEntityTimeline('missiondescriptions', lesson);
        // An older version may have been restored.
        await this.initPlan(this.planId);
      }),
    ];
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // Runs `init` with the mark that the address asked for it, so the tab is chosen by
    // `initSelectedTab` and not simply kept.
    this.followAddress(['planId', 'activeTab'], ({ planId }) => void this.init(planId, true));
  }

  // Reading

  /** After going back to the list, the user may open the same course again. The address is the same then, so it says nothing. */
  protected override onBack(back: Back): void {
    super.onBack(back);
    const { isOld, written } = back;
    // If neither holds, the page stays as it was left, without a request. Otherwise the course is
    // read without the mark for the address, so the same course keeps its open tab.
    if (isOld || written.has('plans')) void this.init(this.getQueryParams()['planId'] as string | undefined);
  }

  /** The tab that the address names opens with it. When the course is only read anew, everybody stays where he is. */
  private async init(planId = this.planId, isByAddress = false): Promise<void> {
    // The default also applies when undefined is passed. An address or a return without an id
    // therefore reads the current course again, and only a page without any course goes back to
    // the list.
    if (!planId) return this.goToCourses();
    const isOther = planId !== this.planId;
    // Set before anything is waited for. From here on, answers that are still on their way for the
    // previous course no longer match and are ignored.
    this.planId = planId;
    if (isOther) {
      this.isInit.set(false);
      this.selectedLessons.set([]);
    }
    try {
      // False means that `initPlan` has already told the user and left, so nothing more may be set
      // here.
      if (!(await this.initPlan(planId))) return;
    } catch (error) {
      await this.utils.showGenericError(error);
      // A course that was already shown stays on the page when reading it again fails. Only if
      // there is nothing to show does the user go back to the list.
      if (!this.isInit()) this.goToCourses();
      return;
    }
    // Another course may have been opened during the reading. Its own call of `init` then sets the
    // tabs.
    if (planId !== this.planId) return;
    const values = ['lessons', 'users', 'analytics', ...(this.selectedPlan()?.enableQuestions ? ['questions'] : [])];
    // The value in capitals is the key of the translation, so `lessons` becomes `LESSONS`. The
    // count of 2 asks for the plural.
    this.tabs.set(values.map((value) => ({ title: this.translate.get(value.toUpperCase(), { smart_count: 2 }), value })));
    // Stays undefined for another course, and also if the open tab no longer exists, for example
    // `questions` after the questions were switched off. `initSelectedTab` then decides.
    const current = this.tabs().find(({ value }) => !isOther && value === this.selectedTab()?.value);
    if (current && !isByAddress) this.selectTab(current);
    else this.initSelectedTab(current);
    this.isInit.set(true);
  }

  /** Tells the user if the course does not exist any more, or he may not see it, and leaves. Then it answers false. */
  private async initPlan(planId: string): Promise<boolean> {
    // Actions pass `this.planId` after waiting, and it is empty if the user has left in the
    // meantime.
    if (!planId) return false;
    const [plan, { data }] = await this.readPlan(planId);
    // The answer belongs to a course that is no longer open. It is dropped, but the result is
    // still true, because false is kept for having no course and for leaving.
    if (planId !== this.planId) return true;
    if (!plan) {
      await this.dialog.alert('COURSESMANAGER', 'COURSENOTFOUND', 'warning', 'energized');
      this.goToCourses();
      return false;
    }
    // Has to come before the checks of rights below, since they are computed from this signal.
    this.selectedPlan.set(plan);
    const { sections, added, moved } = joinLessons(plan, data as Row[]);
    // The columns are added before the sections are set, so the list has them when it draws for
    // the first time.
    for (const { items } of sections) items.forEach((lesson) => this.prepareLessonColumns(lesson));
    this.sections.set(sections);
    // Everybody sees the lessons in the sections that were found for them, but only users who may
    // edit also store these.
    if (this.hasEditPermission()) this.keepFoundSections(added, moved);
    this.session.userPermission = this.currentRole();
    // Not waited for, like the outcomes below: the lessons appear at once and the rest is added
    // later. Both methods catch their own errors, so nothing is left unhandled.
    void this.readPeople(plan);
    if (this.hasPublisherPermission()) void this.readOutcomes(sections);
    return true;
  }

  /** Reads the course again if a lesson was moved meanwhile: otherwise the lesson would jump back. */
  private async readPlan(planId: string) {
    // `saveOrder` puts a new promise into `saving` for each change. If it is still the same one
    // after both readings, no change was begun during them. Otherwise the answers may mix old and
    // new places, and the loop waits and reads again.
    for (;;) {
      const { saving } = this;
      await saving;
      // Not awaited here, so that the course and its lessons are requested at the same time.
      const plan = firstValueFrom(this.plans.getById(planId));
      const answers = await Promise.all([plan, firstValueFrom(this.plans.getAllLessons(planId))]);
      if (saving === this.saving) return answers;
    }
  }

  protected onLearnersChanged(): Promise<void> {
    return this.attempt(() => this.initPlan(this.planId));
  }

  override onTabSelected(event: TabChange): void {
    super.onTabSelected(event);
    if (this.selectedTab()?.value === 'users') this.countLearners();
  }

  /** People get a course through their groups, also while this page is open. */
  private countLearners(): void {
    // `onPlanEdit` also calls this from a subscription, at a moment when the user may be looking
    // at another page.
    if (!this.isOnScreen()) return;
    // The user did not ask for this reading, so a failure is only logged, unlike in `attempt`,
    // which shows it.
    this.initPlan(this.planId).catch((error: unknown) => this.log.error('How many learn a course is not known.', error));
  }

  /** Stores the sections that were made for lessons without one. If that fails, they are made again the next time. */
  private keepFoundSections(added: Plan['sections'] & object, moved: Row[]): void {
    const failed = (error: unknown): void => this.log.error('Lessons without a section stay so.', error);
    if (added.length) this.changeSections({}, { $push: { sections: { $each: added } } }).catch(failed);
    // Only the id and the new section are sent. The rows also carry columns for the list, which
    // must not get into the stored lessons.
    const places = moved.map(({ _id, sectionUid }) => ({ _id, sectionUid }));
    if (places.length) this.lessonDescriptions.updateEach(places).subscribe({ error: failed });
  }

  private async readPeople({ users, _acl }: Plan): Promise<void> {
    const ids = users?.list ?? [];
    try {
      // A course without learners needs no request.
      const archived = new Set(ids.length ? await firstValueFrom(this.users.getArchivedUsers(ids)) : []);
      this.assignedUsersIds.set(ids.filter((id) => !archived.has(id)));
      const creator = _acl?.creator;
      if (creator) this.owner.set((await firstValueFrom(this.users.getUsersByIds([creator])))[0]);
    } catch (error) {
      this.log.error('Who learns a course is not known.', error);
    }
  }

  /** Adds to each lesson how many learners have passed it, and how long they needed. */
  private async readOutcomes(sections: Section[]): Promise<void> {
    // Only the ids are sent. The answers are matched by id again below, so their order does not
    // matter.
    const data = sections.flatMap(({ items }) => items.map(({ _id }) => ({ _id }) as LessonDescription));
    try {
      const page = await firstValueFrom(this.statistics.getLessonTransformAsync()({ data, count: data.length }));
      const notes = new Map(page.data.map((lesson) => [lesson._id, this.outcomeOf(lesson)]));
      // Writes into the same row objects that the list holds. A lesson without an outcome gets
      // undefined, which removes an earlier note.
      for (const lesson of sections.flatMap(({ items }) => items)) lesson.note = notes.get(lesson._id);
      // If the course was read again meanwhile, these rows are no longer shown, and setting them
      // would bring back the old state. If they are still current, the new outer array makes the
      // list draw the notes.
      if (this.sections() === sections) this.sections.set([...sections]);
    } catch (error) {
      this.log.error('How the lessons go is not known.', error);
    }
  }

  private outcomeOf({ successRate, averageDuration = 0 }: Outcome): string | undefined {
    // Only a missing rate means that there is nothing to tell. A rate of 0 is a result and gets
    // its note.
    if (successRate === undefined) return undefined;
    // The duration comes in seconds and is shown as at least one minute: 150 gives 3, while 20
    // would round to 0 and gives 1. A rate of 0.756 is shown as 76.
    const minutes = Math.max(1, Math.round(averageDuration / 60));
    return this.translate.get('LESSONOUTCOME', { rate: Math.round(100 * successRate), minutes });
  }

  private prepareLessonColumns(lesson: Row): Row {
    const { lessonType = '', points, duration } = lesson;
    // One entry for each header after the first, in the same order: type, points, duration. A
    // missing value leaves an empty object, because otherwise the duration would slip under the
    // points.
    lesson.columns = [
      { icon: lessonTypeIcon(lessonType), value: this.translate.get(lessonTypeName(lessonType)) },
      points ? { icon: 'star', color: 'energized', value: String(points) } : {},
      duration ? { icon: 'recent', value: this.translate.get('SOMANYMINUTES', { smart_count: duration }) } : {},
    ];
    return lesson;
  }

  // Rights

  private may(...roles: EntityRole[]): boolean {
    const plan = this.selectedPlan();
    const isManager = this.authentication.hasRoles(['admin', 'clientadmin']);
    // The roles are alternatives that `hasPlanPermission` checks against the course, together with
    // whether the user is one of the two kinds of administrators.
    return plan !== undefined && hasPlanPermission(plan, roles, this.session.userId, isManager);
  }

  private isIn(list: 'publishersRef' | 'viewersRef'): boolean {
    // Without a course or without such a list the chain gives undefined, which the comparison
    // turns into false.
    return this.selectedPlan()?.[list]?.includes(this.session.userId ?? '') === true;
  }

  private currentRole(): EntityRole {
    // Asked from the strongest role down. An owner would pass the later checks too, and would be
    // taken for an editor if they came first.
    if (this.hasOwnerPermission()) return owner;
    if (this.hasEditPermission()) return editor;
    return this.hasPublisherPermission() ? publisher : EntityRole.viewer;
  }

  // Sections. Each change only concerns one of them, because others may have added some meanwhile.

  private changeSections(where: object, update: Change): Promise<unknown> {
    // The condition always includes this course and `where` narrows it further. With
    // `sections.uid` in it, the course only matches if it has that section, and `$` in the update
    // then means exactly that section.
    return firstValueFrom(this.broker.updateAllWithQuery('plans', { where: { _id: this.planId, ...where } }, update));
  }

  protected onSectionCreate(): Promise<void> {
    return this.attempt(async () => {
      // Made once for the dialog and not for each sending. A second attempt carries the same uid,
      // so the condition on it no longer matches and nothing is added.
      const uid = generateUniqueId();
      await this.flows.showCreatePlanSectionForm((title) =>
        // If the answer of the backend got lost and the name is sent again, there is still only one section.
        this.changeSections(
          { 'sections.uid': { neq: uid } },
          { $push: { sections: { uid, title, order: this.sections().length } } },
        ),
      );
      await this.initPlan(this.planId);
    });
  }

  protected onSectionRenamed({ uid, title }: { uid: string; title: string }): Promise<void> {
    return this.attempt(async () => {
      // Taken from the stored course and not from the sections on the page, because the old text
      // is needed as it is stored.
      const known = this.selectedPlan()?.sections?.find((section) => section.uid === uid);
      // An empty title or a section that the loaded course does not contain changes nothing.
      if (!title || !known) return;
      const renamed = { title };
      // Both updates below read the title from `renamed` after this step, so they store what
      // `close` has left in it. The order must stay like this.
      await (await this.texts.open(known, ['title'])).close(renamed);
      await this.changeSections({ 'sections.uid': uid }, { $set: { 'sections.$.title': renamed.title } });
      // Each lesson carries the title of its section as well, so it has to be renamed there too.
      // The condition on the course leaves lessons of other courses alone.
      await this.lessonDescriptions.updateAll({ sectionUid: uid, plansRef: this.planId }, { section: renamed.title });
      await this.initPlan(this.planId);
    });
  }

  protected onDeleteSection({ uid }: { uid: string }): Promise<void> {
    return this.attempt(async () => {
      const section = this.sections().find((other) => other.uid === uid);
      if (!section) return;
      const message = [this.translate.get('DELETESECTIONCONFIRM', { learners: this.assignedUsersIds().length })];
      if (!(await this.dialog.confirm({ header: 'DELETESECTION', message, cssClass: 'danger' }))) return;
      this.utils.loading$.emit(true);
      await this.changeSections({}, { $pull: { sections: { uid } } });
      // Lessons that also belong to other courses may refer to a section there, so they are found by their ids.
      const shared = section.items.filter(({ plansRef = [] }) => plansRef.length > 1).map(({ _id }) => _id);
      // Two ways to find the lessons: those that refer to this section, and the shared ones by id,
      // whose `sectionUid` may name a section of another course.
      await this.lessonDescriptions.deleteFromPlan(this.planId, { or: [{ sectionUid: uid }, { _id: { inq: shared } }] });
      // The section has to be gone from the page before the renumbering, so that the remaining
      // lessons are counted without it.
      this.sections.update((sections) => sections.filter((other) => other !== section));
      await this.saveLessonsOrder(this.recalculateOrderInLessons());
      await this.initPlan(this.planId);
    });
  }

  protected onSectionOrderChanged({ indexFrom, indexTo }: { indexFrom: number; indexTo: number }): Promise<void> {
    if (indexFrom === indexTo) return Promise.resolve();
    return this.saveOrder(async () => {
      const places = new Map(this.sections().map(({ uid }, at) => [uid, at]));
      // Read anew, because somebody else may have added a section since this page was loaded.
      // Sorting the old list and storing it would remove that section.
      const { sections: stored = [] } = (await firstValueFrom(this.plans.getById(this.planId, ['sections']))) ?? {};
      // Sections that the page does not know go to the end and keep their order among themselves.
      // If the page shows B, A and A, B, X are stored, the places are 1, 0 and 2, and the result
      // is B, A, X with the orders 0, 1, 2.
      const placeOf = (uid: string): number => places.get(uid) ?? places.size;
      const sorted = [...stored].sort((one, other) => placeOf(one.uid) - placeOf(other.uid));
      await this.plans.patchPlan(this.planId, { sections: sorted.map((section, order) => ({ ...section, order })) });
    });
  }

  // Lessons

  /** The list has moved the lesson already. If the course was loaded again in that moment, the new sections need the same change. */
  protected onLessonOrderChanged({ item, sectionTo, indexTo }: SectionItemMove): Promise<void> {
    const sections = this.sections();
    const target = sections.find(({ uid }) => uid === sectionTo.uid);
    const from = sections.find(({ items }) => items.some(({ _id }) => _id === item._id));
    // Compares the objects, not the ids. If the page still holds the very section that the list
    // has changed, there is nothing left to do here.
    if (from && target && target !== sectionTo) {
      const at = from.items.findIndex(({ _id }) => _id === item._id);
      // The lesson is taken out before it is put in, so `indexTo` also fits within one section:
      // moving a in a, b, c to 2 leaves b, c and then gives b, c, a.
      target.items.splice(indexTo, 0, ...from.items.splice(at, 1));
      this.sections.set([...sections]);
    }
    return this.saveOrder();
  }

  private recalculateOrderInLessons(): ReturnType<typeof renumbered> {
    return renumbered(this.sections());
  }

  private async saveLessonsOrder(places: ReturnType<typeof renumbered>): Promise<void> {
    // Without places there is nothing to store, and no request is sent.
    if (places.length) await firstValueFrom(this.lessonDescriptions.updateEach(places));
  }

  /** If the new order cannot be stored, the course is loaded again, so that the page shows the order that is stored. */
  private saveOrder(first: () => Promise<unknown> = () => Promise.resolve()): Promise<void> {
    // Worked out at once and not when its turn comes, so that each waiting change stores the order
    // as it was when the lesson was dropped.
    const places = this.recalculateOrderInLessons();
    // Nothing in here may wait for `initPlan`. That reading waits for `saving`, which includes
    // this very call, so neither would ever end.
    const save = async (): Promise<void> => {
      try {
        await first();
        await this.saveLessonsOrder(places);
      } catch (error) {
        this.log.error('The order of a course is not saved.', error);
        void this.dialog.toast({ ...TOLD, message: 'ORDERNOTSAVED', icon: 'warning', duration: 5000, closeButtonIcon: true });
        // `initPlan` waits until this change has ended.
        void this.initPlan(this.planId).catch((again: unknown) => this.utils.showGenericError(again));
      }
    };
    // Each change starts when the one before has ended, so an older order cannot overwrite a newer
    // one. Since `save` catches its errors, a failed change does not stop those after it.
    return (this.saving = this.saving.then(save)) as Promise<void>;
  }

  protected onLessonCreate(): Promise<void> {
    return this.attempt(async () => {
      const plan = this.selectedPlan();
      // A new lesson goes to the end of the last section. Without any section nothing happens.
      // With sections of 3 and 2 lessons, it gets 6 as its order in the course and 2 as its order
      // in the section, which counts from 0.
      const section = this.sections().at(-1);
      if (!plan || !section?.uid) return;
      const lesson = await this.lessonFlows.showLessonUpsert({
        planRef: plan._id,
        groupsIds: plan.group,
        orderInPlan: this.nbLessons() + 1,
        orderInSection: section.items.length,
        sectionUid: section.uid,
        sectionTitle: section.title,
      });
      if (!lesson) return;
      await this.utils.syncTranslations();
      // The content only opens if the course is still there. If not, `initPlan` has already gone
      // back to the list.
      if (await this.initPlan(this.planId)) await this.editContent(lesson);
    });
  }

  protected onLessonEdit(lesson: Row): Promise<void> {
    return this.attempt(async () => {
      const place = {
        planRef: this.planId,
        orderInPlan: lesson.order ?? 0,
        orderInSection: lesson.orderInSection ?? 0,
        sectionUid: lesson.sectionUid ?? '',
        sectionTitle: lesson.section ?? '',
      };
      if (await this.lessonFlows.showLessonUpsert({ ...place, data: storedOf(lesson) })) await this.initPlan(this.planId);
    });
  }

  /** The copy is put right after its original. */
  protected onLessonDuplicate(lesson: Row): Promise<void> {
    return this.attempt(async () => {
      // Looks for the object itself, not its id, so the row must come from the sections that are
      // shown now.
      const section = this.sections().find(({ items }) => items.includes(lesson));
      if (!section) return;
      this.utils.loading$.emit(true);
      const { sectionUid, section: title, order } = lesson;
      // The copy belongs to this course only, even if the original is shared with others. It
      // starts with the same order as the original, which the renumbering below corrects.
      const place = { plansRef: [this.planId], sectionUid, section: title, order };
      const whole = (await this.readWhole(lesson._id)) as LessonDescription | null;
      // If the complete lesson cannot be found, the copy is made from what the list knows about
      // it.
      const copy = await this.copies.saveClonedLessonAndCreateTranslations(whole ?? storedOf(lesson), place);
      // The copy must be in the section before the renumbering. After a in a, b it becomes a,
      // copy, b, and b moves back by one.
      section.items.splice(section.items.indexOf(lesson) + 1, 0, copy);
      await this.saveLessonsOrder(this.recalculateOrderInLessons());
      await this.utils.syncTranslations();
      await this.initPlan(this.planId);
    });
  }

  /** Stores the lesson as a template, with which lessons of other courses can start. */
  private onSaveAsTemplate({ _id }: Row): Promise<void> {
    return this.attempt(async () => {
      this.utils.loading$.emit(true);
      const whole = await this.readWhole(_id);
      if (!whole) return;
      await this.utils.saveCampaignAsTemplate(whole);
      void this.dialog.toast({ ...TOLD, message: 'LESSONTEMPLATESAVED', duration: 2000, showCloseButton: false });
    });
  }

  /** Shows how many learners have answered each question correctly. */
  private onShowQuestions({ _id }: Row): Promise<void> {
    return this.attempt(async () => {
      // A lesson that is gone gives no slides, so the chart opens without questions and no answers
      // are requested.
      const { title, slides } = (await this.readWhole(_id)) ?? {};
      const questions = questionsOf<FormField>(slides);
      const names = questions.map(({ name }) => name);
      const answers = names.length ? await firstValueFrom(this.statistics.getLessonFieldsStat(_id, names)) : {};
      await this.utils.showKpiDetail({ definition: getLessonQuestionsChartDefinition(title, questions, answers) });
    });
  }

  private readWhole(id: string): Promise<MissionDescription | null> {
    return firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', id, ['*']));
  }

  protected onLessonClicked(lesson: Row): void {
    // For viewers a click does nothing.
    if (this.hasPublisherPermission()) void this.onLessonEditContent(lesson);
  }

  protected onLessonEditContent(lesson: Row): Promise<void> {
    return this.attempt(() => this.editContent(storedOf(lesson)));
  }

  /** Users who may publish the course, but not edit it, can only translate its lessons. */
  private async editContent(lesson: LessonDescription): Promise<void> {
    // The form creator gets its own deep copy. `storedOf` only copies the outer object, so changes
    // to inner values would otherwise reach the rows on the page.
    await this.utils.showFormCreator(deepCopy(lesson), this.isPublisherOnlyPermission());
    await this.utils.syncTranslations();
    await this.initPlan(this.planId);
  }

  protected deleteLessons(lessons: Row[]): Promise<void> {
    return this.attempt(async () => {
      const message = this.translate.get('DELETELESSONSCONFIRM', {
        n: lessons.length,
        smart_count: lessons.length,
        learners: this.assignedUsersIds().length,
      });
      if (!lessons.length || !(await this.dialog.confirm({ header: 'DELETELESSON', message, cssClass: 'danger' }))) return;
      this.utils.loading$.emit(true);
      const ids = lessons.map(({ _id }) => _id);
      const { count } = await this.lessonDescriptions.deleteFromPlan(this.planId, { _id: { inq: ids } });
      // If nothing was taken out of the course, the page and the selection stay as they are.
      if (!count) return;
      // The selection may still contain the deleted rows.
      this.onUnselectAll();
      const isLeft = ({ _id }: Row): boolean => !ids.includes(_id);
      // Builds new sections instead of changing the old ones, so the list draws without the
      // deleted lessons at once. The renumbering then closes the gaps.
      this.sections.update((sections) => sections.map((section) => ({ ...section, items: section.items.filter(isLeft) })));
      await this.saveLessonsOrder(this.recalculateOrderInLessons());
      await this.initPlan(this.planId);
    });
  }

  protected onSelectedLessonsChanged(lessons: Row[]): void {
    this.selectedLessons.set(lessons);
  }

  protected onUnselectAll(): void {
    this.selectedLessons.set([]);
  }

  // The course itself

  protected onPlanEdit(): Promise<void> {
    return this.attempt(async () => {
      // Kept from before the dialog. `init` replaces the selected course, but the comparison at
      // the end needs the former state.
      const plan = this.selectedPlan();
      const changed = plan && (await this.flows.showPlanUpsert(plan, this.isPublisherOnlyPermission()));
      if (!changed) return;
      // The people of usual groups get their course after the answer.
      const enrolled$ = recordsWritten$.pipe(first((name) => name === 'plans'));
      // Listens before the course is read again, so a notice that arrives during the reading is
      // not missed. `first` ends the subscription after one notice for `plans`.
      if (changed[1].autoAssignmentGroups?.length) this.addSubscription(enrolled$, () => this.countLearners());
      await this.init();
      // Only when a course that was explicitly inactive has become active, not after each change
      // of an active one.
      if (plan.isActive === false && changed[1].isActive) await this.flows.tellSwitchedOn(changed[1], plan);
    });
  }

  protected onManagePermissions(): Promise<void> {
    return this.attempt(async () => {
      const plan = this.selectedPlan();
      const options = { defaultRole: 'publishers', creatorRef: plan?._acl?.creator } as const;
      if (!plan || !(await this.sharing.share('plans', plan, options))) return;
      const message = this.translate.get('SAVESUCCESSFUL', { type: this.translate.get('COURSE') });
      void this.dialog.toast({ ...TOLD, message, duration: 2000, showCloseButton: false });
      // Sharing may have changed the rights, also those of this user, so the course is read again
      // and everything that depends on them is computed anew.
      await this.init();
    });
  }

  protected onTranslateClicked(): Promise<void> {
    return this.attempt(async () => {
      await this.utils.showCourseTranslator(this.planId, this.isPublisherOnlyPermission());
      await this.utils.syncTranslations();
      await this.initPlan(this.planId);
    });
  }

  protected onShowCode(): Promise<void> {
    return this.attempt(() => this.utils.showEntityQRCode(this.selectedPlan() as Plan, 'plan', this.title()));
  }

  protected onPreview(): Promise<void> {
    return this.attempt(async () => {
      // Loaded only when a preview is opened, so the page itself starts without the code of the
      // preview.
      const { PlanPreviewPageComponent: component } = await import('./plan-preview.page');
      const lessons = this.sections().flatMap(({ items }) => items.map(storedOf));
      // The points are added up from the lessons on the page, so they fit the lessons that the
      // preview shows.
      const plan = { ...this.selectedPlan(), availablePoints: this.points() };
      const look = { cssClass: 'fullscreen', enterAnimation: 'fadeEnterAnimation', leaveAnimation: 'fadeLeaveAnimation' };
      await this.dialog.modal({ component, data: { plan, lessons }, ...look });
    });
  }

  private getSelectedPlanPeriod(): string {
    const { timeConstraintMode, availableAfter = 0, availableFor = 0, availableFrom, availableTo } = this.selectedPlan() ?? {};
    const days = (count: number): string =>
      `${count} ${this.translate.get(count > 1 ? 'ZUVEXADAYS' : 'ZUVEXADAY').toLowerCase()}`;
    if (timeConstraintMode === 'timeperiod') {
      // With a wait of 3 and a length of 10 days, the text names the start after 3 days, a dash
      // and the duration of 10 days. Without a wait, it only names the duration.
      const wait = availableAfter ? `${this.translate.get('STARTAFTER')} ${days(availableAfter)} - ` : '';
      return `${wait}${this.translate.get('DURATION')} ${days(availableFor)}`;
    }
    if (timeConstraintMode !== 'calendar') return '-';
    // A missing date is left out before joining, so a course with only a start or only an end
    // shows that one date without a dash.
    return [availableFrom, availableTo].flatMap((date) => (date ? formatDate(dayOf(date), 'L') : [])).join(' - ');
  }

  protected goToCourses(): void {
    const plan = this.selectedPlan();
    // Sent before the course is cleared below, because afterwards there would be nothing left to
    // send.
    if (plan) this.learningUtils.planUpdated$.emit(plan);
    // Makes readings that are still running drop their answers, so they cannot fill the page again
    // after it was left.
    this.planId = '';
    this.selectedPlan.set(undefined);
    this.sections.set([]);
    this.onUnselectAll();
    this.isInit.set(false);
    void this.router.navigateByUrl('/menu/coursesmanager');
  }

  /**
   * Templates only reach members of the class, not imported functions.
   */
  protected readonly translateStoredText = translateStoredText;

  /**
   * The frame around the user's actions. They may switch the loading sign on and simply return
   * early or throw, because it is switched off here in each case.
   */
  private async attempt(work: () => unknown): Promise<void> {
    try {
      await work();
    } catch (error) {
      // Already switched off here, since `finally` only runs after the error has been shown and
      // the course has been read again.
      this.utils.loading$.emit(false);
      await this.utils.showGenericError(error);
      // Some of the changes may have been stored.
      await this.initPlan(this.planId).catch(() => false);
    } finally {
      this.utils.loading$.emit(false);
    }
  }
}

/** Without the parts that only the list needs. */
const storedOf = ({ columns: _, note: __, ...lesson }: Row): LessonDescription => lesson as LessonDescription;
