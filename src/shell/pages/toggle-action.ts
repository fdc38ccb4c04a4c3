/**
 * Switches a like, a vote or a bookmark on or off. The change is shown at once, with the number of people, and taken back if
 * the backend refuses it.
 */
import { Injectable, inject } from '@angular/core';
import type { AnyRecord } from '@contract/wire';
import { ActivityService, type EntityAction } from '@core/services/activity.service';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

/** The members of a record for each action. */
const TOLD = {
  like: { mine: 'isLikedByMe', count: 'likesCount' },
  bookmark: { mine: 'isBookmarkedByMe', count: 'bookmarksCount' },
} as const;
export type ToggledAction = keyof typeof TOLD;

type Toggled = AnyRecord & Partial<Record<(typeof TOLD)[ToggledAction]['mine' | 'count'], unknown>>;

export interface ToggleOptions<Item> extends Pick<EntityAction, 'notifierId' | 'notificationData'> {
  /** The backend's name for the type of record: "feeds", "feedsComment", "questions", "questionsAnswer". */
  entityName: string;
  /** Called with the changed record, and again if the change is taken back or the backend answers another number. */
  show(item: Item): unknown;
}

@Injectable({ providedIn: 'root' })
export class ActionToggle {
  private readonly activity = inject(ActivityService);
  private readonly utils = inject(UtilsService);
  /** The latest request for each record. Answers to earlier ones are ignored. */
  private readonly latest = new Map<string, Promise<unknown>>();

  /** Switches the action. Answers, once the backend has replied, whether it is on now. */
  async toggleAction<Item extends Toggled>(item: Item, action: ToggledAction, options: ToggleOptions<Item>): Promise<boolean> {
    const { entityName, show, notifierId, notificationData } = options;
    const { mine, count } = TOLD[action];
    const isDone = item[mine] === true;
    const before = Number(item[count] ?? 0);
    const flipped = { ...item, [mine]: !isDone, [count]: Math.max(0, before + (isDone ? -1 : 1)) };
    show(flipped);
    const key = `${entityName}/${item._id}/${action}`;
    const asked = { actionType: isDone ? `un${action}` : action, entityRef: item._id, entityName };
    const notice = isDone ? {} : { notifierId, notificationData };
    // The requests are sent one after another, so that the last tap counts.
    const sent = (this.latest.get(key) ?? Promise.resolve())
      .catch(() => undefined)
      .then(() => firstValueFrom(this.activity.performEntityAction({ ...asked, ...notice })));
    this.latest.set(key, sent);
    try {
      const answered = await sent;
      const isLatest = this.latest.get(key) === sent;
      if (isLatest) show({ ...flipped, [count]: answered });
      return isLatest && !isDone;
    } catch (error) {
      if (this.latest.get(key) === sent) show(item);
      await this.utils.showGenericError(error);
      return false;
    } finally {
      if (this.latest.get(key) === sent) this.latest.delete(key);
    }
  }
}
