/** A form with 200 questions on one page: a walk past twenty places of a store, with ten questions at each. */
import type { CampaignPlan } from './campaign-plan';
import { type FieldPlan, when } from './form-fields';

// prettier-ignore
const PLACES = [
  'the entrance', 'the window', 'the tills', 'the baskets', 'the front table', 'aisle 1', 'aisle 2', 'aisle 3', 'aisle 4',
  'aisle 5', 'the end caps', 'the fresh counter', 'the fridges', 'the bakery', 'the gift corner', 'the fitting room',
  'the store room', 'the staff room', 'the delivery door', 'the car park',
];
const FAULTS = ['The paint comes off.', 'It is too dark.', 'Nobody had time for it yet.', 'Boxes stand in the way.'];
const TIMES = ['Between noon and two', 'On Saturdays', 'Right after opening', 'When the school is out'];
const STATES = ['Good', 'Could be better', 'Bad'];

/**
 * The position of the place goes into the names, from walk_0_0 to walk_19_9, which keeps them
 * unique on the single page.
 */
function questionsAt(place: string, at: number): FieldPlan[] {
  const named = (number: number, field: FieldPlan) => ({ name: `walk_${at}_${number}`, ...field });
  // Kept apart from the list because the conditions of questions 2 and 5 refer to it, as question
  // 8 does to isCrowded.
  const state = named(0, { title: `How does it look at ${place}?`, type: 'selectbuttons', values: STATES });
  // The formula of question 7 is put together from the titles of lamps and signs, so it follows
  // when a title changes.
  const lamps = named(3, { title: `Lamps that are broken at ${place}`, type: 'number', min: 0, max: 50, likely: [0, 4] });
  const signs = named(4, { title: `Signs that are missing at ${place}`, type: 'number', min: 0, max: 50, likely: [0, 6] });
  const isCrowded = named(6, {
    title: `Do customers wait at ${place}?`,
    type: 'selectbuttons',
    values: ['No', 'Sometimes', 'Often'],
  });
  // The order must match the numbers in the names, because required is set by position below.
  // Question 7 alternates: stars at place 0, a formula at place 1. The formula gets no demo
  // answer, which its odd position allows.
  const questions = [
    state,
    named(1, { title: `Who looks after ${place}?`, type: 'select', values: ['Morning shift', 'Late shift', 'Nobody yet'] }),
    named(2, {
      title: `What is wrong at ${place}?`,
      type: 'textarea',
      given: ({ dice }) => dice.pick(FAULTS),
      condition: [when(state, 'Could be better', 'Bad')],
    }),
    lamps,
    signs,
    named(5, {
      title: `What would help at ${place}?`,
      type: 'selectmulti',
      values: ['Paint', 'Light', 'Space', 'People'],
      condition: [when(state, 'Bad')],
    }),
    isCrowded,
    at % 2
      ? named(7, { title: `Parts to order for ${place}`, type: 'formula', formula: `${lamps.title} + ${signs.title}` })
      : named(7, { title: `How easy is it to find ${place}?`, type: 'starrating', max: 5 }),
    named(8, {
      title: `When do they wait at ${place}?`,
      type: 'text',
      given: ({ dice }) => dice.pick(TIMES),
      condition: [when(isCrowded, 'Sometimes', 'Often')],
    }),
    named(9, { title: `Has somebody cleaned ${place} today?`, type: 'toggle' }),
  ];
  // Set last, so it overrides any earlier value: questions 0, 2, 4, 6 and 8 are required, half of
  // each place.
  return questions.map((question, number) => ({ ...question, required: number % 2 === 0 }));
}

/**
 * flatMap hands over each place with its index, which makes twenty times ten questions in one flat
 * list.
 */
export const longSurvey: CampaignPlan = {
  title: 'The long walk through the store',
  text: 'Once a year we look at everything. Take an hour, and take somebody along.',
  icon: 'todos',
  colour: '#3aa76d',
  days: [-5, 25],
  progress: 0.4,
  stores: 12,
  pages: { 'The whole store': PLACES.flatMap(questionsAt) },
};
