/** Asks how far the service is until it has ended, or until nobody believes in it any more. */
import type { TargetGeneration, TargetPayload } from '@contract/ar-targets';
import { inTime } from '@core/platform/in-time';

/** Between an answer and the next question. In milliseconds, like all of these. */
const PAUSE = 2000;
const ANSWER = 20_000;
const STANDSTILL = 10 * 60_000;
/** So many answers may be lost in a row. */
const MOST_LOST = 4;

/** What the service says of itself, or the key of a text. */
export class GenerationFailed extends Error {}

export const payloadOf = ({ payload }: TargetGeneration): TargetPayload => [payload ?? {}].flat()[0] ?? {};

/** Resolves with the last answer. `progress` hears from 0 to 100. */
export async function followGeneration(
  ask: () => Promise<TargetGeneration>,
  progress: { emit(percentage: number): void },
): Promise<TargetGeneration> {
  let lost = 0;
  let percentage = 0;
  let last = '';
  let changedAt = Date.now();
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const answer = await inTime(ask(), ANSWER).catch(() => undefined);
    if (!answer?.status) {
      if (++lost > MOST_LOST) throw new GenerationFailed('ARSERVICEAWAY');
      continue;
    }
    lost = 0;
    const { status } = answer;
    const payload = payloadOf(answer);
    if (status === 'FAILED') throw new GenerationFailed(payload.error?.message || 'ARSERVICEFAILED');
    percentage = status === 'COMPLETED' ? 100 : 100 * (payload.progress?.percentage ?? percentage / 100);
    // Also without news: whoever waits sees that somebody asks.
    progress.emit(percentage);
    if (status === 'COMPLETED') return answer;
    const now = JSON.stringify(answer);
    if (now !== last) [last, changedAt] = [now, Date.now()];
    if (Date.now() - changedAt >= STANDSTILL) throw new GenerationFailed('ARSERVICESTUCK');
  }
}
