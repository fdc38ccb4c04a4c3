/** The texts of the courses. Their lessons are made of their facts. */

/** A question, its right answer, two wrong ones, and an explanation. */
type Fact = [question: string, right: string, wrong: string, also: string, why: string];

/**
 * A course has no id or number of its own here; its position in COURSES is what others can refer
 * to. COMPETENCIES relies on that: its 14 entries belong to the first 14 courses, so number 6,
 * "Gifts", goes with the gift wrapping and number 7, "Books", with "A book for everybody". The
 * seven short courses after them have no entry, and looking one up gives undefined. Whoever
 * inserts, removes or moves one of the first 14 must do the same in COMPETENCIES, and must keep
 * the courses for both editions in the first seven places.
 */
export interface CourseText {
  /**
   * Plain text, in which "&" and apostrophes stand as they are, so it needs escaping wherever it
   * is put into HTML. Lengths differ widely, from "FAQ" to whole phrases. For the courses made by
   * short() the title also decides the age, so renaming one of them moves its date as well.
   */
  title: string;
  /**
   * Plain text that may run over several lines. Most courses have a single line, but the one about
   * the full Saturday has line breaks, items that begin with "- ", and a web address at its end.
   * Code that shows or shortens a description has to cope with these, and must not take the first
   * line for the whole. The same goes for the explanation of a fact: the first one of that course
   * holds a list, too.
   */
  description: string;
  /** How many days ago the course was made. */
  age: number;
  /**
   * Six hexadecimal digits after a "#". The type is a plain string, so a mistyped colour compiles.
   * Colours repeat and cannot tell courses apart: "#7577ff" belongs to the welcome, the gift
   * wrapping and the first team, and short() gives it to all of its courses.
   */
  color: string;
  /**
   * The position of the category in CATEGORIES, counted from 0: the course about lifting has 3,
   * which is "Safe and well", and "Your first team" has 4, which is "Leading a team". The type is
   * any number, so the compiler does not notice a 5, for which there is no category. The valid
   * range is 0 to 4 and grows only when CATEGORIES does.
   */
  category: number;
  /**
   * These are the titles of the lessons, and the position alone says which lesson a title is for.
   * In the course about lifting, "Your back" is the page to read, "Knees or back?" the quiz and
   * "Watch the feet" the film. Swapping two titles compiles, but puts them over the wrong lessons.
   * The first two are required. The others can only be left out from the end, so a course with a
   * last lesson needs a film and a second one, too. The long courses have all five titles, the
   * short ones just the first two.
   */
  lessons: [read: string, quiz: string, film?: string, second?: string, last?: string];
  /**
   * Six for each long course and two for each short one, so code that picks facts by number must
   * not count on six. Within a fact the right answer comes first of the three: for "How many
   * strips of tape?" it is "Three", before "Eight" and "None". Whoever shows the answers in this
   * order gives the solution away. All five parts are strings, so the compiler notices a missing
   * one but not two that are swapped. Some wrong answers are cut short and lean on the right one,
   * as "Of one sheet" does after "The weight of a square metre".
   */
  facts: Fact[];
}

/**
 * Courses refer to these by position, so the order is part of the data. A new category belongs at
 * the end: put at the front, it would move each course one category back without any error, and
 * the lifting course, with its 3, would land in "Goods and shelves". Removing one has the same
 * effect on those behind it and leaves the highest number without a category. At present each of
 * the five has at least two courses. The icon is a plain string, so a wrong name is not noticed
 * when compiling.
 */
export const CATEGORIES: [title: string, icon: string][] = [
  ['First steps', 'star'],
  ['Selling', 'basket'],
  ['Goods and shelves', 'catalogue'],
  ['Safe and well', 'heart'],
  ['Leading a team', 'group'],
];

/**
 * Neither the icon nor the colour identifies a badge: "group" stands for both "Saturday hero" and
 * "Team builder", and "#276ef1" for both "Saturday hero" and "Quick folder". Only the two together
 * differ from badge to badge, so a new one should get a pair that is not taken yet, or it will
 * look like another. The titles are all different. The three parts are strings, and swapping icon
 * and colour would compile. Unlike the categories, no course text refers to a badge by its number.
 */
export const BADGES: [title: string, icon: string, color: string][] = [
  ['Good start', 'star', '#7577ff'],
  ['Saturday hero', 'group', '#276ef1'],
  ['Window artist', 'image', '#a44ad0'],
  ['Fresh eye', 'check', '#2ba47d'],
  ['Peacemaker', 'heart', '#d44333'],
  ['Strong back', 'medal', '#fcae49'],
  ['Quick folder', 'stop-watch', '#276ef1'],
  ['Storyteller', 'chat', '#a44ad0'],
  ['Team builder', 'group', '#2ba47d'],
];

/** What each course teaches, in the order of the courses. */
// prettier-ignore
export const COMPETENCIES = [
  'Advice', 'Selling', 'Windows', 'Fresh food', 'Advice', 'Safety', 'Gifts', 'Books', 'Events', 'Paper and pens', 'Safety', 'Leading',
  'Healthy work', 'Selling',
];

/** The first seven courses are in both editions. */
export const COURSES: CourseText[] = [
  {
    title: 'Welcome to the store',
    description: 'Your first week: till, storeroom, people.',
    age: 390,
    color: '#7577ff',
    category: 0,
    lessons: ['How a day goes', 'Till and storeroom', 'Opening in the morning', 'People to know', 'Your first week'],
    facts: [
      [
        'Who opens the till in the morning?',
        'Two people together',
        'Whoever comes first',
        'The manager alone',
        'Two people count, and both sign.',
      ],
      [
        'Where do deliveries go first?',
        'Into the storeroom',
        'Onto the shelf',
        'Beside the till',
        'There they are counted before anybody sells them.',
      ],
      [
        'What do you do before your first customer?',
        'Walk through the store once',
        'Switch on the music',
        'Count your own money',
        'You see what is missing, and customers do not.',
      ],
      [
        'Whom do you ask when you do not know?',
        'Any colleague nearby',
        'Nobody in the first week',
        'Only head office',
        'Everybody here has had a first day.',
      ],
      [
        'When is your break?',
        'When a colleague takes your place',
        'Whenever it is quiet',
        'After closing',
        'So the floor is never empty.',
      ],
      [
        'What stays in your locker?',
        'Your phone',
        'Your name tag',
        'The storeroom key',
        'Your name tag belongs on you, and the key into its box.',
      ],
    ],
  },
  {
    title: 'Selling on a full Saturday',
    description:
      'How to look after three customers at once:\n- greet the third,\n- serve the first,\n- do not lose the second.\n\nFilms: www.full-saturday.example',
    age: 310,
    color: '#276ef1',
    category: 1,
    lessons: ['Three at once', 'Who comes first?', 'A full shelf in ten minutes', 'Against the clock', 'Saturday, 3 p.m.'],
    facts: [
      [
        'Two customers wait, a third comes in. What first?',
        'Greet the third one',
        'Look away',
        'Call for help at once',
        'Who was greeted waits gladly:\n- look up,\n- smile,\n- say “I’m with you in a minute.”',
      ],
      [
        'Somebody asks while you serve. What do you say?',
        '“I am with you in a minute.”',
        '“Please queue.”',
        'Nothing',
        'A minute is a promise, and easily kept.',
      ],
      [
        'How long does a customer wait without a word?',
        'Two minutes',
        'Ten minutes',
        'As long as it takes',
        'After two minutes most look for the door.',
      ],
      [
        'The queue reaches the door. What helps most?',
        'A second till',
        'Working in silence',
        'A sign',
        'People wait as long as something moves.',
      ],
      [
        'When do you tidy the shelves?',
        'Between two customers',
        'In the evening only',
        'When told',
        'One handful each time, and it never piles up.',
      ],
      ['Who carries the heavy box?', 'Two of you', 'The youngest', 'The customer', 'Nobody is in such a hurry.'],
    ],
  },
  {
    title: 'A window that stops people',
    description: 'Light, height and one idea at a time.',
    age: 240,
    color: '#fc459e',
    category: 2,
    lessons: ['One idea at a time', 'Light and height', 'From empty to full', 'How sure are you?', 'Your own window'],
    facts: [
      ['How many ideas does a window show?', 'One', 'Three', 'As many as fit', 'People pass in three seconds.'],
      ['Where does the most important thing stand?', 'At eye level', 'On the floor', 'Under the ceiling', 'Nobody looks for it.'],
      [
        'Where does the light come from?',
        'From the front, above',
        'From behind',
        'From below',
        'Else people see themselves, or shadows.',
      ],
      [
        'How often does the window change?',
        'Every two weeks',
        'Once a year',
        'Every day',
        'Who passes daily has seen it by then.',
      ],
      [
        'What is beside each product?',
        'Its price',
        'Its box',
        'Another one like it',
        'Without a price people guess, and guess too high.',
      ],
      ['Who checks the window?', 'Somebody from outside', 'Nobody', 'Whoever built it', 'Two steps back, across the street.'],
    ],
  },
  {
    title: 'Fresh until the last day',
    description: 'Dates, markdowns and what goes to the food bank.',
    age: 170,
    color: '#2ba47d',
    category: 2,
    lessons: ['Dates on the shelf', 'First in, first out', 'Filling the cold shelf', 'Markdowns', 'The last day'],
    facts: [
      ['Where does the new milk go?', 'Behind the old one', 'In front', 'Anywhere', 'What expires first is taken first.'],
      ['When is the price reduced?', 'Two days before the date', 'On the day after', 'Never', 'Two days are enough to eat it.'],
      [
        'What happens after “best before”?',
        'It may still be good',
        'It is poisonous',
        'It costs more',
        'Only “use by” is a limit.',
      ],
      ['How cold is the cold shelf?', '4 °C', '12 °C', '-5 °C', 'At 12 °C a day counts for three.'],
      ['Who gets what nobody bought?', 'The food bank', 'The bin', 'Nobody', 'They come at seven each evening.'],
      [
        'How often do you look at the dates?',
        'Every morning',
        'On Mondays',
        'When somebody complains',
        'Ten minutes, before the doors open.',
      ],
    ],
  },
  {
    title: 'FAQ',
    description: 'What customers complain about, and how both sides leave content.',
    age: 96,
    color: '#ff6402',
    category: 1,
    lessons: ['Listen first', 'The right order', 'A calm voice', 'Returns', 'Both leave content'],
    facts: [
      ['What comes first in a complaint?', 'Listening', 'Explaining', 'Paying back', 'Most only want to be heard.'],
      ['What do you never say?', '“That cannot be.”', '“I am sorry.”', '“Let me see.”', 'It is there, so it can be.'],
      ['Without a receipt, what helps?', 'The card payment', 'A witness', 'Nothing', 'The bank knows the day and the sum.'],
      ['Who decides about a small refund?', 'You', 'Head office', 'The customer', 'Up to fifty you need not ask.'],
      ['Somebody shouts. What do you do?', 'Speak more quietly', 'Shout back', 'Walk away', 'Nobody shouts alone for long.'],
      ['What do you do afterwards?', 'Write it down', 'Forget it', 'Tell other customers', 'The third time it is no accident.'],
    ],
  },
  {
    title: 'Lifting without pain',
    description: 'Ten minutes that save your back.',
    age: 41,
    color: '#d44333',
    category: 3,
    lessons: ['Your back', 'Knees or back?', 'Watch the feet', 'Ten kilos', 'Every day'],
    facts: [
      ['What do you bend?', 'The knees', 'The back', 'The neck', 'Your legs are the stronger part.'],
      [
        'Where do you hold the box?',
        'Close to the body',
        'With long arms',
        'On one shoulder',
        'At arm’s length it weighs ten times as much.',
      ],
      [
        'How much do you lift alone?',
        'Up to 15 kg',
        'Up to 40 kg',
        'Everything',
        'Above that there are two of you, or a trolley.',
      ],
      ['How do you turn with a box?', 'With your feet', 'With your back', 'Quickly', 'Small steps, and the back stays straight.'],
      ['Where do heavy things stand?', 'At hip height', 'On top', 'On the floor', 'So nobody bends or stretches.'],
      ['It hurts. What now?', 'Stop and say so', 'Go on', 'Wait until Sunday', 'One day off is shorter than six weeks.'],
    ],
  },
  {
    title: 'Gift wrapping in ninety seconds',
    description: 'Three folds for everything that is square.',
    age: 9,
    color: '#7577ff',
    category: 1,
    lessons: ['Three folds', 'Paper and ribbon', 'Ninety seconds', 'Round things', 'The gift table'],
    facts: [
      [
        'How long is the paper?',
        'Once around and a hand',
        'Twice around',
        'Half around',
        'A hand’s width is enough for the fold.',
      ],
      [
        'Which side is up on the table?',
        'The printed side down',
        'The printed side up',
        'It does not matter',
        'You fold towards yourself.',
      ],
      ['How many strips of tape?', 'Three', 'Eight', 'None', 'One for the seam, one for each end.'],
      [
        'What do you ask first?',
        'Whether the price is off',
        'Who it is for',
        'How much it cost',
        'It happens to everybody once.',
      ],
      ['How do you wrap a ball?', 'Like a sweet', 'Like a box', 'Not at all', 'Two ribbons, and it looks meant.'],
      ['What goes into the bag?', 'The gift receipt', 'The tape', 'The scissors', 'So it can be exchanged without the price.'],
    ],
  },
  {
    title: 'A book for everybody',
    description: 'Three questions, and you know what to recommend.',
    age: 220,
    color: '#276ef1',
    category: 1,
    lessons: ['Three questions', 'For whom?', 'At the table', 'Quick advice', 'A book for you'],
    facts: [
      [
        'What do you ask first?',
        'What they liked last',
        'What it may cost',
        'How old they are',
        'The last good book leads to the next.',
      ],
      ['How many books do you show?', 'Three', 'One', 'Ten', 'One is no choice, ten are work.'],
      [
        'You have not read it. What do you say?',
        'Who in the team has',
        'That it is great',
        'Nothing',
        'People notice, and colleagues are glad.',
      ],
      ['Where do you put the book?', 'Into their hands', 'Back on the shelf', 'On the till', 'What somebody holds is half sold.'],
      [
        'It is a gift for a child. What matters?',
        'What the child likes',
        'What the parents read',
        'The cover',
        'Dinosaurs beat prizes.',
      ],
      [
        'It is sold out. What now?',
        'Order it for tomorrow',
        'Send them away',
        'Offer any other',
        'Before noon it is there the next day.',
      ],
    ],
  },
  {
    title: 'Reading aloud',
    description: 'How the Saturday hour becomes the best of the week.',
    age: 150,
    color: '#fc459e',
    category: 4,
    lessons: ['Before they come', 'A circle of chairs', 'The first page', 'When it gets loud', 'Your own hour'],
    facts: [
      [
        'How long do you read to five-year-olds?',
        '15 minutes',
        '45 minutes',
        'Until the end',
        'Then there is something to paint.',
      ],
      ['Where do you sit?', 'At their height', 'On a table', 'Behind them', 'They read your face, too.'],
      ['Somebody interrupts. What do you do?', 'Answer, then read on', 'Be strict', 'Stop', 'It is their story as well.'],
      [
        'How do you hold the book?',
        'Pictures to the children',
        'Close to your eyes',
        'On your knees',
        'You know the text by then.',
      ],
      ['How many children fit in?', 'Twelve', 'Forty', 'Three', 'Then all see the pictures.'],
      ['What comes after the story?', 'A question', 'The bill', 'The next story', '“What would you have done?”'],
    ],
  },
  {
    title: 'Paper, pens and ink',
    description: 'What writes on what, and why some people come back for it.',
    age: 120,
    color: '#2ba47d',
    category: 2,
    lessons: ['What paper is', 'Which pen?', 'The pen wall', 'Ink', 'Write a letter'],
    facts: [
      ['Which paper suits a fountain pen?', 'Smooth, 90 g', 'Newsprint', 'Tissue', 'Rough paper drinks the ink.'],
      ['What does “80 g” mean?', 'The weight of a square metre', 'Of one sheet', 'Of a pack', 'So it says how thick it is.'],
      ['A pen scratches. Why?', 'The nib is bent', 'The ink is blue', 'It is new', 'New ones glide at once.'],
      ['Which ink stays in water?', 'Pigment ink', 'Royal blue', 'Red ink', 'For signatures and envelopes.'],
      [
        'How do left-handers write without smears?',
        'With quick-drying ink',
        'With a brush',
        'Upside down',
        'There is a pen for them on the wall, too.',
      ],
      [
        'How do you let people try?',
        'With a full pad at the shelf',
        'On their hand',
        'Not at all',
        'Who writes a line mostly buys.',
      ],
    ],
  },
  {
    title: 'Fire, and what to do',
    description: 'Alarms, ways out and who counts the people.',
    age: 75,
    color: '#d44333',
    category: 3,
    lessons: ['When it rings', 'The way out', 'The extinguisher', 'Who counts?', 'Once for real'],
    facts: [
      ['The alarm rings. What first?', 'Everybody leaves', 'Find the fire', 'Close the till', 'Money can wait.'],
      ['Which way do people take?', 'The nearest exit', 'The main door', 'The lift', 'Most run to where they came in.'],
      ['Where do you meet?', 'At the corner opposite', 'In the storeroom', 'At home', 'There somebody counts.'],
      [
        'Where do you aim the extinguisher?',
        'At the foot of the flames',
        'At the smoke',
        'At the ceiling',
        'There is what burns.',
      ],
      ['What never stands before an exit?', 'Anything', 'Only heavy boxes', 'Only chairs', 'In the dark everything is heavy.'],
      ['Who calls 112?', 'Whoever sees it first', 'The manager', 'Head office', 'Two calls are better than none.'],
    ],
  },
  {
    title: 'Your first team',
    description: 'Yesterday a colleague, today you plan the week.',
    age: 60,
    color: '#7577ff',
    category: 4,
    lessons: ['A new role', 'Plan the week', 'The morning round', 'Say it well', 'Ninety days'],
    facts: [
      ['What do you do on the first day?', 'Talk to each of them', 'Change the plan', 'Stay in the office', 'They wonder, too.'],
      ['When does the plan for the week come out?', 'Two weeks ahead', 'On Monday', 'Every evening', 'People have lives.'],
      ['How long is the morning round?', 'Five minutes', 'An hour', 'As long as it takes', 'Standing, and everybody speaks.'],
      [
        'Somebody is late again. Where do you say it?',
        'Alone with them',
        'Before the team',
        'In a message',
        'Praise is loud, the rest is not.',
      ],
      [
        'Who works on Christmas Eve?',
        'Those who have not last year',
        'The youngest',
        'Always you',
        'Write it down, and it is fair.',
      ],
      ['A friend asks for a favour. What holds?', 'The same as for all', 'An exception', 'Silence', 'They all know by noon.'],
    ],
  },
  {
    title: 'Screens without sore eyes',
    description: 'How you sit, how you look, and when you get up.',
    age: 33,
    color: '#276ef1',
    category: 3,
    lessons: ['Chair and table', 'Look away', 'Two minutes to stretch', 'Light', 'Your place'],
    facts: [
      ['How far away is the screen?', 'An arm’s length', 'A hand’s width', 'Two metres', 'Closer, and the eyes work all day.'],
      ['How often do you look away?', 'Every 20 minutes', 'At noon', 'Never', 'Twenty seconds out of the window.'],
      ['Where does the window stand?', 'At your side', 'Behind the screen', 'Behind you', 'So nothing dazzles or mirrors.'],
      ['How high is the top of the screen?', 'At eye level', 'Above your head', 'On the table', 'Your neck stays long.'],
      ['Where are your feet?', 'Flat on the floor', 'Under the chair', 'On the table', 'If not, take a footrest.'],
      ['What do you do each hour?', 'Get up', 'Drink coffee', 'Change the chair', 'A phone call works standing, too.'],
    ],
  },
  {
    title: 'The new school year',
    description: 'Lists, labels and the longest queue of the summer.',
    age: 14,
    color: '#ff6402',
    category: 0,
    lessons: ['What is on the list', 'Labels', 'Building the island', 'The longest queue', 'Ready for August'],
    facts: [
      [
        'What do you do with a school list?',
        'Fill the basket for them',
        'Point at the shelf',
        'Copy it',
        'Ten minutes of theirs are three of yours.',
      ],
      ['When do most families come?', 'The last Saturday', 'In June', 'On Mondays', 'Plan two more people for it.'],
      ['What runs out first?', 'Exercise books with margins', 'Globes', 'Ink', 'Order twice as many.'],
      ['Where do the lists hang?', 'At the entrance', 'At the till', 'In the office', 'Then nobody looks for them inside.'],
      ['What do you offer each family?', 'Name labels', 'A second bag', 'A calendar', 'They need forty of them by Monday.'],
      [
        'A book is missing. What now?',
        'Bring it to the school',
        'Cross it out',
        'Send them elsewhere',
        'We pass there each morning.',
      ],
    ],
  },
  short('Books & biscuits', 'Our café: two tables, and nobody waits.', 1, 'The café', 'Tea or coffee?', [
    ['Who clears the tables?', 'Whoever passes', 'The guests', 'The last one', 'One cup at a time.'],
    ['May guests read books that are for sale?', 'Yes, without a cup', 'Never', 'Only old ones', 'The cup stays on the table.'],
  ]),
  short("Children's corner", 'Small chairs, and who picks up the bricks.', 2, 'Small readers', 'Bricks and books', [
    ['How high is the top shelf?', 'One metre', 'Two metres', 'It has none', 'They take the books themselves.'],
    ['Who looks after the children?', 'Their parents', 'You', 'Nobody', 'Say so kindly, with a smile.'],
  ]),
  short('Lost & found', 'Where the umbrellas go.', 3, 'The box', 'Whose umbrella?', [
    ['How long do we keep things?', 'Three months', 'One day', 'For ever', 'Then the charity shop gets them.'],
    ['Somebody asks for a purse. What first?', 'What was in it?', 'Here it is', 'Come back later', 'Its owner knows.'],
  ]),
  short('Orders by phone', 'A name, a title, a number.', 1, 'The phone rings', 'Did you get that?', [
    ['What do you say at the end?', 'You repeat the order', 'Nothing', 'The price only', 'Half of all mistakes end there.'],
    ['Where do you write it down?', 'In the list of orders', 'On your hand', 'On a receipt', 'So that others can help.'],
  ]),
  short('Keys & alarms', 'Who opens, who closes, and what beeps.', 3, 'Four keys', 'It beeps', [
    ['The alarm goes off. Whom do you call?', 'The number on the box', 'A friend', 'Nobody', 'They know you by your word.'],
    ['Who may lend his key?', 'Nobody', 'The manager', 'Everybody', 'Each key has one name.'],
  ]),
  short('Maps and travel guides', 'From A to B, and back with a book.', 2, 'Where to?', 'Old or new?', [
    ['How old may a guide be?', 'Two years', 'Ten years', 'It does not matter', 'Cafés close, mountains stay.'],
    ['What stands beside the guides?', 'The maps', 'Cookery', 'Ink', 'Who buys one needs the other.'],
  ]),
  short('Second-hand books', 'What we take, and what we pay.', 2, 'On the scales', 'Take it?', [
    ['What do we pay for a paperback?', '50p', '£5', 'Nothing', 'We sell it for two pounds.'],
    ['A page is missing. What now?', "We don't take it", 'We pay half', 'We glue it', 'Nobody wants to guess the end.'],
  ]),
];

/** A course with a page to read and a quiz. Nobody takes these any more. */
function short(title: string, description: string, category: number, read: string, quiz: string, facts: Fact[]): CourseText {
  // The length of the title spreads the ages a little without a further argument: "Lost & found"
  // has 12 characters and is 412 days old, "Maps and travel guides" has 22 and is 422. Ages may
  // coincide, as "Children's corner" and "Second-hand books" both come to 417. Starting from 400
  // keeps these courses older than the long ones, of which the oldest is 390. This has to stay a
  // function declaration: COURSES calls it further up while the module loads, which works because
  // declarations are hoisted, whereas a const would not be initialised yet and would throw.
  return { title, description, age: 400 + title.length, color: '#7577ff', category, lessons: [read, quiz], facts };
}
