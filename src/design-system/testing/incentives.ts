/*
 * Builds a sample challenge with two participants, and the targets that belong to them through
 * their `target` ids.
 */
import { IncentiveParticipantType, IncentiveType } from '@helpers/incentive-types';
import type { IncentiveRecord } from '../incentives/incentive-parts';

/**
 * One day in milliseconds, 24 × 60 × 60 × 1000. Dates count from the moment of the call.
 */
const DAY = 86_400_000;

/** A challenge for examples: a competition that is under way, or with `targets` one that everybody can reach. */
export const incentiveOf = (more: IncentiveRecord = {}): IncentiveRecord => ({
  _id: 'race',
  title: 'Full baskets',
  description: 'What goes with it, and what comes next? Ask every customer.',
  type: IncentiveType.competition,
  partType: IncentiveParticipantType.individual,
  winners: 2,
  unit: 'pieces',
  startDate: new Date(Date.now() - 5 * DAY),
  endDate: new Date(Date.now() + 9 * DAY),
  tags: ['Advice'],
  participants: [
    { participantRef: 'margaux', sum: 48, target: 'old' },
    { participantRef: 'hugo', sum: 21, target: 'new' },
  ],
  ...more,
});

/**
 * In the default challenge, the sum of 48 passes 40 but not 80, and the sum of 21 falls short of
 * 30.
 */
export const TARGETS = [
  {
    id: 'old',
    title: 'Experienced',
    milestones: [
      { value: 40, reward: 'Dinner for two' },
      { value: 80, reward: 'A day off' },
    ],
  },
  { id: 'new', title: 'New in the team', milestones: [{ value: 30, reward: 'Cake' }] },
];
