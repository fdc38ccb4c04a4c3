/** A form with every kind of question that the form creator offers, and an answer to each. */
import type { SeedContext } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { drawingName } from '../drawings/drawing-names';
import { FIRST_ARTICLE } from '../texts/questions';
import { daysFrom } from '../times';
import type { CampaignPlan } from './campaign-plan';
import { openingFilm, shelfFilm } from './films';
import { personOf, type Answering, type FieldPlan } from './form-fields';

/**
 * Builds one question plan. The name comes from the type, with each character that is not a
 * letter, digit or underscore turned into an underscore, so "datetime-local" becomes
 * "all_datetime_local". Answers are stored under that name, so a second question of the same type
 * in this form would overwrite the first one's answer unless its settings bring a name of their
 * own. Settings are spread after name, title and type and therefore win over them. The given key
 * is left out entirely when no answer function is passed, as for "information" or "wiki".
 */
const field = (type: string, title: string, settings: Partial<FieldPlan> = {}, given?: FieldPlan['given']): FieldPlan => ({
  name: `all_${type.replace(/\W/g, '_')}`,
  title,
  type,
  ...settings,
  ...(given && { given }),
});
/** A question that everybody answers in the same way. */
const fixed = (type: string, title: string, value: unknown, settings?: Partial<FieldPlan>): FieldPlan =>
  field(type, title, settings, () => value);

/**
 * Builds the ids of the first products, counted from 0: a count of 2 asks for products 0 and 1. It
 * takes the whole Answering because the goods questions call it from inside their answer
 * functions, where the context arrives as part of that argument. The ids lead to products only as
 * long as those are made from the same two parts, the word "product" and the number.
 */
const productIds = ({ context }: Answering, count: number) =>
  Array.from({ length: count }, (_, number) => context.id('product', number));

/**
 * The choices of the ranking question. Its answer spells out the same three words in another
 * order, so a fruit that is renamed or added here has to be changed there as well.
 */
const FRUIT = ['Apples', 'Pears', 'Plums'];
/**
 * The dots of the image tagging question. The map adds what the dots share and numbers them by
 * position, so the first is "dot0" and the second "dot1"; a dot moved within the list gets another
 * id. The question takes its annotations, its right answer, the stored answer and most of its
 * choices from this one list, which keeps texts and order in agreement. "Best seller" is added
 * there as a choice that belongs to no dot.
 */
const FRIDGE = [
  { text: 'Open at the front', coords: { percentX: 30, percentY: 35 } },
  { text: 'Lowest price', coords: { percentX: 70, percentY: 70 } },
].map((dot, number) => ({
  _id: `dot${number}`,
  type: 'dot',
  isNewVersion: true,
  styles: { backgroundColor: 'success' },
  ...dot,
}));

/**
 * Returns the plan of the form. It is a function because file addresses need the tenant and the
 * wiki question needs an id. Answers that depend on the day, the store, the worker or a drawing
 * are functions of an Answering and get their values only when a mission is answered; the others
 * are fixed here. Many questions hold the same content twice, once plainly and once under a name
 * that starts with "complex", where lists are usually wrapped in a further list. Change both
 * together, or the two will disagree.
 */
export function allQuestions({ tenant, id }: SeedContext): CampaignPlan {
  const tenantId = tenant._id;
  // Describes a demo file by its address and the name to show. The address keeps the full name,
  // while the shown name loses its prefix: "demo-shelf-guide.pdf" is shown as "shelf-guide.pdf".
  // The podcast and audio questions need the address alone and pick it out of the result.
  const demoFile = (name: string) => ({ _downloadURL: fileAddress(tenantId, name), _filename: name.replace('demo-', '') });
  // Makes the address of a drawing in the form's own colour, written without its "#". The number
  // only tells drawings of one kind apart: 1 becomes "all1" in the name. Equal kinds and numbers
  // lead to equal names, so the scratch card and the image choice both use display 3. The kind
  // takes its type from drawingName, so one which that function doesn't accept is a type error
  // here.
  const drawing = (kind: Parameters<typeof drawingName>[0], number: number) =>
    fileAddress(tenantId, `${drawingName(kind, '7577ff', `all${number}`)}.jpg`);
  // Used twice: as the full shelf on the first page and as the background of the image tagging
  // question. The positions in FRIDGE apply to this drawing, so another picture here may need its
  // dots moved.
  const picture = { _downloadURL: drawing('shelf', 1), _filename: 'shelf.jpg' };
  // The keys of the pages are their titles, and their order here is the order of the pages.
  // JavaScript keeps that order for ordinary text, but would move a title that is a whole number,
  // such as "2", to the front. Some fixed answers depend on each other: the formula gives 20
  // because 12 labels and 8 baskets are entered above it. Nothing here calculates that sum, so a
  // change to either number has to be carried over by hand.
  return {
    title: 'All questions',
    text: 'Every question that a form can ask, for those who design forms.',
    icon: 'form',
    colour: '#7577ff',
    days: [-12, 30],
    progress: 1,
    stores: 1,
    pages: {
      'To read and watch': [
        field('information', 'Before you begin', {
          value: '<p>This form asks <b>everything</b> once. Nothing that you answer here has consequences.</p>',
        }),
        field('image', 'A full shelf', { image: picture }),
        fixed('videoplayer', 'How a shelf is filled', true, shelfFilm(tenantId)),
        field('link', 'Opening hours of the help desk', { url: 'https://www.example.com/help', text: 'example.com/help' }),
        fixed('document', 'The shelf guide', true, {
          document: { ...demoFile('demo-shelf-guide.pdf'), mimeType: 'application/pdf' },
        }),
        fixed('podcast', 'Good morning, everybody', true, { url: demoFile('demo-chime.wav')._downloadURL }),
        field('wiki', 'What others wrote about it', { wikiRef: id('question', FIRST_ARTICLE) }),
        fixed('textsequence', 'Three rules', true, {
          complexTextSequenceHeading: 'The shelf in three steps',
          values: ['Full at eye level.', 'Tidy at the edge.', 'Priced everywhere.'],
          complexTextSequenceValues: [['Full at eye level.'], ['Tidy at the edge.'], ['Priced everywhere.']],
        }),
        fixed('imagecollection', 'Three good examples', true, {
          values: [0, 1, 2].map((number) => ({
            image: drawing('display', number),
            description: `Table ${number + 1}, seen from the door`,
          })),
          complexImageCollectionValues: [
            [0, 1, 2].map((number) => ({ file: drawing('display', number), text: `Table ${number + 1}, seen from the door` })),
          ],
        }),
        fixed('reveal', 'Did you know?', true, {
          values: [
            { frontside: 'How long does a customer look at a shelf?', backside: 'Three to seven seconds.' },
            { frontside: 'What do they see first?', backside: 'What stands at eye level.' },
          ],
          complexRevealValues: [
            ['How long does a customer look at a shelf?', 'Three to seven seconds.'],
            ['What do they see first?', 'What stands at eye level.'],
          ],
        }),
        fixed('scratch', 'What is behind it?', true, {
          scratchValues: [
            { mode: 'IMAGE', image: drawing('display', 3) },
            { mode: 'TEXT', text: 'An extra break for the whole team!', bgColor: '#fcae49' },
          ],
        }),
      ],
      'To choose': [
        fixed('selectbuttons', 'Is the store open?', 'Yes', { values: ['Yes', 'Partly', 'No'], required: true }),
        fixed('selectbuttonsmulti', 'Who is here today?', ['Store manager', 'Sellers'], {
          values: ['Store manager', 'Sellers', 'Trainees', 'A visitor'],
        }),
        fixed('select', 'How is the weather?', 'Cloudy', { values: ['Sunny', 'Cloudy', 'Rain', 'Snow'], imageLayout: 'row' }),
        fixed('selectmulti', 'What did you clean?', ['Windows', 'Floor'], {
          values: ['Windows', 'Floor', 'Shelves', 'Store room'],
        }),
        fixed('selectimage', 'Which table looks like yours?', 'Table 2', {
          values: [1, 2, 3].map((number) => ({ text: `Table ${number}`, image: drawing('display', number) })),
        }),
        fixed('starrating', 'How tidy is the store room?', 4, { max: 5 }),
        fixed('feedback', 'How is the mood in the team?', 3),
        fixed('range', 'How many customers came in an hour?', [20, 60], { min: 0, max: 200, step: 10 }),
        fixed('checkbox', 'I have read the shelf guide', true),
        fixed('toggle', 'Tell the region about this visit', false),
        fixed('ranking', 'What sells best?', ['Pears', 'Apples', 'Plums'], { values: FRUIT }),
      ],
      'To write': [
        fixed('text', 'Name of the shelf', 'Aisle 4, left'),
        fixed('textarea', 'What should head office know?', 'The new labels are easier to read.\nPlease send twenty more.'),
        fixed('number', 'Labels that you replaced', 12, { min: 0, max: 100 }),
        fixed('numberpicker', 'Baskets at the door', 8, { min: 0, max: 40, step: 2 }),
        fixed('formula', 'Labels and baskets together', 20, { formula: 'Labels that you replaced + Baskets at the door' }),
        fixed('email', 'Where can we write to?', 'store@example.com'),
        fixed('inttel', 'Where can we call?', '+33478372010'),
        fixed('url', 'Page with your opening hours', 'https://www.example.com/hours'),
        field('date', 'Day of the next inventory', {}, ({ context }) => daysFrom(context.today, 9, 0)),
        field('time', 'When does the delivery arrive?', {}, ({ context }) => daysFrom(context.today, 0, 7)),
        field('datetime-local', 'When did the cold chain break?', {}, ({ context }) => daysFrom(context.today, -13, 16)),
        field('address', 'Where is the nearest car park?', {}, ({ store }) => ({
          title: `${store.street}, ${store.town}`,
          address: `${store.street}, ${store.town}`,
          _geoloc: store.position,
        })),
      ],
      'To show': [
        field('photo', 'The entrance', { allowLibrary: true }, ({ picture: draw }) => draw('storefront')),
        field('multiphotos', 'The whole aisle', { multiple: true, allowLibrary: true, maxPhotos: 5 }, ({ picture: draw }) => [
          draw('shelf'),
          draw('shelf'),
          draw('display'),
        ]),
        fixed('video', 'How the store opens', openingFilm(tenantId)),
        fixed('audio', 'A word to the next shift', demoFile('demo-chime.wav')._downloadURL),
        fixed('signature', 'Signed by the store', fileAddress(tenantId, `${drawingName('signature', '2b2d42', 'store')}.png`)),
      ],
      'People and tasks': [
        field('user', 'Who checked this?', { entityType: 'user', collectionName: 'user' }),
        field('location', 'Which store helps you out?', { collectionName: 'locations' }, ({ store }) => ({
          _id: store._id,
          title: store.title,
          address: `${store.street}, ${store.town}`,
          _geoloc: store.position,
        })),
        field('todo', 'What has to be done this week?', {}, (answering) => ({
          title: 'Before Saturday',
          user: personOf(answering.worker),
          duedate: daysFrom(answering.context.today, 4, 18),
          values: ['Order twenty labels', 'Repair the poster frame'].map((text) => ({
            text: { value: text },
            finished: { value: null },
          })),
        })),
        field('task', 'Who does what?', {}, (answering) => [
          {
            text: { value: 'Call the electrician about the sign' },
            user: { value: personOf(answering.worker) },
            duedate: { value: daysFrom(answering.context.today, 2, 12) },
            hasphoto: { value: true },
          },
        ]),
        fixed('checklist', 'What do you take up next time?', {
          currentTasks: ['Move the scales', 'Ask for a second till'],
          previousTasks: [{ text: 'Paint the door', status: 'validated' }],
        }),
        field('planassign', 'Who should learn more about it?', {}, (answering) => ({
          plans: [],
          users: [personOf(answering.worker)],
        })),
        fixed('emailreport', 'Who gets the report?', ['office@example.com', 'region@example.com'], { showUsers: true }),
        fixed(
          'multiinput',
          'Which posters hang where?',
          [
            ['Spring', 'Window'],
            ['Coffee', 'Till'],
          ],
          { columns: [{ label: 'Poster', required: true }, { label: 'Place' }] },
        ),
        // Rows of the first dataset of the demo's stock.
        fixed(
          'table',
          'Devices in the store',
          [
            { _id: 'device1', text: 'Till', number: 2, choice_of_one: 'Good', text_0_3: 'Entrance' },
            { _id: 'device2', text: 'Scales', number: 1, choice_of_one: 'Worn', text_0_3: 'Counter' },
          ],
          { collectionName: 'stock1' },
        ),
      ],
      Goods: [
        fixed('barcode', 'Scan the last label', '3760123000007'),
        field('catalog', 'What do you need?', {}, (answering) => {
          // Both ids are present because two are asked for. With a count of 1 the second would be
          // undefined, and the answer would get a key spelled "undefined"; the exclamation marks
          // below would hide that from the type check.
          const [first, second] = productIds(answering, 2);
          // Amounts are keyed by product id, next to the totals in the same object. The total is 2
          // + 6 = 8. The price is fixed, too: with the first product at 9.9, as in the sales
          // answer below, two cost 19.8, which leaves 51 for the other six, or 8.5 each. Change an
          // amount and both totals must follow.
          return { [first!]: 2, [second!]: 6, total: 8, price: 70.8 };
        }),
        field('pricecheck', 'What do these cost in your store?', {}, (answering) => {
          // The same two products as in the catalog answer, since the ids are counted from 0 each
          // time.
          const [first, second] = productIds(answering, 2);
          // Here the number behind each id is a price, not an amount as in the catalog answer,
          // although both objects have the same shape.
          return { [first!]: 9.9, [second!]: 8.2 };
        }),
        field('prouductssales', 'What did you sell today?', { unit: 'EUR', isUnitCurrency: true }, (answering) => {
          // The id goes into the row twice, as the reference and inside the product, so it is
          // taken once to keep the two equal.
          const [productRef] = productIds(answering, 1);
          // A list with one row for each product sold. The value is count times price, 7 × 9.9 =
          // 69.3, written out by hand. Title and price of the product are copied into the row
          // rather than looked up, so they don't follow a change to the product itself.
          return [
            {
              productRef,
              product: { _id: productRef, title: 'House blend', price: 9.9 },
              count: 7,
              weight: 1,
              price: 9.9,
              value: 69.3,
            },
          ];
        }),
      ],
      'To play': [
        fixed('missingword', 'Fill the gaps', ['eye level', 'edge'], {
          sentence: 'What sells best stands at ((eye level)), and every product begins at the ((edge)) of the shelf.',
          complexSentence: 'What sells best stands at ((eye level)), and every product begins at the ((edge)) of the shelf.',
          answer: ['eye level', 'edge'],
          values: ['edge', 'floor', 'eye level'],
          complexMissingWordValues: [['floor']],
        }),
        fixed(
          'categorizewords',
          'Cold or dry?',
          [
            ['Milk', 'Butter'],
            ['Rice', 'Tea'],
          ],
          {
            categories: ['Cold', 'Dry'],
            complexWordsCategories: [['Cold', 'Dry']],
            values: ['Rice', 'Milk', 'Tea', 'Butter'],
            complexAnswer: [
              ['Milk', 'Butter'],
              ['Rice', 'Tea'],
            ],
          },
        ),
        fixed('swipecards', 'Good or bad for the shelf?', [['An open packet'], ['A clean edge', 'Labels on the left']], {
          swipeMode: 'text',
          categories: ['Bad', 'Good'],
          complexSwipeCategories: [['Bad', 'Good']],
          values: ['A clean edge', 'An open packet', 'Labels on the left'],
          complexAnswer: [['An open packet'], ['A clean edge', 'Labels on the left']],
        }),
        fixed(
          'connect',
          'What belongs together?',
          [
            ['Coffee', 'Filter'],
            ['Bread', 'Butter'],
          ],
          {
            values: [
              ['Coffee', 'Bread'],
              ['Filter', 'Butter'],
            ],
            complexConnectValues: [
              ['Coffee', 'Bread'],
              ['Filter', 'Butter'],
            ],
            complexAnswer: [
              ['Coffee', 'Filter'],
              ['Bread', 'Butter'],
            ],
          },
        ),
        fixed(
          'imagetagging',
          'What is what?',
          FRIDGE.map(({ text }) => text),
          {
            image: picture,
            annotations: FRIDGE,
            complexImageTaggingValues: { imageUrl: picture._downloadURL, annotations: FRIDGE },
            answer: FRIDGE.map(({ text }) => text),
            values: [...FRIDGE.map(({ text }) => text), 'Best seller'],
          },
        ),
        fixed('selectchat', 'A customer wants another colour', 'Let me look, one moment.', {
          sentence: 'Do you have this in blue?',
          values: ['No.', 'Let me look, one moment.', 'Look online.'],
          answer: ['Let me look, one moment.'],
        }),
        fixed('scorm', 'A course from elsewhere', 80, { min: 60 }),
      ],
    },
  };
}
