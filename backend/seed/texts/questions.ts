/** Questions with their answers, and articles that somebody has written for all. */
import type { DrawingKind } from '../drawings/drawing-names';

export interface QuestionText {
  title: string;
  description: string;
  /** How many days ago it was written. */
  age: number;
  answers: string[];
  /** The number of the right answer. */
  right?: number;
  tags?: string[];
  /** For whom it is; without this, for everybody. */
  to?: 'region';
  isFrench?: boolean;
  picture?: [DrawingKind, string];
}

export interface ArticleText {
  title: string;
  text: string;
  age: number;
  tags: string[];
  version?: number;
  comments?: string[];
  /** The number of a demo document that it shows. */
  file?: number;
  picture?: [DrawingKind, string];
}

export const QUESTIONS: QuestionText[] = [
  {
    title: 'How do I wrap round things?',
    age: 0,
    tags: ['gifts'],
    right: 0,
    description: 'The candles and the globes roll away, and the paper tears.',
    picture: ['display', 'gifts'],
    answers: ['Like a sweet: roll it in, then turn both ends.', 'Or in a bag, with a ribbon. Nobody has complained yet.'],
  },
  {
    title: 'Can a gift go back without its receipt?',
    age: 0,
    tags: ['gifts', 'till'],
    right: 1,
    description: 'Three people asked on Saturday alone.',
    answers: [
      'We always ask for the card it was paid with.',
      'Yes, for a voucher of the same value.',
      'The number on the label is enough.',
    ],
  },
  {
    title: 'Où sont les rubans rouges cette année ?',
    age: 1,
    tags: ['gifts'],
    isFrench: true,
    description: 'Il nous en reste deux rouleaux.',
    answers: ['Dans le carton des sapins, tout en bas.', 'We have ten too many, I will send you five.'],
  },
  {
    title: 'Who pays for the gift cards that we send by post?',
    age: 1,
    tags: ['gifts', 'till'],
    to: 'region',
    description: 'The stamps come out of our till.',
    answers: [],
  },
  {
    title: 'Is there paper for very large boxes?',
    age: 2,
    tags: ['gifts'],
    right: 0,
    description: 'The roll is sixty centimetres wide.',
    answers: ['Order the long roll with the bags.', 'Two sheets, and a ribbon over the seam.'],
  },
  {
    title: 'How early do we start with gift wrapping?',
    age: 3,
    tags: ['gifts'],
    description: 'Last year the queue was at the door by the fifth.',
    answers: ['First of December, every day from four.', 'On Saturdays already in November.'],
  },
  {
    title: 'How do I say no to a discount, kindly?',
    age: 16,
    tags: ['customers'],
    right: 2,
    description: 'Some ask at every visit.',
    answers: [
      'Smile and say the price again.',
      'Tell them about the next sale.',
      'Offer something that costs us nothing: wrapping, a bag, advice.',
      'I say that it would not be fair to the others.',
    ],
  },
  {
    title: 'What goes to the food bank in the evening?',
    age: 21,
    tags: ['delivery'],
    right: 0,
    description: 'The driver comes at eight.',
    answers: ['All that ends tomorrow, but for fish.', 'Weigh it first, the office wants the number.'],
  },
  {
    title: 'Where do I find the price of last summer?',
    age: 29,
    tags: ['till'],
    right: 0,
    description: 'A customer brings a chair back.',
    answers: ['Till, magnifying glass, then the tab "Before".', 'Or call us, we still have the catalogue.'],
  },
  {
    title: 'May customers bring their dog?',
    age: 38,
    tags: ['customers'],
    right: 1,
    description: 'It is a very small one.',
    answers: [
      'Ours has a bowl of water at the door.',
      'Yes, on a lead, but not where food lies open.',
      'A sign in the window helps.',
    ],
  },
  {
    title: 'Comment ranger les échelles le soir ?',
    age: 5,
    tags: ['safety'],
    isFrench: true,
    right: 0,
    description: 'Elles bloquent la sortie de secours.',
    answers: ['Couchées, derrière la réserve, avec la chaîne.'],
  },
  {
    title: 'Quel code pour les bouteilles consignées ?',
    age: 9,
    tags: ['till'],
    isFrench: true,
    description: 'La caisse ne connaît pas le 4011.',
    answers: ['Essaie 4110, il est nouveau.'],
  },
  {
    title: 'The scanner beeps twice. Does it count twice?',
    age: 4,
    tags: ['till'],
    right: 0,
    description: 'I am afraid to charge people for two.',
    answers: ['No, the second tone says that there is a voucher.', 'Look at the small screen, it shows the number.'],
  },
  {
    title: 'How do you keep tall plants upright in the window?',
    age: 7,
    tags: ['window'],
    right: 0,
    description: 'They lean towards the light.',
    picture: ['storefront', 'plants'],
    answers: ['Turn them every morning.', 'A stone in the pot, below the earth.'],
  },
  {
    title: 'Which way round does the promotion frame go?',
    age: 8,
    tags: ['window'],
    description: 'It has two fronts.',
    answers: ['The white side is for inside.'],
  },
  {
    title: 'What if the delivery comes while nobody is at the back?',
    age: 10,
    tags: ['delivery'],
    to: 'region',
    right: 1,
    description: 'Twice this month the driver has left again.',
    answers: ['Put your number on the door.', 'There is a bell in the small store, ask the office for one.'],
  },
  {
    title: 'How long may a pallet stand in the aisle?',
    age: 13,
    tags: ['delivery', 'safety'],
    right: 0,
    description: 'On Mondays we have six of them.',
    answers: ['While somebody works on it. Never alone.', 'We do ours before opening.'],
  },
  {
    title: 'Does anybody know the new alarm?',
    age: 15,
    tags: ['safety'],
    description: 'It asks for a second code on Sundays.',
    answers: ['The second code is the date, backwards.', 'Please do not write codes here, call the help desk.'],
  },
  {
    title: 'How do I take back a payment by phone?',
    age: 19,
    tags: ['till'],
    right: 0,
    description: 'The customer has changed to another one.',
    answers: ['The bank sends it to the card behind it, whatever the phone.'],
  },
  {
    title: 'What do you answer when something is sold out?',
    age: 26,
    tags: ['customers'],
    right: 0,
    description: '"Sorry" feels short.',
    answers: ['Look in the other stores, and put one aside.', 'Show what is like it, people often take that.'],
  },
  {
    title: 'How many lights may the window have at night?',
    age: 31,
    tags: ['window'],
    right: 1,
    description: 'The town has written to us.',
    answers: ['We switch everything off at ten.', 'None after one in the morning, that is the law here.'],
  },
  {
    title: 'Is there a list of what breaks most often?',
    age: 41,
    tags: ['delivery'],
    description: 'I would open those boxes first.',
    answers: ['Glass, lamps, and everything with a lid.'],
  },
  {
    title: 'How do I train somebody in one afternoon?',
    age: 52,
    tags: ['team'],
    right: 0,
    description: 'Our help starts on Saturday.',
    answers: [
      'Till first, the rest beside somebody.',
      'The course "First day" takes forty minutes.',
      'Let them greet people, that is half of it.',
    ],
  },
  {
    title: 'Who swaps a Saturday with me?',
    age: 2,
    tags: ['team'],
    to: 'region',
    description: 'My sister marries.',
    answers: ['I can, if you take my Monday.'],
  },
  {
    title: 'What is the best way to fold the large towels?',
    age: 63,
    tags: ['window'],
    right: 1,
    description: 'Ours fall over.',
    picture: ['display', 'towels'],
    answers: ['In half, then roll.', 'Three times, the fold to the front.'],
  },
  {
    title: 'Can we keep the ice cream freezer in winter?',
    age: 84,
    tags: ['delivery'],
    description: 'It stands where the sledges should be.',
    answers: ['Ours is in the storeroom, switched off and open.'],
  },
  {
    title: 'Why does the tablet ask for an update each morning?',
    age: 12,
    tags: ['till'],
    right: 0,
    description: 'It takes ten minutes.',
    answers: ['Let it lie on its charger over night, then it does it alone.'],
  },
  {
    title: 'How do you label what has no room for a label?',
    age: 95,
    tags: ['window'],
    right: 0,
    description: 'Pencils, thimbles, marbles.',
    answers: ['One price for the whole bowl.', 'A card behind it, with an arrow.'],
  },
  {
    title: 'Do we count the display when we count the stock?',
    age: 108,
    tags: ['delivery'],
    right: 0,
    description: 'Every year somebody says something else.',
    answers: ['Yes, everything that could be sold.', 'Not the broken ones.'],
  },
  {
    title: 'What helps against cold feet at the till?',
    age: 6,
    tags: ['team'],
    description: 'The door opens all day.',
    answers: ['A mat of cork, the office pays for it.', 'Wool.', 'We change places every two hours.'],
  },
  {
    title: 'How do I tell a customer that we close?',
    age: 45,
    tags: ['customers'],
    right: 0,
    description: 'He reads books here, every evening.',
    answers: ['Ten minutes before, with the offer to put it aside.', 'Turn down the music.'],
  },
  {
    title: 'Where do the empty boxes of the machine go?',
    age: 70,
    tags: ['delivery'],
    description: 'They are not paper, and not plastic.',
    answers: ['Back with the driver.'],
  },
  {
    title: 'May I take a photo of a customer for the wall?',
    age: 33,
    tags: ['customers'],
    right: 0,
    description: 'He has been coming for forty years.',
    answers: ['Ask him, and let him sign the form.', 'What a lovely idea!'],
  },
];

const article = (title: string, age: number, tags: string, text: string, more: Partial<ArticleText> = {}): ArticleText => ({
  title,
  age,
  text,
  tags: tags.split(' '),
  ...more,
});

/** The number of the first article: those below are left for questions. */
export const FIRST_ARTICLE = 1000;

export const ARTICLES: ArticleText[] = [
  article(
    'Opening the store',
    4,
    'team',
    'In this order:</p><ol><li>Lights &amp; till</li><li>Door</li><li>Music</li></ol><p>Whoever opens writes his name on the board. Films: www.good-morning.example',
    {
      version: 3,
      file: 0,
      comments: ['The music starts by itself now.'],
    },
  ),
  article('Closing the store', 12, 'team safety', 'Count the till with two people. Then windows, back door, alarm, front door.', {
    version: 2,
  }),
  article('Gift wrapping in four steps', 6, 'gifts', 'Measure, cut, fold, tape. A ribbon hides what went wrong.', {
    picture: ['display', 'ribbons'],
    comments: ['Step three has saved my December.', 'Could we have a film of it?'],
  }),
  article(
    'Returns without a receipt',
    18,
    'till customers',
    'Look at the label, look at the date, be kind. Below fifty you decide alone.',
    { version: 2, file: 1 },
  ),
  article(
    'What to do when the power goes',
    30,
    'safety',
    'Guide people to the door, close the till by hand, call the number on the fuse box.',
  ),
  article(
    'The first five minutes of a complaint',
    37,
    'customers',
    'Listen to the end. Say it again in your own words. Then offer two ways, never one.',
    {
      comments: ['Two ways, that is the trick.'],
    },
  ),
  article(
    'Reading a delivery note',
    44,
    'delivery',
    'The left column is what was ordered, the right one what was sent. Only the right one is paid for.',
  ),
  article(
    'How windows are judged',
    51,
    'window',
    'From three metres, in two seconds: what is it, what does it cost, why today?',
    {
      file: 2,
      picture: ['storefront', 'judged'],
    },
  ),
  article('Cleaning the coffee machine', 58, 'team', 'Every evening with water, on Fridays with the powder. Never with soap.'),
  article(
    'Dates on the shelf',
    65,
    'delivery',
    'New things go to the back. What ends within three days comes to the front, with the red label.',
    { version: 4 },
  ),
  article('Talking about care for wood', 72, 'customers', 'Oil twice a year, a cloth, no sun. More than that nobody remembers.'),
  article(
    'Lifting heavy boxes',
    79,
    'safety',
    'Bend your knees, keep it close, turn with your feet. Above twenty kilos there are two of you.',
  ),
  article('Vouchers and gift cards', 86, 'till gifts', 'Vouchers have an end, gift cards have none. Both can be used in parts.'),
  article(
    'When somebody faints',
    93,
    'safety',
    'Lay them down, raise their legs, call 112. The kit hangs beside the staff door.',
    { file: 3 },
  ),
  article('Sorting waste', 101, 'delivery', 'Card is flat, film is clean, wood is stacked. All else costs money.'),
  article('Writing a good price card', 108, 'window', 'The name, one reason, the price. In this order, and never more.'),
  article('Phone orders', 116, 'customers till', 'Write down name, number and day. Put it aside at once, not later.'),
  article(
    'Keys and who has them',
    123,
    'safety team',
    'Each key has a number and one name. Whoever gives it away writes that down.',
  ),
  article(
    'Setting up the summer terrace',
    131,
    'window',
    'Umbrellas first, then tables, flowers last. The pavement belongs to everybody.',
  ),
  article('Lost and found', 139, 'customers', 'Two weeks in the box, then to the town. Phones go there the same day.'),
  article('Taking stock', 146, 'delivery', 'Two people, one shelf: one counts, one writes. Change after an hour.', {
    version: 2,
  }),
  article(
    'Speaking to tourists',
    154,
    'customers',
    'Short words, a smile, and the number on paper. Translate with the phone if you must.',
  ),
  article(
    'Holidays and who may take them',
    161,
    'team',
    'Ask before March. Whoever has children in school chooses first for the summer.',
  ),
  article('Looking after plants', 169, 'window', 'A finger in the earth tells more than a plan. Water in the morning.'),
  article('The words on our bags', 176, 'gifts', 'They have been the same since the first store. Please do not write on them.'),
];
