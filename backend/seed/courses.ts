/** Courses with their lessons, and how far everybody is in them. */
import type { EntityBase } from '@contract/wire';
import { type PlayedLesson, mostPoints } from '@forms/rules/lesson-outcome';
import { questionsOf } from '@helpers/conditions/quiz-answers';
import type { FormDefinition, FormField } from '@models/form-definition/definition';
import { stableId, stableUuid } from '../database/ids';
import type { Seed, SeedContext } from '../backend';
import { courseIdOf, dueDateOf, progressOf, resultIdOf } from '../features/learning/courses';
import { fileAddress } from '../media/addresses';
import { Dice } from './dice';
import { type DrawingKind, drawingName } from './drawings/drawing-names';
import { shelfFilm } from './forms/films';
import { inForm, type FieldPlan } from './forms/form-fields';
import { choose, serviceQuiz } from './forms/service-quiz';
import { translated } from './forms/translated';
import { learnersOf } from './learning';
import { organisationOf } from './organisation';
import { BADGES, CATEGORIES, COMPETENCIES, COURSES, type CourseText } from './texts/courses';
import { daysAgo, daysFrom } from './times';

/** The edition for stores has only so many courses: learning is a small part of it. */
const IN_STORES = 7;
const PICTURES: DrawingKind[] = ['team', 'shelf', 'display', 'storefront', 'spotlight', 'delivery'];
/** In these courses, each lesson opens when the one before is done. */
const JOURNEYS = [0, 4, 8];

/**
 * The order of the steps matters. Plans need the ids of their lessons, and translateCourse changes
 * one plan and its list of lessons in place, so it has to run before the enrolments and the result
 * are made from them.
 */
export const seed: Seed = (context) => {
  const texts = context.tenant.edition === 'quelm' ? COURSES : COURSES.slice(0, IN_STORES);
  const lessons = texts.map((text, number) => lessonsOf(context, text, number));
  const plans = texts.map((text, number) => planOf(context, text, number, lessons[number]!));
  const translations = translateCourse(context, plans[TRANSLATED]!, lessons[TRANSLATED]!);
  const taken = enrolmentsOf(context, plans, lessons);
  // Each plan starts with an empty list, so a course that nobody takes still gets a list of users,
  // and the lookup in the loop below finds an entry for every enrolment.
  const learners = new Map(plans.map(({ _id }) => [_id, [] as string[]]));
  for (const { planRef, ownerRef } of taken.courses) learners.get(String(planRef))!.push(String(ownerRef));
  return {
    coursecategories: CATEGORIES.map(([title, icon], number) => ({
      _id: id(context, 'category', number),
      title,
      icon,
      order: number,
      ...openTo(context),
    })),
    badges: BADGES.map(([title, icon, color], number) => ({
      _id: id(context, 'badge', number),
      title,
      icon,
      color,
      _acl: openTo(context)._acl,
    })),
    plans: plans.map((plan) => ({ ...plan, users: { list: learners.get(plan._id)!, groups: [] } })),
    missiondescriptions: lessons.flat(),
    translations,
    ...taken,
  };
};

/** Head office has translated this course. */
const TRANSLATED = 1;

/** Translates a course, which is a form whose pages are its sections. Puts keys in the places of its texts and answers these. */
function translateCourse(context: SeedContext, plan: EntityBase, lessons: EntityBase[]): EntityBase[] {
  // The sections are presented as slides without items, and the description as the form's text, so
  // that the helper for forms can handle a course. The results are copied back to the plan by
  // position, so sections and slides must keep the same order.
  const sections = plan['sections'] as { uid: string; title: string }[];
  const { _id, title, description, group, _acl, _ect } = plan;
  const slides = sections.map((section) => ({ _id: section.uid, title: section.title, items: [] }));
  const course = translated(context, { _id, title, text: description, group, _acl, _ect, slides } as EntityBase);
  const { form } = course;
  const titles = (form['slides'] as { title: string }[]).map((slide) => slide.title);
  const named = sections.map((section, at) => ({ ...section, title: titles[at]! }));
  // Changes the plan that the caller holds; nothing is returned for it. Its sections keep their
  // uid and order and only get new titles.
  Object.assign(plan, { title: form['title'], description: form['text'], sections: named, languages: ['fr'] });
  // Replaces each lesson in the caller's array while collecting its texts. A lesson holds a copy
  // of its section's title, so that copy is taken from the translated section with the same uid;
  // otherwise plan and lesson would differ.
  const ofLessons = lessons.flatMap((lesson, at) => {
    const own = translated(context, lesson);
    const section = named.find(({ uid }) => uid === lesson['sectionUid'])?.title;
    lessons[at] = { ...own.form, section };
    return own.texts;
  });
  return [...course.texts, ...ofLessons];
}

/**
 * Sections, badges and categories are referred to from several places that each work out the id
 * anew. Kind and numbers must therefore be the same wherever one thing is meant.
 */
const id = (context: SeedContext, kind: string, ...words: number[]): string => context.id(`learning-${kind}`, ...words);

/**
 * Everybody in the company may read and the office group may write. The result is spread into
 * records, so a field that is set after it wins; badges take only the access part.
 */
function openTo(context: SeedContext) {
  const { companyGroupId, officeGroupId, signIns } = organisationOf(context);
  return {
    group: [companyGroupId],
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: signIns.office._id },
  };
}

/** When some courses can be taken; all others are always open. */
const windowsOf = ({ today }: SeedContext): Record<number, object> => ({
  1: { timeConstraintMode: 'timeperiod', availableAfter: 0, availableFor: 21 },
  3: { timeConstraintMode: 'timeperiod', availableAfter: 0, availableFor: 45 },
  5: { timeConstraintMode: 'calendar', availableFrom: daysFrom(today, -30, 0), availableTo: daysFrom(today, 12, 0) },
  6: { timeConstraintMode: 'timeperiod', availableAfter: 3, availableFor: 30 },
  10: { timeConstraintMode: 'timeperiod', availableAfter: 5, availableFor: 14 },
});
/** These have the tags by which those who lead a region find the courses that are meant for its people. All others are for everybody. */
const FOR_REGIONS = [3, 5, 10];

/**
 * Takes the finished lessons because it stores their ids in order. A course that has no entry in
 * windowsOf spreads undefined, which adds no fields, and so has no time limit.
 */
function planOf(context: SeedContext, text: CourseText, number: number, lessons: EntityBase[]): EntityBase {
  const { tenant, today } = context;
  const { title, description, age, color, category } = text;
  const picture = drawingName(PICTURES[number % PICTURES.length]!, color.slice(1), `course${number}`);
  // The course is as old as its text says. Random enrolments are kept at least one day younger
  // than this, so that nobody joins before the course exists.
  const _ect = daysAgo(today, age, 10);
  return {
    _id: context.id('course', number),
    title,
    description,
    color,
    isActive: true,
    isDiscoverable: true,
    isRatingEnabled: true,
    enableJourney: JOURNEYS.includes(number),
    enableQuestions: true,
    isFeatured: [2, 6, 9, 13].includes(number),
    coursecategoryRef: id(context, 'category', category),
    background: { _downloadURL: fileAddress(tenant._id, `${picture}.jpg`), _filename: `${title}.jpg` },
    competency: { title: COMPETENCIES[number] },
    sections: sectionsOf(context, number),
    missiondescriptionsRef: lessons.map(({ _id }) => _id),
    ...windowsOf(context)[number],
    ...(FOR_REGIONS.includes(number) && { tags: organisationOf(context).regions.map((region) => `Region: ${region}`) }),
    ownerRef: organisationOf(context).signIns.office._id,
    language: 'all',
    baseLanguage: 'en',
    ...openTo(context),
    _ect,
    _lmt: _ect,
  };
}

const SECTIONS = ['To begin with', 'In the store'];
/**
 * Called for the plan and again for its lessons. Both get the same uids because these depend only
 * on the course number and the position, so reordering SECTIONS changes which uid belongs to which
 * title.
 */
const sectionsOf = (context: SeedContext, number: number) =>
  SECTIONS.map((title, order) => ({ uid: id(context, 'section', number, order), title, order }));

/** Each kind of lesson, with its points and minutes. */
type Kind = [lessonType: string, points: number, duration: number, settings?: object];
/**
 * Kinds without minValue are not quizzes for the code below: triesOf gives them no failed try and
 * attemptOf stores no answers for them.
 */
const READ: Kind = ['document', 10, 3];
const WATCH: Kind = ['video', 10, 2];
const QUIZ: Kind = ['quizz', 30, 4, { minValue: 2, showAnswers: true }];
/** The fourth lesson is of another kind in each course. */
const FOURTH: Kind[] = [
  QUIZ,
  ['timedquizz', 30, 2, { minValue: 2, timerEnabled: true }],
  ['confidencequiz', 30, 4, { minValue: 2, showAnswers: true, pointsPerQuestion: 10 }],
];
const LAST: Kind = ['quizz', 40, 6, { minValue: 4, showAnswers: true }];

/**
 * Builds up to five lessons from the facts of one course. With five facts, the reading has pages
 * of 3 and 2, the first quiz asks the first 3, the fourth lesson asks the other 2, and the last
 * one asks all 5. Each question has a page of its own, which enrolmentsOf relies on when it counts
 * slides as questions.
 */
export function lessonsOf(context: SeedContext, text: CourseText, number: number): EntityBase[] {
  const { tenant, today } = context;
  const sections = sectionsOf(context, number);
  const questions = text.facts.map((_, at) => questionOf(text, at));
  const contents: [Kind, FieldPlan[][]][] = [
    [
      READ,
      [text.facts.slice(0, 3), text.facts.slice(3)].flatMap((facts, at) => (facts.length ? [[pageOf(text, facts, at)]] : [])),
    ],
    [QUIZ, questions.slice(0, 3).map((question) => [question])],
    [WATCH, [[{ title: text.lessons[2] ?? '', type: 'videoplayer', required: true, ...shelfFilm(tenant._id) }]]],
    [FOURTH[number % FOURTH.length]!, questions.slice(3).map((question) => [question])],
    // The first course shows every kind of question.
    [LAST, number ? questions.map((question) => [question]) : serviceQuiz(context).pages['Questions']!.map((field) => [field])],
  ];
  // A course with fewer titles gets only the first lessons. Since the badge hangs on the fifth
  // place of the full list, such a course gives no badge.
  return contents.slice(0, text.lessons.length).map(([[lessonType, points, duration, settings], pages], at) => {
    // The first two lessons go into the first section and the others into the second. The fourth
    // lesson has order 4 but orderInSection 1, as the latter starts again from 0.
    const section = sections[at < 2 ? 0 : 1]!;
    const lesson = id(context, 'lesson', number, at);
    // The names of fields come from lesson, page and place. Stored attempts use these names as
    // keys, so moving a question gives it another name.
    const slides = pages.map((fields, page) => ({
      _id: `${lesson}-${page}`,
      title: '',
      items: fields.map((field, place) => inForm({ ...field, name: stableUuid(`${lesson}/${page}/${place}`) })),
    }));
    const _ect = daysAgo(today, text.age, 10);
    // The points are worked out from the slides and settings, so the slides have to be ready
    // first. The plain points of the kind are only an input to this.
    return {
      _id: lesson,
      type: 'lesson',
      title: text.lessons[at]!,
      lessonType,
      duration,
      ...settings,
      points: mostPoints({ lessonType, points, ...settings, slides: slides as PlayedLesson['slides'] }),
      slides,
      plansRef: [context.id('course', number)],
      order: at + 1,
      orderInSection: at < 2 ? at : at - 2,
      sectionUid: section.uid,
      section: section.title,
      color: text.color,
      language: 'all',
      baseLanguage: 'en',
      ...(at === contents.length - 1 && number < BADGES.length && { badgeRef: id(context, 'badge', number) }),
      ownerRef: organisationOf(context).signIns.office._id,
      ...openTo(context),
      _ect,
      _lmt: _ect,
    };
  });
}

/** A page to read, as the editor of texts stores it. */
const pageOf = ({ lessons }: CourseText, facts: CourseText['facts'], page: number): FieldPlan => ({
  title: page ? 'And then' : lessons[0],
  type: 'information',
  value: [
    ...facts.map(
      ([question, right, , , why]) =>
        `<p><strong>${question}</strong></p><ul><li>${right}</li><li>${why.replaceAll('\n', '<br>')}</li></ul>`,
    ),
    '<p>More at www.small-lessons.example/shops.</p>',
  ].join(''),
});

/** A question whose right answer stands in another place each time. */
function questionOf({ facts }: CourseText, at: number): FieldPlan {
  const [title, right, wrong, also, explanation] = facts[at]!;
  // Turns the three places by one for each question: 0, 1, 2 for the first, 1, 2, 0 for the
  // second, 2, 0, 1 for the third, then from the start again.
  const order = [0, 1, 2].map((place) => (place + at) % 3);
  return { title, explanation, required: true, type: 'select', ...choose([right], [wrong, also], order) };
}

/**
 * How the seller who can sign in stands in a course: days since the enrolment, lessons passed, and whether somebody else chose it for him.
 */
interface Standing {
  days: number;
  /**
   * From 0 to 5, counted from the first lesson without gaps. Only 5 lets a rating be stored.
   */
  passed: number;
  /**
   * When true, the enrolment names the learner as its creator; when false or absent, it names the
   * office sign-in.
   */
  isChosen?: boolean;
  rating?: number;
}
/**
 * The inner keys are positions in COURSES. A course that is not listed is one the seller has not
 * joined, whatever the dice say.
 */
const OF_SELLER: Record<SeedContext['tenant']['edition'], Record<number, Standing>> = {
  tolvarin: { 0: { days: 80, passed: 5, rating: 5 }, 1: { days: 24, passed: 2 }, 3: { days: 12, passed: 1 } },
  quelm: {
    0: { days: 120, passed: 5, rating: 4 },
    1: { days: 24, passed: 2 },
    3: { days: 12, passed: 1 },
    4: { days: 6, passed: 3 },
    7: { days: 40, passed: 5 },
    9: { days: 9, passed: 0, isChosen: true },
    10: { days: 1, passed: 0 },
  },
};

/** Some people do not pass a quiz at once, and have had one right answer so far. */
const triesOf = (next: EntityBase | undefined, courseRef: string): 0 | 1 =>
  next?.['minValue'] !== undefined && new Dice(`${courseRef}/tries`).roll() < 0.5 ? 1 : 0;

/**
 * Makes three linked sets of records: enrolments, results of lessons, and the answers behind the
 * results of one course. In the edition for stores, only learners of the first region take part.
 */
function enrolmentsOf(context: SeedContext, plans: EntityBase[], lessons: EntityBase[][]) {
  const { tenant, today } = context;
  const { signIns, regions } = organisationOf(context);
  const isLearning = tenant.edition === 'quelm';
  const learners = learnersOf(context).filter(({ region }) => isLearning || region === regions[0]);
  // One Dice serves all learners and courses in turn, so a roll added, removed or moved changes
  // what comes out for those after it.
  const dice = new Dice(`${tenant.domain}/courses`);
  const [courses, results, attempts]: [EntityBase[], EntityBase[], EntityBase[]] = [[], [], []];
  for (const learner of learners) {
    const own = learner === signIns.seller ? OF_SELLER[tenant.edition] : undefined;
    plans.forEach((plan, number) => {
      const { age, lessons: all } = COURSES[number]!;
      // The figures below assume five lessons, so shorter courses get no enrolments.
      if (all.length < 5) return;
      const isTaken = dice.roll() < 0.46;
      // Drawn even if it is not used. The upper limit of 5.99 is rounded down, which gives 0 to 5
      // passed lessons with nearly equal chances.
      const some: Standing = {
        days: Math.round(dice.between(0, Math.min(age - 1, 200))),
        passed: Math.floor(dice.between(0, 5.99)),
        isChosen: dice.roll() < 0.3,
        ...(dice.roll() < 0.5 && { rating: dice.pick([3, 4, 4, 5, 5]) }),
      };
      const standing = own ? own[number] : isTaken ? some : undefined;
      if (!standing) return;
      const { days, isChosen, rating } = standing;
      // Nobody learns before the course has opened for him.
      const passed = days < Number(plan['availableAfter'] ?? 0) ? 0 : standing.passed;
      // Made from course and learner, so there is one enrolment for each pair. The ids of results
      // build on it, and those of attempts build on the results.
      const courseRef = courseIdOf(plan._id, learner._id);
      const assignmentDate = daysAgo(today, days, 9);
      const creatorRef = isChosen ? learner._id : signIns.office._id;
      const shared = {
        ownerRef: learner._id,
        planRef: plan._id,
        group: plan.group,
        _acl: { groups: { r: [], w: [] }, creator: creatorRef },
      };
      // The lesson at index "passed" is the next one. After all five it is undefined, which
      // triesOf answers with 0. The seller has no failed tries, so his figures stay as listed.
      const tries = own ? 0 : triesOf(lessons[number]![passed], courseRef);
      // With 2 passed and 1 try there are three results: the first two are validated, and the
      // third is not.
      const done = lessons[number]!.slice(0, passed + tries).map((lesson, at) => {
        const full = Number(lesson['points']);
        const validated = at < passed;
        const questions = (lesson['slides'] as unknown[]).length;
        // A failed quiz has one right answer: with 3 questions and 30 points, that is a third of
        // the score and 10 points. Lessons worth 10 points are passed in full, and other passed
        // lessons draw a share of at least 0.7.
        const share = !validated ? 1 / questions : full === 10 ? 1 : dice.pick([0.7, 0.8, 1, 1]);
        // Spreads the results evenly between the enrolment and today. After 24 days, the first
        // lesson was done 20 days ago and the second 16 days ago. In short enrolments several fall
        // on one day, where the later hour keeps them in order, after the enrolment at 9.
        const finishedDate = daysAgo(today, Math.max(0, Math.round(days * (1 - (at + 1) / 6))), 10 + at);
        return {
          _id: resultIdOf(courseRef, lesson._id),
          type: 'lesson',
          descriptionRef: lesson._id,
          courseRef,
          ...shared,
          status: 'finished',
          validated,
          points: Math.round(full * share),
          finishedDate,
          score: { value: 100 * share, isPercentage: true, completed: questions },
          actualDuration: Math.round(dice.between(40, 200)),
          ...(validated && lesson['badgeRef'] !== undefined && { badges: [lesson['badgeRef']] }),
          _ect: finishedDate,
          _lmt: finishedDate,
        } as EntityBase;
      });
      results.push(...done);
      // Enough to see which questions are hard.
      if (number === TRANSLATED) attempts.push(...done.flatMap((result, at) => attemptOf(lessons[number]![at]!, result)));
      const dueDate = dueDateOf(plan, assignmentDate);
      // Progress is worked out from the results just made, failed tries included, so they have to
      // exist first. The last change is that of the latest result, or the enrolment itself if
      // there is none.
      courses.push({
        _id: courseRef,
        ...shared,
        creatorRef,
        assignmentDate,
        ...(dueDate && { dueDate }),
        ...progressOf(plan, done),
        ...(passed === 5 && rating && { rating }),
        _ect: assignmentDate,
        _lmt: done.at(-1)?._lmt ?? assignmentDate,
      });
    });
  }
  // The caller spreads this object into the seed, so the names of its properties are those under
  // which the records are handed over.
  return { courses, lessons: results, lessondatas: attempts };
}

/** The answers that have led to a result in a quiz. */
function attemptOf({ minValue, slides }: EntityBase, result: EntityBase): EntityBase[] {
  if (minValue === undefined) return [];
  const { descriptionRef, ownerRef, score, planRef, courseRef, points, validated, actualDuration, finishedDate, _ect, _lmt } =
    result;
  const questions = questionsOf<FormField>(slides as FormDefinition['slides']);
  // Turns the percentage back into whole answers: 70 with 3 questions gives 2.1, so 2 are right.
  const right = Math.round(((score as { value: number }).value / 100) * questions.length);
  // Takes a number from the start of the result's id, so that different people miss different
  // questions while the same result gives the same answers each time. The id has to begin with
  // hexadecimal digits.
  const first = parseInt(result._id.slice(0, 4), 16);
  // Exactly "right" questions come out as valid, because neighbouring numbers give different
  // remainders. With first 4, right 2 and 3 questions, the remainders are 1, 2 and 0, so the
  // second is wrong. The value is then the first option that is, or is not, among the right
  // answers.
  const answers = questions.map(({ name, title, type, explanation, answer = [], values = [] }, at) => {
    const fieldValidity = (first + at) % questions.length < right;
    const value = (values as string[]).find((text) => (answer as string[]).includes(text) === fieldValidity);
    return [name, { value, fieldType: type, fieldTitle: title, answer, explanation, fieldValidity }];
  });
  // The answers are spread first, so the fixed fields win if a question ever had the same name.
  // The id depends only on the result, which gives one attempt for each.
  return [
    {
      ...Object.fromEntries(answers),
      _id: stableId('attempt', result._id),
      missiondescriptionRef: descriptionRef,
      userRef: ownerRef,
      ownerRef,
      planRef,
      courseRef,
      score,
      points,
      validated,
      actualDuration,
      finishedDate,
      _ect,
      _lmt,
      _acl: { groups: { r: [], w: [] }, creator: ownerRef as string },
    },
  ];
}
