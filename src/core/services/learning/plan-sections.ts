/** The lessons of a plan as its editor shows them: in sections, each with its place. */
import { generateUniqueId } from '@helpers/ids';
import type { Plan } from '@models/plan.model';
import type { LessonDescription } from './lesson-descriptions.service';

export type PlanSection = NonNullable<Plan['sections']>[number];

export interface DisplaySection<Item extends LessonDescription = LessonDescription> extends PlanSection {
  items: Item[];
}

export interface JoinedPlan<Item extends LessonDescription> {
  sections: DisplaySection<Item>[];
  /** Sections that were missing in the plan and have to be added. */
  added: PlanSection[];
  /** Lessons that were put into a section by its title, and have to be saved. */
  moved: Item[];
}

const placeOf = ({ order }: LessonDescription): number => order ?? 0;

export function joinLessons<Item extends LessonDescription>(plan: Plan, lessons: readonly Item[]): JoinedPlan<Item> {
  const sections: DisplaySection<Item>[] = (plan.sections ?? []).map((section) => ({ ...section, items: [] }));
  const [added, moved]: [PlanSection[], Item[]] = [[], []];
  for (const lesson of lessons) {
    let section = sections.find(({ uid }) => uid === lesson.sectionUid);
    if (!section) {
      const title = lesson.section || 'default';
      section = sections.find((other) => other.title === title);
      if (!section) {
        const made = { uid: generateUniqueId(), title, order: sections.length };
        added.push(made);
        sections.push((section = { ...made, items: [] }));
      }
      lesson.sectionUid = section.uid;
      // A lesson of several courses keeps the section that it has in another one.
      if ((lesson.plansRef?.length ?? 0) < 2) moved.push(lesson);
    }
    section.items.push(lesson);
  }
  for (const { items } of sections) items.sort((one, other) => placeOf(one) - placeOf(other));
  return { sections, added, moved };
}

type Place = Pick<LessonDescription, '_id' | 'order' | 'orderInSection' | 'sectionUid' | 'section'>;

/**
 * Numbers the lessons through all sections and writes the new places into them; lessons of several courses keep theirs.
 * Answers the places that have changed.
 */
export function renumbered(sections: readonly DisplaySection[]): Place[] {
  const changed: Place[] = [];
  let order = 0;
  for (const { uid: sectionUid, title: section, items } of sections) {
    for (const [orderInSection, lesson] of items.entries()) {
      order++;
      // Its section in the other courses would be lost.
      if ((lesson.plansRef?.length ?? 0) > 1) continue;
      if (lesson.order === order && lesson.orderInSection === orderInSection && lesson.sectionUid === sectionUid) continue;
      const place = { order, orderInSection, sectionUid, section };
      Object.assign(lesson, place);
      changed.push({ _id: lesson._id, ...place });
    }
  }
  return changed;
}
