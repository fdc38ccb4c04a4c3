/** What administrators look through when something does not work: mails, blocked addresses and problems. */
import type { Seed } from '../backend';
import { Dice } from './dice';
import { organisationOf } from './organisation';
import { daysAgo } from './times';

const MAILS = [
  'A new mission waits for you',
  'Your mission was accepted',
  'You are invited',
  'Choose a new password',
  'Weekly report',
];
const REASONS = ['No such mailbox', 'The mailbox is full', 'Marked as unwanted'];
/**
 * Each entry holds the title and then the message, in the order in which the seed takes the pair
 * apart. With "as const" the entries are tuples, so both parts keep their types.
 */
const PROBLEMS = [
  ['The sales of a day did not come', 'The file of yesterday evening is missing'],
  ['A product has no picture', 'The address of the picture answers with an error'],
  ['A store is not found on the map', 'Two streets of the town have the same name'],
] as const;

export const seed: Seed = (context) => {
  const { id, today, tenant } = context;
  const { people, signIns } = organisationOf(context);
  const dice = new Dice(`${tenant.domain}/administration`);
  const readers = people.filter(({ email }) => email);
  // Each call draws the hour and then the minute. The hour starts at 8, so mails and problems fall
  // into the working day.
  const at = (days: number) => daysAgo(today, days, 8 + Math.floor(dice.between(0, 10)), Math.floor(dice.between(0, 60)));
  // Mails to people who can sign in arrive: their addresses are not blocked.
  const blocked = readers.filter((person) => !Object.values(signIns).includes(person)).slice(-6);
  return {
    emailEvents: Array.from({ length: 200 }, (_, number) => {
      // One draw of the recipient decides the kind of event too: a blocked address gets only
      // bounces and the others only deliveries, so the events agree with the suppression list
      // below. Eight events share a day: number 0 is from yesterday, number 199 is 1 + 24 = 25
      // days old.
      const recipient = dice.pick(readers);
      const isBounce = blocked.includes(recipient);
      return {
        _id: id('mail event', number),
        recipient: recipient.email,
        subject: dice.pick(MAILS),
        provider: 'local',
        from: `news@${tenant.domain}`,
        messageId: id('mail', number),
        _ect: at(1 + Math.floor(number / 8)),
        ...(isBounce ? { type: 'bounce', bounceReason: dice.pick(REASONS) } : { type: 'delivery' }),
      };
    }),
    emailSuppressionList: blocked.map(({ email }, number) => ({
      _id: id('blocked address', number),
      email,
      reason: REASONS[number % REASONS.length]!,
      _ect: at(2 + number),
    })),
    internalIssues: Array.from({ length: 12 }, (_, number) => {
      // The three problems take turns, so twelve records show each of them four times: number 4 is
      // 4 % 3 = 1, the missing picture, 1 + 8 = 9 days ago.
      const [title, message] = PROBLEMS[number % PROBLEMS.length]!;
      return { _id: id('problem', number), title, message, userRef: dice.pick(people)._id, _ect: at(1 + number * 2) };
    }),
  };
};
