/*
 * Registers the learning area with the shell: its flows, pages, record openers, scan codes, host
 * requests and home widget. Each flow group pairs a dynamic import with the method names it
 * offers, so the classes behind them are imported only through those functions. The feature
 * spreads the six groups into one `flows` object, and its other entries call the methods on
 * `utils` without importing the classes. The declaration at the end adds the same groups to the
 * `Flows` interface for the compiler. A new group therefore has to be entered in both places.
 */
import { runtime } from '@core/platform/runtime';
import type { NotificationData } from '@core/services/push.service';
import type { CourseRatingRequest } from './course.flows';
import { type Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./course.flows').then((m) => m.CourseFlows),
  'showCourseDetail', 'showPlan', 'showCourseById', 'showPlanById', 'showCourseCategoryDetail', 'selfAssignPlanAndOrShowCourse',
  'rateCourse', 'showUserBadges', 'showBadgeDetail',
);

// prettier-ignore
const people = {
  ...flowsOf(
    () => import('./people/enrolment.flows').then((m) => m.EnrolmentFlows),
    'assignCourses', 'assignCoursesFromCreateButtonHandler',
  ),
  ...flowsOf(() => import('./people/invitation.flows').then((m) => m.InvitationFlows), 'inviteUsers'),
  ...flowsOf(
    () => import('./people/late-learner.flows').then((m) => m.LateLearnerFlows),
    'showSendNotificationLateUsers', 'notifyLateUsersUseServerTranslation', 'onNotifyUsers', 'onUsersActions',
    'remindLateLearners',
  ),
};

/**
 * Counting and sending come from separate modules. The count can be asked for without importing
 * the keeper, which brings in the download, dialog and broker services.
 */
const keeping = {
  ...flowsOf(() => import('./lessons/waiting-lessons').then((m) => m.WaitingLessons), 'countWaitingLessons'),
  ...flowsOf(() => import('./lessons/course-keeper').then((m) => m.CourseKeeper), 'sendWaitingLessons'),
};

// prettier-ignore
const contest = flowsOf(
  () => import('./battles/battle.flows').then((m) => m.BattleFlows),
  'playBattle', 'showBattleLessonForm', 'showCreateBattleForm', 'showBattles',
);

const learners = flowsOf(() => import('./points/learner.flows').then((m) => m.LearnerFlows), 'showUserCourses');

// prettier-ignore
const packages = flowsOf(
  () => import('./plans/scorm.flows').then((m) => m.ScormFlows),
  'findScormAttempts', 'beginScorm', 'resumeScorm', 'previewScorm', 'readScormAttempt', 'readScormAnswers',
);

/**
 * The first parameter of a SCORM flow, read from the flow's own signature, so the host requests
 * below follow when that signature changes. A name that is not in `packages` does not compile.
 */
type Asked<Name extends keyof typeof packages> = Parameters<FlowsIn<typeof packages>[Name]>[0];
/**
 * The type of one entry in the feature's `recordOpeners`. NonNullable takes away a possible
 * undefined, so that the entry type can be indexed.
 */
type Opener = NonNullable<Feature['recordOpeners']>[string];
/**
 * All that `open` uses of a record. Its other fields are ignored, and the flow gets just the id.
 */
interface WithId {
  _id: string;
}
/** Courses may have been deleted since something referred to them. Reading them like any other record tells the user so. */
const course: Opener = {
  open: (utils, { _id }: WithId) => utils.showCourseById(_id),
  // The second call is made only if the first resolves to null or undefined. Any other result,
  // even false, counts as opened and ends the matter.
  openById: async (utils, id) => (await utils.showCourseById(id)) ?? utils.showRecordById('courses', id),
};
const plan: Opener = {
  open: (utils, { _id }: WithId) => utils.showPlanById(_id),
  // The second argument is true only for a notice whose iconName is 'questions'. Without a notice
  // the comparison is with undefined and gives false. The fallback works as for courses, but reads
  // from 'plans'.
  openById: async (utils, id, notice) =>
    (await utils.showPlanById(id, (notice as NotificationData | undefined)?.iconName === 'questions')) ??
    utils.showRecordById('plans', id),
};
/** On the phone these pages open over the list, without addresses of their own. */
const onDesktop = [() => runtime.layout !== 'mobile'];
/**
 * Shared by the paths 'catalog' and 'coursecategory', which both show the same component.
 */
const catalogue = () => import('./courses/course-category.page').then((m) => m.CourseCategoryDetailPageComponent);

/** Learning: courses with lessons that users have to do or can choose. */
export const learningFeature: Feature = {
  flows: { ...flows, ...people, ...keeping, ...packages, ...contest, ...learners },
  frame: {
    unsentWork: {
      position: 2,
      message: 'SYNCINGCOURSES',
      // Not tied to a permission, unlike the home widget below.
      isForUser: () => true,
      count: (utils) => utils.countWaitingLessons(),
      // Rejects if a failure left attempts on the device, so the caller learns that work remains.
      // Lessons that the backend refused do not reject; the keeper tells the learner about them
      // itself.
      send: (utils, progress) => utils.sendWaitingLessons(progress),
    },
  },
  pages: [
    {
      path: 'courses',
      // This page has no `canMatch`, so its address also works in the mobile layout, where
      // 'course' and the editors do not match.
      loadComponent: () => import('./courses/trainings.page').then((m) => m.TrainingsPageComponent),
    },
    {
      path: 'course',
      canMatch: onDesktop,
      // When another course is opened, the page stays, but the learner must be asked whether he wants to leave his lesson.
      runGuardsAndResolvers: 'paramsOrQueryParamsChange',
      loadComponent: () => import('./courses/course.page').then((m) => m.CoursePageComponent),
    },
    {
      path: 'coursesmanager',
      canMatch: onDesktop,
      loadComponent: () => import('./plans/courses-manager.page').then((m) => m.CoursesManagerPageComponent),
    },
    {
      path: 'courseeditor',
      canMatch: onDesktop,
      loadComponent: () => import('./plans/plan-editor.page').then((m) => m.PlanEditorPageComponent),
    },
    { path: 'battles', loadComponent: () => import('./battles/battles.page').then((m) => m.BattlesPageComponent) },
    {
      path: 'leaderboard',
      loadComponent: () => import('./points/leaderboard.page').then((m) => m.LeaderboardPageComponent),
    },
    { path: 'analytics', loadComponent: () => import('./points/overview.page').then((m) => m.OverviewPageComponent) },
    { path: 'user/:id', canMatch: onDesktop, loadComponent: () => import('./points/user.page').then((m) => m.UserPageComponent) },
    { path: 'catalog', canMatch: onDesktop, loadComponent: catalogue },
    { path: 'coursecategory', canMatch: onDesktop, loadComponent: catalogue },
  ],
  recordOpeners: {
    courses: course,
    plans: plan,
    // Opens the editor of the course. Phones have none, so they show the course as learners see it.
    courseeditor: {
      // The id is that of a plan. Phones hand all further arguments on, so a notice still reaches
      // the opener of plans. Elsewhere the id 'p1' leads to the page 'courseeditor' with
      // planId=p1, a path that `onDesktop` keeps from matching on phones.
      openById: (utils, planId, ...more) =>
        runtime.layout === 'mobile'
          ? plan.openById?.(utils, planId, ...more)
          : utils.goTo$.emit({ path: 'courseeditor', queryParams: { planId } }),
    },
    battles: { openById: (utils, id) => utils.showBattles(id) },
    // Links that users send to each other. Opening one assigns the course to the user.
    course: { openById: (utils, id) => utils.selfAssignPlanAndOrShowCourse('course', id) },
    plan: { openById: (utils, id) => utils.selfAssignPlanAndOrShowCourse('plan', id) },
  },
  // The codes contain the same links. Scanning one assigns the course to the user.
  scanCodes: {
    // Both kinds pass on the whole scanned text, not an id cut out of it, with null as the first
    // argument.
    course: (utils, code) => utils.onProcessDeepLink(null, code),
    plan: (utils, code) => utils.onProcessDeepLink(null, code),
  },
  hostRequests: {
    'rate-course': (utils, request: CourseRatingRequest) => utils.rateCourse(request),
    'scorm-get-all-registrations': (utils, asked: Asked<'findScormAttempts'>) => utils.findScormAttempts(asked),
    'scorm-create-registration': (utils, asked: Asked<'beginScorm'>) => utils.beginScorm(asked),
    'scorm-get-launch-link': (utils, asked: Asked<'resumeScorm'>) => utils.resumeScorm(asked),
    'scorm-get-preview-link': (utils, asked: Asked<'previewScorm'>) => utils.previewScorm(asked),
    'scorm-get-registration': (utils, asked: Asked<'readScormAttempt'>) => utils.readScormAttempt(asked),
    'scorm-extract-and-transform-runtime-interactions': (utils, asked: Asked<'readScormAnswers'>) =>
      utils.readScormAnswers(asked),
  },
  homeWidgets: [
    {
      name: 'COURSES',
      icon: 'courses',
      position: 76,
      web: true,
      mobile: true,
      permissions: ['hasQuelm'],
      load: () => import('./home/courses-grid.component').then((m) => m.CoursesGridComponent),
    },
  ],
};

/**
 * Merges the flow methods into the shell's interface. It exists for the compiler only: a group
 * that is listed here but not spread into `flows` above would compile and yet not be registered.
 */
declare module '@shell/utils/flows' {
  // Two groups that declare the same name with incompatible types fail to compile here. The spread
  // in `flows` would let the later group win without a word.
  interface Flows
    extends
      FlowsIn<typeof flows>,
      FlowsIn<typeof people>,
      FlowsIn<typeof keeping>,
      FlowsIn<typeof packages>,
      FlowsIn<typeof contest>,
      FlowsIn<typeof learners> {}
}
