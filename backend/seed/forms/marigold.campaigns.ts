/*
 * Lays out a set of store campaigns as plain data: the questions of each form page by page, the
 * days it runs counted from today, and how far the stores have got with it. Nothing is created
 * here; `missionsOf` reads `days`, `progress` and `type` to decide the state of each store's
 * mission, and `pastRoundsOf` repeats the plans marked `recurring` and those of type `service`.
 * The two helpers at the top tie a photo question to the questions that hold its figures. That tie
 * is nothing but a shared name, so a name has to be spelled the same in both places.
 */
import type { CampaignPlan } from './campaign-plan';
import { ALGORITHMS } from '../recognition';
import { type FieldPlan, choice, number, photos, rating, several, text } from './form-fields';

/** A photo question whose photos are analysed, followed by the figures that the analysis gives. */
const recognised = (question: FieldPlan, how: keyof typeof ALGORITHMS, ...figures: string[]): FieldPlan => ({
  ...question,
  isImageRecognition: true,
  imageRecognitionAlgorithm: ALGORITHMS[how],
  imageRecognitionKpiKeys: figures.map((name) => ({ name })),
});
/**
 * Builds a number question under a fixed name, so that it can be matched with a key handed to
 * `recognised`. The name comes after the spread and therefore wins over one that `number` may set.
 * `figure('allproducts', 'Products on the photos', 16, 24)` gives a question named `allproducts`
 * with 16 and 24 as its likely range. The rest parameter is a pair, so leaving out one bound does
 * not compile. Figures answered by a toggle, such as `eyelevel`, set their `name` by hand instead.
 */
const figure = (name: string, title: string, ...likely: [low: number, high: number]): FieldPlan => ({
  ...number(title, ...likely),
  name,
});

/**
 * `days` holds the first and last day relative to today: [-2, 5] began two days ago and has five
 * to go, while a negative last day means that the campaign has ended. `progress` is the share of
 * stores that have finished, so 0.55 finishes a store whose draw is below 0.55. Plans of type
 * `service` leave it at 0, because `stateOf` uses 0.5 for them. In the coffee plan the two ranges
 * meet at 16: a draw within 6 to 16 own products cannot exceed one within 16 to 24 products in
 * all.
 */
export const marigoldCampaigns: CampaignPlan[] = [
  {
    title: '{season} window display',
    text:
      '<p>The new display goes up in every store this week. Show us how it looks from the street.</p>' +
      '<ul><li>The lamps &amp; the garland first</li><li>Then what we sell</li></ul><p>The whole plan: www.marigold.example/window</p>',
    icon: 'photo',
    colour: '#7577ff',
    days: [-2, 5],
    progress: 0.55,
    pages: {
      'The window': [
        choice('Is the window display installed?', 'Yes', 'Partly', 'No'),
        photos('Photos of the window', 'From outside, the whole window, no reflections.', 'display'),
      ],
      'In the store': [number('Visitors counted in the first hour', 20, 240), text('Comment', 'What should head office know?')],
    },
  },
  {
    title: 'Price labels, aisle 4',
    text: 'Prices changed on Monday. Check that every label says so too.',
    icon: 'tag',
    colour: '#fcae49',
    days: [-1, 1],
    progress: 0.4,
    pages: {
      Labels: [
        choice('Does every product have its label?', 'Yes', 'No'),
        number('Labels that you replaced', 0, 40),
        recognised(
          {
            ...photos('The aisle after your check', 'One photo a board.', 'shelf'),
            saveGeoloc: true,
            tags: ['Top board', 'Eye level', 'Bottom board'],
          },
          'both',
          'allproducts',
        ),
        figure('allproducts', 'Products on the photos', 16, 24),
        number('Gaps between them', 0, 6),
        { title: 'Is the shelf full?', type: 'toggle' },
        text('Which labels are missing from the printer’s list?'),
      ],
    },
  },
  {
    title: 'Weekly cold-chain check',
    text: 'Measure the fridges before opening.',
    icon: 'stop-watch',
    colour: '#276ef1',
    days: [-3, 3],
    progress: 0.7,
    recurring: true,
    pages: {
      Fridges: [
        number('Temperature of fridge 1 (°C)', 1, 5),
        number('Temperature of fridge 2 (°C)', 1, 6),
        choice('Are the seals clean and tight?', 'Yes', 'No'),
        text('What did you do about it?'),
      ],
    },
  },
  {
    title: 'FAQ',
    text: 'What customers will ask about the new collection. Take ten minutes with the team before the goods arrive.',
    icon: 'diploma',
    colour: '#fc459e',
    days: [-1, 9],
    progress: 0.15,
    pages: {
      Briefing: [
        number('How many of the team were there?', 2, 8),
        several('What did you talk about?', 'Materials', 'Prices', 'Care', 'Display'),
        rating('How well did it go?'),
      ],
      'The team': [text('What did the team ask?'), choice('Does everybody know the new prices?', 'Yes', 'Not yet')],
    },
    form: { sharable: true },
  },
  {
    title: 'Shelf share: coffee',
    text: 'How much of the shelf do our own coffees have?',
    icon: 'stats',
    colour: '#3aa76d',
    days: [-20, -4],
    progress: 0.97,
    pages: {
      Coffee: [
        recognised(
          photos('The coffee shelf', 'Straight from the front.', 'shelf'),
          'here',
          ...['allproducts', 'ownfacings', 'surfaceshare', 'frontshare', 'shelfshare', 'eyelevel', 'brandblock'],
        ),
        figure('allproducts', 'Products on the shelf', 16, 24),
        figure('ownfacings', 'Products of our own brand', 6, 16),
        { ...figure('surfaceshare', 'Our share of the surface, from 0 to 1', 0, 1), given: () => 0.42 },
        { ...figure('frontshare', 'Our share of the front row, from 0 to 1', 0, 1), given: () => 0.44 },
        { ...figure('shelfshare', 'Our share of the shelf, from 0 to 1', 0, 1), given: () => 0.35 },
        { title: 'Are our coffees at eye level?', type: 'toggle', name: 'eyelevel', given: () => true },
        { title: 'Do they stand together?', type: 'toggle', name: 'brandblock', given: () => true },
      ],
    },
  },
  {
    title: 'Opening checklist',
    text: 'Everything that a customer notices in the first minute.',
    icon: 'todos',
    colour: '#807f83',
    days: [-6, 1],
    progress: 0.8,
    recurring: true,
    pages: {
      Outside: [choice('Is the pavement clean?', 'Yes', 'No'), choice('Do all lights of the sign work?', 'Yes', 'No')],
      Inside: [
        choice('Are the baskets at the door?', 'Yes', 'No'),
        choice('Is there change in the till?', 'Yes', 'No'),
        {
          ...photos('The entrance', 'As the first customer sees it.', 'storefront'),
          saveGeoloc: true,
          tags: ['Door', 'Window', 'Sign'],
        },
      ],
    },
  },
  {
    title: 'Honey tasting table',
    text: 'A table, six jars, forty spoons. Tell us how it went.',
    icon: 'star',
    colour: '#d99a3d',
    days: [-34, -14],
    progress: 1,
    pages: {
      Tasting: [
        photos('The table', '', 'display'),
        {
          ...recognised(photos('The honey on its shelf', '', 'shelf'), 'boxes', 'ownfacings'),
          required: false,
          // Supplies no value for this photo, while the question itself stays in the form with its
          // recognition settings. `required: false` belongs with it, since nearly every store has
          // finished this campaign and a required question would then stand without an answer.
          // Both follow the spread, so that they replace whatever `recognised` and `photos` have
          // set.
          given: () => undefined,
        },
        number('Jars sold that day', 4, 60),
        rating('Would you do it again?'),
        text('What did people say?'),
      ],
    },
  },
  {
    title: 'Which plants for the spring shelf?',
    text: 'One vote a store.',
    icon: 'polls',
    colour: '#3aa76d',
    type: 'poll',
    days: [-3, 11],
    progress: 0.35,
    pages: { Vote: [choice('What would your customers buy?', 'Basil', 'Snake plant', 'Lavender', 'Fern')] },
  },
  {
    title: 'Repair request',
    text: 'Something is broken in the store.',
    icon: 'tools',
    colour: '#d44333',
    type: 'service',
    days: [-200, 365],
    progress: 0,
    pages: {
      'What is broken?': [
        choice('Where is it?', 'Sales floor', 'Store room', 'Outside'),
        photos('A photo of it', '', 'shelf'),
        text('What happened?'),
        choice('Can you open the store?', 'Yes', 'No'),
      ],
      Answer: [choice('Who repairs it?', 'A technician comes', 'Somebody in the store'), text('When?')],
    },
  },
  {
    title: 'Posters and price rails',
    text: 'Order printed material from head office.',
    icon: 'print',
    colour: '#7577ff',
    type: 'service',
    days: [-200, 365],
    progress: 0,
    pages: {
      Order: [several('What do you need?', 'Posters', 'Price rails', 'Bags', 'Gift cards'), number('How many?', 1, 50)],
      Answer: [choice('Is it in stock?', 'Yes, it is on its way', 'Not before next month')],
    },
  },
];
