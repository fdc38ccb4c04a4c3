/**
 * Questions in their stored form, each with answers and whether these are right. Converters, games, marks and the demo are
 * all tested with them.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-definition/definition';

const T = FormFieldType;
const MEDIA = 'https://media.example';

/**
 * One question with the answers to try on it. The field holds the same content more than once: the
 * `complex…` properties keep it in nested lists, while `values` holds what is offered, often in
 * another order than the solution. Whoever changes a text has to change it in each of these
 * places, or the sample contradicts itself.
 */
export interface QuestionSample {
  /**
   * Tells the samples apart and also becomes the title and, rewritten, the name of the field, so
   * it has to be unique.
   */
  what: string;
  /**
   * Several properties are cast with `as never`, which fits every type. The compiler therefore
   * does not check their shape, and a mistake there shows only when the sample is used.
   */
  field: FormField;
  /**
   * The shape of an answer depends on the type of the question: a single text for one choice, a
   * list of texts for orders, gaps and labels, a list of lists for groups and pairs. The flag is
   * the expected verdict. The list is empty for questions that have nothing to answer, such as
   * cards to turn.
   */
  answers: readonly (readonly [answer: unknown, isRight: boolean])[];
}

/**
 * Fills in what the samples share. The name is made from `what`, with each run of other signs than
 * letters, digits and underscores turned into one underscore: 'cards with texts' becomes
 * 'question_cards_with_texts'. `field` is spread last, so a sample can replace the name, the title
 * or `required`. Answers are passed as further arguments, and leaving them out gives an empty
 * list.
 */
const sample = (what: string, field: Partial<FormField>, ...answers: QuestionSample['answers']): QuestionSample => ({
  what,
  field: { name: `question_${what.replace(/\W+/g, '_')}`, title: what, required: true, ...field },
  answers,
});

/**
 * Serves as the solution, as the text of the gaps and, reversed, as the offered words.
 * `toReversed` and `with` return copies, so the shared list stays as it is. The wrong answer puts
 * 'eleven' at index 9 and 'ten' at index 10, which swaps two neighbours just where the index grows
 * from one digit to two.
 */
const TWELVE = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve'];
/**
 * Double brackets enclose the word that belongs in a gap, so this reads '((one)), ((two)), …' up
 * to '((twelve))'.
 */
const counting = TWELVE.map((word) => `((${word}))`).join(', ');

/**
 * A label on a picture, placed by percentages. The id comes from the text, so 'Gap' gets
 * 'dot-gap', and two labels with the same text in one picture would share an id. Each call returns
 * a new object, so the two lists of annotations in a sample are equal but not the same objects.
 */
const dot = (text: string, percentX: number, percentY: number) => ({
  _id: `dot-${text.toLowerCase()}`,
  type: 'dot',
  text,
  isNewVersion: true,
  coords: { percentX, percentY },
  styles: { backgroundColor: 'success' },
});

/**
 * The verdicts fix what counts as right. Order matters for rankings, gaps and labels. In groups,
 * the order of the groups matters but not that within one: 'Butter', 'Milk' is as right as 'Milk',
 * 'Butter'. Pairs may come in another order too, and several choices likewise, but a missing
 * choice makes the answer wrong. Samples with equal texts need care, because a text alone does not
 * identify its place there: of 'first', 'first', 'last' the first two can be exchanged, but none
 * may be left empty.
 */
export const questionSamples: readonly QuestionSample[] = [
  sample(
    'an order',
    {
      type: T.ranking,
      answer: ['Listen', 'Apologise', 'Solve'],
      values: ['Solve', 'Listen', 'Apologise'] as never,
      complexRankingValues: [['Listen'], ['Apologise'], ['Solve']],
    },
    [['Listen', 'Apologise', 'Solve'], true],
    [['Apologise', 'Listen', 'Solve'], false],
  ),
  sample(
    'an order of equal things',
    {
      type: T.ranking,
      answer: ['Wipe', 'Dry', 'Wipe'],
      values: ['Dry', 'Wipe', 'Wipe'] as never,
      complexRankingValues: [['Wipe'], ['Dry'], ['Wipe']],
    },
    [['Wipe', 'Dry', 'Wipe'], true],
    [['Wipe', 'Wipe', 'Dry'], false],
  ),
  sample(
    'twelve gaps',
    {
      type: T.missingword,
      complexSentence: `We count: ${counting}.`,
      sentence: `We count: ${counting}.`,
      complexMissingWordValues: [['zero']],
      answer: TWELVE,
      values: ['zero', ...TWELVE.toReversed()] as never,
    },
    [TWELVE, true],
    [TWELVE.with(9, 'eleven').with(10, 'ten'), false],
  ),
  sample(
    'equal words',
    {
      type: T.missingword,
      complexSentence: 'What comes ((first)) goes ((first)), and <b>last</b> is ((last)).',
      sentence: 'What comes ((first)) goes ((first)), and <b>last</b> is ((last)).',
      complexMissingWordValues: [],
      answer: ['first', 'first', 'last'],
      values: ['first', 'last', 'first'] as never,
    },
    [['first', 'first', 'last'], true],
    [['first', 'last', 'first'], false],
    [['first', '', 'last'], false],
  ),
  sample(
    'two groups',
    {
      type: T.categorizewords,
      categories: ['Cold', 'Dry'],
      complexWordsCategories: [['Cold', 'Dry']],
      complexCategorizeWordsValues: [
        ['Milk', 'Butter'],
        ['Rice', 'Tea'],
      ],
      complexAnswer: [
        ['Milk', 'Butter'],
        ['Rice', 'Tea'],
      ],
      values: ['Rice', 'Milk', 'Tea', 'Butter'] as never,
    },
    [
      [
        ['Butter', 'Milk'],
        ['Tea', 'Rice'],
      ],
      true,
    ],
    [
      [
        ['Butter', 'Tea'],
        ['Milk', 'Rice'],
      ],
      false,
    ],
  ),
  sample(
    'an empty group',
    {
      type: T.categorizewords,
      categories: ['May stand outside', 'Stays in'],
      complexWordsCategories: [['May stand outside', 'Stays in']],
      complexCategorizeWordsValues: [[], ['Till', 'Scales']],
      complexAnswer: [[], ['Till', 'Scales']],
      values: ['Scales', 'Till'] as never,
    },
    [[[], ['Scales', 'Till']], true],
    [[['Till'], ['Scales']], false],
  ),
  sample(
    'cards with texts',
    {
      type: T.swipecards,
      swipeMode: 'text',
      categories: ['Think it', 'Say it'],
      complexSwipeCategories: [['Think it', 'Say it']],
      complexSwipeCardTextValues: [['Not again'], ['That suits you', 'I will have a look']],
      complexAnswer: [['Not again'], ['That suits you', 'I will have a look']],
      values: ['That suits you', 'Not again', 'I will have a look'] as never,
      images: [],
    },
    [[['Not again'], ['I will have a look', 'That suits you']], true],
    [[[], ['I will have a look', 'That suits you', 'Not again']], false],
  ),
  sample(
    'cards with pictures',
    {
      type: T.swipecards,
      swipeMode: 'image',
      categories: ['Empty', 'Full'],
      complexSwipeCategories: [['Empty', 'Full']],
      complexSwipeCardImageValues: [
        [],
        [
          { text: '', file: `${MEDIA}/full.jpg` },
          { text: '', file: `${MEDIA}/half.jpg` },
        ],
      ],
      complexAnswer: [[], [`${MEDIA}/full.jpg`, `${MEDIA}/half.jpg`]],
      images: [`${MEDIA}/half.jpg`, `${MEDIA}/full.jpg`].map((file) => ({ _downloadURL: file, _filename: file })),
      values: [`${MEDIA}/half.jpg`, `${MEDIA}/full.jpg`] as never,
    },
    [[[], [`${MEDIA}/half.jpg`, `${MEDIA}/full.jpg`]], true],
    [[[`${MEDIA}/half.jpg`], [`${MEDIA}/full.jpg`]], false],
  ),
  sample(
    'pairs',
    {
      type: T.connect,
      complexConnectValues: [
        ['Coffee', 'Lamp', 'Card'],
        ['Filter', 'Bulb', 'Stamp'],
      ],
      values: [
        ['Coffee', 'Lamp', 'Card'],
        ['Filter', 'Bulb', 'Stamp'],
      ] as never,
      complexAnswer: [
        ['Coffee', 'Filter'],
        ['Lamp', 'Bulb'],
        ['Card', 'Stamp'],
      ],
    },
    [
      [
        ['Card', 'Stamp'],
        ['Coffee', 'Filter'],
        ['Lamp', 'Bulb'],
      ],
      true,
    ],
    [
      [
        ['Card', 'Bulb'],
        ['Coffee', 'Filter'],
        ['Lamp', 'Stamp'],
      ],
      false,
    ],
  ),
  sample(
    'pairs of equal texts',
    {
      type: T.connect,
      complexConnectValues: [
        ['Top', 'Side'],
        ['Side', 'Top'],
      ],
      values: [
        ['Top', 'Side'],
        ['Side', 'Top'],
      ] as never,
      complexAnswer: [
        ['Top', 'Side'],
        ['Side', 'Top'],
      ],
    },
    [
      [
        ['Top', 'Side'],
        ['Side', 'Top'],
      ],
      true,
    ],
    [
      [
        ['Top', 'Top'],
        ['Side', 'Side'],
      ],
      false,
    ],
  ),
  sample(
    'labels',
    {
      type: T.imagetagging,
      image: { _downloadURL: `${MEDIA}/shelf.jpg` } as never,
      annotations: [dot('Gap', 30, 35), dot('Price', 70, 70)],
      complexImageTaggingValues: { imageUrl: `${MEDIA}/shelf.jpg`, annotations: [dot('Gap', 30, 35), dot('Price', 70, 70)] },
      complexImageTaggingMockValues: [['Poster']],
      answer: ['Gap', 'Price'],
      values: ['Price', 'Poster', 'Gap'] as never,
    },
    [['Gap', 'Price'], true],
    [['Price', 'Gap'], false],
  ),
  sample(
    'labels without a picture',
    {
      type: T.imagetagging,
      image: null as never,
      annotations: [dot('Gap', 30, 35)],
      complexImageTaggingValues: { annotations: [dot('Gap', 30, 35)] },
      complexImageTaggingMockValues: [[]],
      answer: ['Gap'],
      values: [],
    },
    [['Gap'], true],
    [[''], false],
  ),
  sample(
    'one choice',
    {
      type: T.select,
      complexSelectValues: [['Say hello'], ['Finish the box', 'Call a colleague']],
      answer: ['Say hello'],
      values: ['Finish the box', 'Say hello', 'Call a colleague'] as never,
    },
    ['Say hello', true],
    ['Finish the box', false],
  ),
  sample(
    'several choices',
    {
      type: T.selectmulti,
      complexSelectMultiValues: [['What for?', 'Who for?'], ['Can I help?']],
      answer: ['What for?', 'Who for?'],
      values: ['Can I help?', 'Who for?', 'What for?'] as never,
    },
    [['Who for?', 'What for?'], true],
    [['Who for?'], false],
  ),
  sample('cards to turn', {
    type: T.reveal,
    complexRevealValues: [
      ['Front', 'What sells today'],
      ['Back', 'What came last'],
    ],
    values: [
      { frontside: 'Front', backside: 'What sells today' },
      { frontside: 'Back', backside: 'What came last' },
    ] as never,
  }),
  sample('texts one by one', {
    type: T.textsequence,
    complexTextSequenceValues: [['Look up'], ['Say hello'], ['Listen']],
    values: ['Look up', 'Say hello', 'Listen'] as never,
  }),
  sample('pictures to open', {
    type: T.imagecollection,
    complexImageCollectionValues: [
      [{ file: `${MEDIA}/door.jpg` }, 'The door'],
      [{ file: `${MEDIA}/till.jpg` }, 'The till'],
    ],
    values: [
      { image: `${MEDIA}/door.jpg`, description: 'The door' },
      { image: `${MEDIA}/till.jpg`, description: 'The till' },
    ] as never,
  }),
];
