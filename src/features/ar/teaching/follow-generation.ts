/** Asks the service about its progress until it has finished, or until it has stood still for too long. */
import type { TargetGeneration, TargetPayload } from '@contract/ar-targets';
import { inTime } from '@core/platform/in-time';

/** The pause between an answer and the next question. All of these are in milliseconds. */
const PAUSE = 2000;
const ANSWER = 20_000;
const STANDSTILL = 10 * 60_000;
/** How many questions in a row may stay without an answer. */
const MOST_LOST = 4;

/** The message is the service's own, or the key of a text. */
export class GenerationFailed extends Error {}

export const payloadOf = ({ payload }: TargetGeneration): TargetPayload => [payload ?? {}].flat()[0] ?? {};

/** Resolves with the last answer. `progress` gets numbers from 0 to 100. */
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
    // Reported even when nothing has changed, so that the user sees that the work goes on.
    progress.emit(percentage);
    if (status === 'COMPLETED') return answer;
    const now = JSON.stringify(answer);
    if (now !== last) [last, changedAt] = [now, Date.now()];
    if (Date.now() - changedAt >= STANDSTILL) throw new GenerationFailed('ARSERVICESTUCK');
  }
}
