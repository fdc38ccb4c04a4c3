/** Questions that people in the shops ask each other, and the subjects of their duels. */
import type { QuestionText } from './questions';

/**
 * One list serves both editions, so the texts keep to things that any shop has, such as tills,
 * windows and receipts. The age is a single number here, not the pair of day and hour that posts
 * have. The twelve entries run from the youngest, 1, to the oldest, 330, and the gaps never shrink
 * on the way: 2, 3, 5, 6, 6, 11 and so on up to 140. A new question keeps this order if it goes in
 * by its age. Each question has one to three answers, 24 in all, and they are bare texts without
 * an author or a time.
 */
export const QUESTIONS: QuestionText[] = [
  {
    title: 'How do you keep the window free of fog in the morning?',
    description: 'Ours is white until ten.',
    age: 1,
    answers: ['Leave the inner door open over night.', 'A small fan on the floor does it.', 'We wipe it with washing-up liquid.'],
  },
  {
    title: 'Where do spare price rails come from?',
    description: 'Two of ours are broken.',
    age: 3,
    answers: ['Order them with the till rolls.', 'We have six too many in Lyon, call us.'],
  },
  {
    title: 'Can a gift card be used in two stores?',
    description: 'A customer wants to spend the rest elsewhere.',
    age: 6,
    answers: ['Yes, whatever is left stays on the card.'],
  },
  {
    title: 'What do you do with parcels that nobody fetches?',
    description: 'Three have been here for two weeks.',
    age: 11,
    answers: [
      'After ten days they go back.',
      'Call the customer first, most have just forgotten.',
      'The label for the way back is in the box.',
    ],
  },
  {
    title: 'Which lamp fits the new spotlights?',
    description: 'The one in the storeroom is too wide.',
    age: 17,
    answers: ['GU10, seven watts.', 'Take the warm ones, the cold ones make everything grey.'],
  },
  {
    title: 'Does anybody have a plan for a very small stand?',
    description: 'One metre twenty, beside the till.',
    age: 23,
    answers: [
      'Three levels, the heavy things below.',
      'We change ours every Monday.',
      'Leave one place empty, people put their bag there.',
    ],
  },
  {
    title: 'How long do you keep printed receipts?',
    description: 'The drawer is full.',
    age: 34,
    answers: ['Two months, then they go to the office.'],
  },
  {
    title: 'Who repairs the label printer?',
    description: 'It prints everything twice.',
    age: 47,
    answers: ['Switch it off for a minute, that was it here.', 'The help desk sends another one.'],
  },
  {
    title: 'How do you explain the new returns to tourists?',
    description: 'They leave tomorrow and the receipt is at the hotel.',
    age: 75,
    answers: ['The card payment is enough.', 'Write the number of the till on their bag.'],
  },
  {
    title: 'Is there a trick for counting small things?',
    description: 'Four hundred pens.',
    age: 120,
    answers: ['Weigh ten of them, then all.', 'Boxes of fifty, and never open two.'],
  },
  {
    title: 'May we play our own music?',
    description: 'The list has not changed since spring.',
    age: 190,
    answers: ['Only from the list, but you can wish for songs.'],
  },
  {
    title: 'What helps against cold feet at the entrance?',
    description: 'The door opens every ten seconds.',
    age: 330,
    answers: ['A mat of cork.', 'Take turns, half an hour each.'],
  },
];

/**
 * These are bare titles without a key, so only the wording or the position tells two duels apart.
 * Keep each wording unique. Like the questions, they do not depend on the edition, so a title
 * about bread or novels would suit only one of the two.
 */
export const DUELS = ['Know your shelves', 'Dates and prices', 'Who knows the till?', 'Window or not?', 'The great returns quiz'];
