/** A lesson of ten questions about serving customers. */
import type { SeedContext } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { type DrawingKind, drawingName } from '../drawings/drawing-names';
import type { CampaignPlan } from './campaign-plan';
import type { FieldPlan } from './form-fields';

/**
 * `rest` is spread last, so whatever it holds replaces the defaults, `required` and `type`
 * included. The number becomes the field's name: 0 gives service_0. It must therefore be unique in
 * the whole lesson, not just on its page.
 */
export const question = (
  number: number,
  title: string,
  type: string,
  explanation: string,
  rest: Partial<FieldPlan>,
): FieldPlan => ({
  name: `service_${number}`,
  title,
  type,
  explanation,
  required: true,
  ...rest,
});

/** The settings of a choice. The right answers come first in the author's table, and are mixed on the page. */
export const choose = (right: string[], others: string[], order: number[]): Partial<FieldPlan> => {
  // The right answers take the first places of the joined list, and `order` counts in that list.
  // It should name each place once: a place left out loses its option, and one beyond the end
  // gives undefined, since the exclamation mark below checks nothing at run time.
  const all = [...right, ...others];
  // The count of right answers alone decides between one choice and several. The type found here
  // also wins over the one passed to `question`, because it arrives there in `rest`.
  const [member, type] = right.length > 1 ? ['complexSelectMultiValues', 'selectmulti'] : ['complexSelectValues', 'select'];
  // With two right and two other answers, [2, 0, 3, 1] shows the first wrong one, the first right
  // one, the second wrong one and the second right one. `answer` stays a list even when it holds a
  // single text, and the author's table keeps the unmixed order.
  return { type, answer: right, values: order.map((at) => all[at]!), [member]: [right, others] };
};

/** What learners read, turn over and scratch before the questions. */
const contents = (tenantId: string): FieldPlan[] => {
  // The number is part of the file name, so the two drawings of the kind `display` (3 and 4) get
  // files of their own.
  const drawing = (kind: DrawingKind, number: number): string =>
    fileAddress(tenantId, `${drawingName(kind, 'fc459e', `service${number}`)}.jpg`);
  // Each text is stored twice, flat in `values` and wrapped in a list of its own in the author's
  // table. Both are made from this array so that they cannot drift apart.
  const steps = ['Look up.', 'Say hello, before you do anything else.', 'Then listen, until they have finished.'];
  const cards = [
    ['Who comes first?', 'Whoever stands in the store.'],
    ['And the telephone?', 'It may ring three times.'],
  ];
  // Title, text and picture address. The addresses are made once here, so the author's table and
  // `values` point to the same files.
  const places = [
    ['The door', 'Whoever holds it open has said hello already.', drawing('storefront', 1)],
    ['The shelf', 'Here people want to be left alone, and found.', drawing('shelf', 2)],
    ['The table', 'Show, and let them touch.', drawing('display', 3)],
  ];
  // Numbers from 20 keep these names apart from the questions 0 to 9. None of the four overrides
  // `required`, so they are all required as well.
  return [
    question(20, 'Three steps', 'textsequence', '', {
      complexTextSequenceValues: steps.map((step) => [step]),
      values: steps,
    }),
    question(21, 'Turn the cards', 'reveal', '', {
      complexRevealValues: cards,
      values: cards.map(([frontside, backside]) => ({ frontside, backside })),
    }),
    question(22, 'Where people meet you', 'imagecollection', '', {
      complexImageCollectionValues: places.map(([title, text, file]) => [{ file }, `${title}. ${text}`]),
      values: places.map(([title, text, image]) => ({ image, description: `${title}. ${text}` })),
    }),
    question(23, 'What is the shortest answer to a complaint?', 'scratch', '', {
      scratchValues: [
        { mode: 'IMAGE', image: drawing('display', 4) },
        { mode: 'TEXT', text: '“I will see to it.”', bgColor: '#fcae49' },
      ],
    }),
  ];
};

/**
 * A function rather than a constant, because the picture addresses need the tenant's id. Ten
 * questions at 10 points make the 100 points in `form`, so adding or removing a question means
 * changing that total. Where a question has both plain and “complex” members, the two say the same
 * and must be edited together. In the sorting questions the lists of `complexAnswer` follow the
 * order of `categories`: “Not again” stands first because “Think it” does.
 */
export const serviceQuiz = ({ tenant }: SeedContext): CampaignPlan => ({
  title: 'Serving customers, in ten questions',
  text: 'Five minutes between two deliveries.',
  icon: 'action-plan',
  colour: '#fc459e',
  type: 'lesson',
  days: [-40, 300],
  progress: 0,
  stores: 0,
  pages: {
    'Before you begin': contents(tenant._id),
    Questions: [
      question(
        0,
        'A customer comes in while you unpack. What do you do first?',
        'select',
        'Looking up takes a second, and they know that you have seen them.',
        choose(['Look up and say hello'], ['Finish the box', 'Call a colleague'], [1, 0, 2]),
      ),
      question(
        1,
        'Which questions open a conversation?',
        'selectmulti',
        'Whatever cannot be answered with yes or no.',
        choose(['What are you looking for?', 'Who is it for?'], ['Can I help you?', 'Have you found everything?'], [2, 0, 3, 1]),
      ),
      question(
        2,
        'A product is sold out. You may say “I do not know” and leave it there.',
        'toggle',
        'You can always find out.',
        {
          answer: false,
        },
      ),
      question(3, 'Bring a complaint into the right order.', 'ranking', 'Solve nothing before you have listened.', {
        values: ['Offer a solution', 'Listen', 'Thank them', 'Apologise'],
        answer: ['Listen', 'Apologise', 'Offer a solution', 'Thank them'],
        complexRankingValues: [['Listen'], ['Apologise'], ['Offer a solution'], ['Thank them']],
      }),
      question(4, 'How many days do customers have to bring something back?', 'number', 'Thirty days, with the receipt.', {
        answer: [30],
        min: 0,
        max: 365,
      }),
      question(5, 'Complete the sentence.', 'missingword', 'Names make people stay.', {
        sentence: 'Thank you, ((Mrs Martin)), and see you ((soon)).',
        complexSentence: 'Thank you, ((Mrs Martin)), and see you ((soon)).',
        answer: ['Mrs Martin', 'soon'],
        values: ['soon', 'later', 'Mrs Martin'],
        complexMissingWordValues: [['later']],
      }),
      question(6, 'Say it, or think it?', 'swipecards', 'What helps the customer is said aloud.', {
        swipeMode: 'text',
        categories: ['Think it', 'Say it'],
        complexSwipeCategories: [['Think it', 'Say it']],
        values: ['I will have a look for you', 'Not again', 'That colour suits you', 'We close in five minutes, sorry'],
        complexAnswer: [
          ['Not again'],
          ['I will have a look for you', 'That colour suits you', 'We close in five minutes, sorry'],
        ],
      }),
      question(7, 'What goes with what?', 'connect', 'One more thing is a service, five more are a nuisance.', {
        values: [
          ['Coffee', 'Lamp', 'Card'],
          ['Filter papers', 'Bulb', 'Stamp'],
        ],
        complexConnectValues: [
          ['Coffee', 'Lamp', 'Card'],
          ['Filter papers', 'Bulb', 'Stamp'],
        ],
        complexAnswer: [
          ['Coffee', 'Filter papers'],
          ['Lamp', 'Bulb'],
          ['Card', 'Stamp'],
        ],
      }),
      question(8, 'At the door or at the till?', 'categorizewords', 'Greetings and goodbyes both count.', {
        categories: ['At the door', 'At the till'],
        complexWordsCategories: [['At the door', 'At the till']],
        values: ['Good morning', 'Do you need a bag?', 'Welcome', 'Have a nice day'],
        complexAnswer: [
          ['Good morning', 'Welcome'],
          ['Do you need a bag?', 'Have a nice day'],
        ],
      }),
      question(
        9,
        'The queue is long. What helps most?',
        'select',
        'People wait gladly as long as something moves.',
        choose(['Open a second till'], ['Work in silence', 'Ask for patience'], [2, 1, 0]),
      ),
    ],
  },
  form: { lessonType: 'quizz', points: 100, pointsPerQuestion: 10, showAnswers: true, duration: 5, order: 0, plansRef: [] },
});
