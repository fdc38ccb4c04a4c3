/** When people have used the client, for the charts of head office. */
import { visitRecord } from '../features/analytics/visits';
import type { Seed } from '../backend';
import { Dice } from './dice';
import { organisationOf } from './organisation';
import { daysAgo } from './times';

const DAYS = 400;

/** How busy each day is, from Sunday to Saturday. The shops are closed on Sundays. */
const WEEK = [0.16, 0.62, 0.6, 0.64, 0.66, 0.72, 0.58];

export const seed: Seed = (context) => {
  const { tenant, today } = context;
  const visits = organisationOf(context).people.map((person) => {
    const dice = new Dice(`visits/${person.username}`);
    // Some people like the client, others only use it when they are told to, and some joined in the course of the year.
    const habit = dice.roll() < 0.16 ? 0.01 : dice.between(0.5, 1.4);
    const beganAt = dice.roll() < 0.7 ? DAYS : dice.between(20, DAYS);
    const moments: Date[] = [];
    for (let days = Math.floor(beganAt); days >= 0; days--) {
      const date = daysAgo(today, days, 8 + Math.floor(dice.between(0, 9)), Math.floor(dice.between(0, 60)));
      const season = date.getMonth() === 7 ? 0.6 : 1;
      if (dice.roll() < WEEK[date.getDay()]! * habit * season) moments.push(date);
    }
    return visitRecord(person._id, tenant._id, moments);
  });
  return { visits };
};
