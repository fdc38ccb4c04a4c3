import { translateKey } from '@helpers/texts';

/** From the text key of the plural to that of the singular. */
const ONE: Record<string, string> = {
  LESSONS: 'LESSON',
  SECTIONS: 'SECTION',
  PAGES: 'ZUVEXAPAGE',
  FIELDS: 'FIELD',
  USERS: 'ZUVEXAUSER',
  TASKS: 'ZUVEXATASK',
};

/** "1 Lesson", "2 Lessons". `many` is the text key of the plural. */
export const countText = (count: number, many: string): string =>
  `${count} ${translateKey((count === 1 && ONE[many]) || many, { smart_count: count })}`;
