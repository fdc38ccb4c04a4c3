/** The figures for the view of a to-do list: how many stores have done all of it, and how many have done each of its tasks. */
import type { Backend, Caller } from '../../backend';
import { reading } from '../../records/matches';
import type { Work } from '../../work/turns';
import type { Bar } from './course-figures';

interface Task {
  text?: { value?: string };
  finished?: { value?: boolean | null };
}

/** The campaign that a view is about, if it is about one. */
export const campaignOf = (path: string): string | undefined =>
  new URLSearchParams(path.split('?')[1]).get('campaign_id') ?? undefined;

/** The bars for the view of a to-do list; nothing for other views. */
export function* todoFigures({ database }: Backend, caller: Caller, path: string): Work<Bar[] | undefined> {
  const descriptionRef = campaignOf(path);
  if (descriptionRef === undefined) return undefined;
  let [finished, open] = [0, 0];
  const tasks = new Map<string, number>();
  yield* reading([database, caller, 'missions', { where: { descriptionRef } }], (some) => {
    for (const { status, todo } of some) {
      if (status === 'finished') finished++;
      else open++;
      for (const { text, finished: done } of (todo as { values?: Task[] } | undefined)?.values ?? []) {
        const title = text?.value;
        if (title) tasks.set(title, (tasks.get(title) ?? 0) + (done?.value === true ? 1 : 0));
      }
    }
  });
  return [['Completed', finished], ['Open', open], ...tasks];
}
