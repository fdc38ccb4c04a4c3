/*
 * Builds battle entries for examples and specs: a pending default, and a named set of outcomes
 * that override its scores, durations and status.
 */
import type { BattleListEntry } from '@models/battle.model';

/** A battle for examples and specs. */
export const battleOf = (more: Partial<BattleListEntry> = {}): BattleListEntry => ({
  _id: 'battle',
  planId: 'plan',
  courseName: 'A window that stops people',
  points: 20,
  questions: 5,
  user: { _id: 'me', firstName: 'Margaux', lastName: 'Mercier' },
  opponent: { _id: 'hugo', firstName: 'Hugo', lastName: 'Marchand', email: 'hugo@example.org' },
  battleChallenge: 'incoming',
  battleStatus: 'pending',
  opponentScore: 0,
  opponentDuration: 0,
  hasOpponentPlayed: false,
  ...more,
});

const played = { score: 5, userDuration: 72, opponentScore: 3, opponentDuration: 94, hasOpponentPlayed: true };
/**
 * 'Equally good' has the status 'lost' too, but its score of 3 and duration of 94 match the
 * opponent's, so only these numbers set it apart from a defeat.
 */
export const BATTLES: Record<string, BattleListEntry> = {
  Won: battleOf({ ...played, battleStatus: 'won' }),
  Lost: battleOf({ ...played, battleStatus: 'lost', score: 1 }),
  'Equally good': battleOf({ ...played, battleStatus: 'lost', score: 3, userDuration: 94 }),
  'The other has not played': battleOf({ battleStatus: 'waiting', score: 4, userDuration: 61 }),
};
