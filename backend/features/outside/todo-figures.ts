/** The figures for the view of a to-do list: how many stores have done all of it, and how many have done each of its tasks. */
import type { Where } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import type { Bar } from './course-figures';

interface Task {
  text?: { value?: string };
  finished?: { value?: boolean | null };
}

/** The missions that a view is about: those of one campaign, or all. */
export function missionsOfView(path: string): Where {
  const campaignId = new URLSearchParams(path.split('?')[1]).get('campaign_id');
  return campaignId === null ? {} : { descriptionRef: campaignId };
}

/** The bars for the view of a to-do list; nothing for other views. */
export function todoFigures({ records }: Backend, caller: Caller, path: string): Bar[] | undefined {
  const { descriptionRef } = missionsOfView(path);
  if (descriptionRef === undefined) return undefined;
  const lists = records.find(caller, 'missions', { where: { descriptionRef }, fields: ['status', 'todo'], limit: 0 });
  const finished = lists.filter(({ status }) => status === 'finished').length;
  const tasks = new Map<string, number>();
  for (const { todo } of lists) {
    for (const { text, finished: done } of (todo as { values?: Task[] } | undefined)?.values ?? []) {
      const title = text?.value;
      if (title) tasks.set(title, (tasks.get(title) ?? 0) + (done?.value === true ? 1 : 0));
    }
  }
  return [['Completed', finished], ['Open', lists.length - finished], ...tasks];
}
