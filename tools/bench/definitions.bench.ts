/** How long the form creator works after each change of a large form. */
import { linkConditionalFields, removeConditionLinks } from '../../src/models/form-definition/condition-links';
import type { FormSlide } from '../../src/models/form-definition/definition';
import type { Compare } from './compare';

const OPTIONS = ['Yes', 'Partly', 'No'];
/**
 * One run may be too short to time well. Both sides repeat equally often, so the ratio stays the
 * same.
 */
const TIMES = 50;

/** 300 questions on 10 pages; every third depends on the question above it or on one of an earlier page. */
const slides = Array.from({ length: 10 }, (_, page) => ({
  _id: `page${page}`,
  title: `Page ${page + 1}`,
  items: Array.from({ length: 30 }, (_, index) => {
    const number = page * 30 + index;
    // Question 7 is odd and refers to `field6` right above it; question 40 is even and refers to
    // `field20`, one page earlier. The field comes before its question in each of the 100
    // conditions: only 0 would name itself, and it gets none.
    const name = `field${number % 2 ? number - 1 : number >> 1}`;
    const field = { name, title: `Question ${number}`, type: 'selectbuttons', values: OPTIONS };
    return {
      name: `field${number}`,
      title: `Question ${number + 1}`,
      description: 'Look at the whole shelf before you answer.',
      type: 'selectbuttons',
      category: 'mostused',
      icon: 'buttons-single-choice',
      required: true,
      values: OPTIONS,
      opValues: [OPTIONS],
      ...(number % 3 === 1 && {
        condition: [{ _id: `condition${number}`, type: 'field', operator: 'in', field, values: ['Yes'] }],
      }),
    };
  }),
})) as FormSlide[];

/**
 * The returned function answers nothing, so `compare` takes its running time.
 */
const repeat = (run: () => unknown) => () => {
  for (let time = 0; time < TIMES; time++) run();
};

export default async function (compare: Compare): Promise<void> {
  // The reference copies pages of its own, so its work stays the same even if linking should
  // change `slides`.
  const copy = structuredClone(slides);
  await compare(
    'Links of 300 fields and 100 conditions, against one copy of the pages',
    repeat(() => linkConditionalFields(removeConditionLinks(slides))),
    repeat(() => structuredClone(copy)),
    { atMost: 1 },
  );
}
