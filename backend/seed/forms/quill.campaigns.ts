/*
 * Seven campaigns of a demo edition as plain data: each entry has its texts, look, days, progress
 * and the pages of its form. Nothing is computed here apart from the fields, which come from the
 * helpers in form-fields while the module loads. Whoever reads the list gets the same objects each
 * time, so a change made to one of them stays for later readers. Placeholders such as {season} are
 * left in the title as they are.
 */
import type { CampaignPlan } from './campaign-plan';
import { choice, number, photos, rating, text } from './form-fields';

/**
 * In `days` the first number is below the second, and `progress` lies between 0 and 1. “Notebook
 * wall” alone has two negative days, and the highest progress with them. Page titles are the keys
 * of `pages`, so they must differ within a form, and they keep the order in which they are
 * written.
 */
export const quillCampaigns: CampaignPlan[] = [
  {
    title: '{season} reading table',
    text: 'Twelve books, one table, right behind the door.',
    icon: 'courses',
    colour: '#0b7a75',
    days: [-2, 6],
    progress: 0.5,
    pages: {
      'The table': [
        choice('Is the table up?', 'Yes', 'Partly', 'No'),
        photos('Photos of the table', 'From the door, at eye level.', 'display'),
        text('Which title runs out first?'),
      ],
    },
  },
  {
    title: 'Signed copies count',
    text: 'How many signed copies are left after the reading tour?',
    icon: 'number',
    colour: '#276ef1',
    days: [-1, 2],
    progress: 0.35,
    pages: { Count: [number('Signed copies on the shelf', 0, 30), number('Signed copies in the store room', 0, 40)] },
  },
  {
    title: 'Story hour report',
    text: 'Saturday, eleven o’clock, small chairs.',
    icon: 'group',
    colour: '#fc459e',
    days: [-4, 3],
    progress: 0.7,
    recurring: true,
    pages: {
      'Story hour': [
        number('Children who came', 3, 28),
        rating('How did the book go down?'),
        text('What should we read next?', 'Title and author, if you know them'),
      ],
    },
  },
  {
    title: 'Fire exit check',
    text: 'No boxes, not even for a minute.',
    icon: 'security',
    colour: '#d44333',
    days: [-6, 1],
    progress: 0.85,
    recurring: true,
    pages: {
      Exits: [
        choice('Are all exits free?', 'Yes', 'No'),
        photos('The back door', 'From inside.', 'delivery'),
        choice('Does the emergency light work?', 'Yes', 'No'),
      ],
    },
  },
  {
    title: 'Notebook wall',
    text: 'The colours run from left to right, as on the plan.',
    icon: 'note',
    colour: '#fcae49',
    days: [-25, -6],
    progress: 0.98,
    pages: {
      Wall: [photos('The wall', 'Straight from the front.', 'shelf'), choice('Does it follow the plan?', 'Yes', 'Partly', 'No')],
    },
  },
  {
    title: 'Which author should visit us?',
    text: 'One vote a shop.',
    icon: 'polls',
    colour: '#3aa76d',
    type: 'poll',
    days: [-2, 12],
    progress: 0.4,
    pages: { Vote: [choice('Whom would your readers come for?', 'A novelist', 'A poet', 'An illustrator', 'A cook')] },
  },
  {
    title: 'Customer order from abroad',
    text: 'For titles that our wholesaler does not have.',
    icon: 'world',
    colour: '#276ef1',
    type: 'service',
    days: [-200, 365],
    progress: 0,
    pages: {
      Order: [text('Title and author'), number('Copies', 1, 10), choice('May it take four weeks?', 'Yes', 'No')],
      Answer: [choice('Can we get it?', 'Yes', 'No'), text('From where, and for how much?')],
    },
  },
];
