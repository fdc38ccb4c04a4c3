/** Forms about goods, in which the camera reads codes and dates. */
import type { CampaignPlan } from './campaign-plan';
import { choice, text } from './form-fields';

/**
 * Most questions here have no name, so it is made from their place in the form, and moving one
 * changes it. Answers come from answerTo by type unless given is set. A type without a case there,
 * such as table, stays unanswered and so must not be required.
 */
export const goodsCampaigns: CampaignPlan[] = [
  {
    title: 'An order for the shelf',
    text: 'Scan what is missing. It comes with the next delivery.',
    icon: 'basket',
    colour: '#3aa76d',
    type: 'service',
    days: [-90, 365],
    progress: 0,
    pages: { Basket: [{ title: 'What is missing?', type: 'catalog', required: true }, text('Anything else?')] },
  },
  {
    title: 'Short dates',
    text: 'Which product of your shelf runs out first?',
    icon: 'calendar',
    colour: '#fcae49',
    days: [-4, 21],
    progress: 0.2,
    pages: {
      Dates: [
        { title: 'The code of the product', type: 'barcode', required: true },
        { title: 'The date printed on it', type: 'date', allowOcr: true, required: true },
        { title: 'What did you take off the shelf?', type: 'catalog' },
      ],
    },
  },
  {
    title: 'The closing round',
    text: 'Before you lock up: what was sold today, and what has to be done tomorrow.',
    icon: 'store',
    colour: '#7577ff',
    days: [-3, 40],
    progress: 0.1,
    pages: {
      'The day': [
        { title: 'What did you sell today?', type: 'prouductssales', unit: 'EUR', isUnitCurrency: true },
        { title: 'What broke today?', type: 'table', collectionName: 'stock1' },
        {
          ...choice('Is anything still open?', 'No', 'The back door'),
          description: 'Look at three places:\n- the back door\n- the windows & the shutters\n- the safe',
          required: false,
          allowOther: true,
          // The last answer is not among the values of the choice; it stands for the free text
          // that allowOther permits. Listing 'No' twice makes it the likeliest.
          given: ({ dice }) => dice.pick(['No', 'No', 'The back door', 'The skylight, it doesn’t close']),
        },
        {
          title: 'Bags for tomorrow',
          type: 'numberpicker',
          min: 0,
          step: 10,
          // Keeps to the step of ten: a roll of 2.3 is rounded up to 3 and gives 30. The usual
          // answer for this type lies between 1 and 9 and would miss the step.
          given: ({ dice }) => 10 * Math.ceil(dice.between(1, 6)),
        },
      ],
      'The store': [
        { title: 'The store as you leave it', type: 'photo', allowLibrary: true, allowTask: true, allowAnnotate: true },
        { title: 'Who should learn something about it?', type: 'planassign', given: () => undefined },
        {
          title: 'What has to be done tomorrow?',
          type: 'checklist',
          // answerTo has no case for a checklist, so without this the question would stay empty.
          given: () => ({ currentTasks: ['Call the electrician', 'Put the R&D samples on the table'], previousTasks: [] }),
        },
        {
          title: 'Who closes the store?',
          type: 'text',
          isComputed: true,
          computationType: 'advanced',
          computationValue: '#sessionUserFirstname#',
          computationAdvancedMode: 'get/set',
          // Puts in the first name of whoever answers, as the computation asks for the user of the
          // session. Otherwise a text question would get one of the general remarks.
          given: ({ worker }) => worker.firstName,
        },
      ],
    },
  },
];

/**
 * None of these four question types has a case in answerTo and none has a fixed answer, so all of
 * them stay open. That works only as long as none is required.
 */
export const pricesNearby: CampaignPlan = {
  title: 'Prices around the corner',
  text: 'Scan what your neighbours sell, too, and note what it costs there.',
  icon: 'tag',
  colour: '#2570eb',
  type: 'service',
  days: [-90, 365],
  progress: 0,
  pages: {
    Prices: [
      { title: 'What does it cost there?', type: 'pricecheck' },
      { title: 'How many customers come in an hour?', type: 'range', min: 0, max: 200 },
      { title: 'Who can tell us more?', type: 'inttel' },
    ],
    'What follows': [{ title: 'What has to be done about it?', type: 'todo' }],
  },
};
