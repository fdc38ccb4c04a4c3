/** An audit of six pages. Each answer is satisfactory, unsatisfactory or does not apply; its colour says the same. */
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import type { CampaignPlan } from './campaign-plan';
import { type FieldPlan, photos, text, when } from './form-fields';
import { isWeak } from '../figures';
import type { Store } from '../organisation';
import { scoringOf } from './scored';

/**
 * The name is demanded here because `scoringOf` files the points of a field under it.
 */
type Named = FieldPlan & { name: string };

/**
 * This list and the two below belong together by position: “No” is the second answer, red and
 * unsatisfactory. `pointsOf` relies on the same order, so a new or moved answer has to be changed
 * in all four places.
 */
const ANSWERS = ['Yes', 'No', 'Not applicable'];
const COLOURS = ['#3aa76d', '#d44333', '#807f83'];
const TYPES = ['satisfactory', 'unsatisfactory', 'nonapplicable'];
const legend = (marks: string[]) => ANSWERS.map((key, index) => ({ key, value: marks[index]! }));

/** The questions of each page. One that counts double ends with an exclamation mark. */
// prettier-ignore
const POINTS: Record<string, string[]> = {
  Welcome: ['Is the door clean and open?', 'Is somebody at the entrance within a minute?', 'Are the baskets dry?', 'Does the music suit the hour?'],
  Shelves: ['Are all shelves full at eye level?', 'Does every product have its label?!', 'Are the fronts turned to the aisle?', 'Is everything within its date?!'],
  Freshness: ['Are the fridges below 5 °C?!', 'Is the temperature written down?', 'Is the bread from today?'],
  Tills: ['Are all tills staffed at noon?', 'Is there change in each till?', 'Are the bags where they belong?'],
  Safety: ['Are all exits free?!', 'Does the emergency light work?!', 'Is the first-aid box complete?', 'Are the ladders checked?'],
  Team: ['Does everybody wear a name badge?', 'Is the plan for next week up?', 'Was there a briefing this morning?'],
};

/**
 * The second title under Shelves becomes audit_shelves_1, loses its exclamation mark and weighs 10
 * instead of 5. Names depend on page and position, so moving a title gives it another name.
 */
const questions: Record<string, Named[]> = Object.fromEntries(
  Object.entries(POINTS).map(([page, titles]) => [
    page,
    titles.map((title, at) => ({
      name: `audit_${page.toLowerCase()}_${at}`,
      title: title.replace('!', ''),
      type: 'selectbuttons',
      required: true,
      values: ANSWERS,
      valuesColor: legend(COLOURS),
      valuesType: legend(TYPES),
      weighs: title.endsWith('!') ? 10 : 5,
      // `shareOf` is declared further down, which works because this function is called only after
      // the module has loaded. A higher round lowers the share of an ordinary store and raises
      // that of a weak one: in round 2 they are 0.68 and 0.8. “No” is listed twice to make it more
      // frequent than “Not applicable”.
      given: ({ dice, store, round = 0 }) =>
        dice.roll() < shareOf(store, round) ? 'Yes' : dice.pick(['No', 'No', 'Not applicable']),
    })),
  ]),
);
/** The share of good answers: most stores do better with each audit. */
const shareOf = (store: Store, round: number): number => (isWeak(store) ? 0.6 + 0.1 * round : 0.82 - 0.07 * round);
/**
 * The weight is dropped from copies for the form; the originals keep it, as `pointsOf` still needs
 * it.
 */
const inQuestions = (fields: Named[]): FieldPlan[] => fields.map(({ weighs: _, ...field }) => field);
/**
 * Points follow the order of `ANSWERS`: a question that counts double gets 10 for “Yes”, 0 for
 * “No” and the marker for “Not applicable”.
 */
const pointsOf = (fields: Named[]) => fields.map((field) => ({ field, points: [field['weighs'] as number, 0, NOT_APPLICABLE] }));
/**
 * The title doubles as the key of the page, so it must match one in `POINTS`, or the spread fails.
 * Further questions let a scoring borrow from another page: Safety also counts the temperature of
 * the fridges.
 */
const scoredPage = (title: string, ...further: Named[]) =>
  scoringOf(
    { title, isActive: false, isPercentage: true, showInCard: title === 'Safety' },
    pointsOf([...questions[title]!, ...further]),
  );
/**
 * Picked by position: the question about free exits must stay first under Safety, since the text
 * about blocked exits depends on its “No”.
 */
const exits = questions['Safety']![0]!;

/**
 * The 21 questions weigh 130 points together, sixteen of them 5 and five of them 10. Photos and
 * free texts are not scored. The number is also written out in the text below and has to follow
 * when `POINTS` changes.
 */
export const storeAudit: CampaignPlan = {
  title: 'Store audit',
  text: 'Twenty-one points in thirty minutes. Be fair: what does not exist in this store does not apply.',
  icon: 'stats',
  colour: '#276ef1',
  days: [-9, 12],
  progress: 0.65,
  pages: {
    Welcome: [...inQuestions(questions['Welcome']!), photos('The entrance', 'As the first customer sees it.', 'storefront')],
    Shelves: [...inQuestions(questions['Shelves']!), photos('The weakest shelf', 'Straight from the front.', 'shelf')],
    Freshness: inQuestions(questions['Freshness']!),
    Tills: inQuestions(questions['Tills']!),
    Safety: [
      ...inQuestions(questions['Safety']!),
      { ...text('What blocks the exits, and until when?'), required: true, condition: [when(exits, 'No')] },
    ],
    Team: [...inQuestions(questions['Team']!), text('What went particularly well?')],
  },
  form: {
    audit: true,
    // The audit can be done again at any time.
    recurrenceType: 'permanent',
    scoring: [
      scoringOf(
        { title: 'Quality', isActive: true, isPercentage: true, minValue: 80, showInCard: true, isLive: true },
        pointsOf(Object.values(questions).flat()),
      ),
      scoredPage('Safety', questions['Freshness']![0]!),
      ...['Welcome', 'Shelves', 'Tills', 'Team'].map((title) => scoredPage(title)),
    ],
  },
};
