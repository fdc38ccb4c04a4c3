/** How a battle has ended for the user. */
export type BattleOutcome = 'won' | 'lost' | 'drawn' | 'waiting' | 'givenup';

interface Played {
  battleStatus?: string;
  score?: number;
  opponentScore: number;
  userDuration?: number;
  opponentDuration: number;
}

/** With equal scores and times nobody has won, and both players get their points back. */
export function battleOutcome({ battleStatus, score, opponentScore, userDuration, opponentDuration }: Played): BattleOutcome {
  if (battleStatus === 'won') return 'won';
  // Every answer takes time, so somebody without points and without time has given up.
  if (battleStatus !== 'lost') return score === 0 && userDuration === 0 ? 'givenup' : 'waiting';
  return score === opponentScore && userDuration === opponentDuration ? 'drawn' : 'lost';
}
