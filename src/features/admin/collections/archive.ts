/** Archives records and brings them back, one or many. People go through the calls for accounts, all others through the broker. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { EntityAction } from '@helpers/actions';
import { userDisplayName } from '@helpers/text';
import type { User } from '@models/user.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { UtilsService } from '@shell/utils/utils.service';
import { type Observable, firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

/** People are archived in steps, so that the progress can be shown. */
const AT_ONCE = 50;

/**
 * The steps run one after another. When one fails, the error goes to the caller, later steps are
 * not started, and what earlier steps did is not taken back. An empty list makes no call and
 * reports no progress.
 */
async function inSteps(
  ids: readonly string[],
  step: (some: string[]) => Observable<unknown>,
  progress?: { emit(percentage: number): void } | null,
): Promise<void> {
  for (let done = 0; done < ids.length; done += AT_ONCE) {
    // `slice` stops at the end of the list, so the last step may be shorter: 120 ids go out as 50,
    // 50 and 20. `firstValueFrom` also rejects when a call completes without a value.
    await firstValueFrom(step(ids.slice(done, done + AT_ONCE)));
    // The percentage counts full steps, hence the limit. With 120 ids the three steps report 42,
    // 83 and 100, where the last would otherwise be 125.
    progress?.emit(Math.min(100, Math.round((100 * (done + AT_ONCE)) / ids.length)));
  }
}

export const isArchive = (collectionName = ''): boolean => collectionName.endsWith('_archive');

export function archiveActions(grid: () => AppGridComponent): {
  secondaryActions: EntityAction<EntityBase>[];
  globalActions: EntityAction<ChosenRecords>[];
} {
  const accounts = inject(AuthenticationService);
  const procedures = inject(ProceduresService);
  const broker = inject(BrokerService);
  const utils = inject(UtilsService);
  const session = inject(SessionService);
  const act = inject(AskCallTell);
  const shown = (): string => grid().collectionName ?? '';
  // Matches "user" and names that start with "user_", such as "user_archive", but not a name like
  // "usergroups".
  const ofUsers = (): boolean => /^user(_|$)/.test(shown());

  const change = async (record: EntityBase, verb: 'ARCHIVE' | 'UNARCHIVE'): Promise<void> => {
    const isBack = verb === 'UNARCHIVE';
    // Kept before the question is asked, because the grid may show another collection by the time
    // the call is done.
    const collectionName = shown();
    // The keys of the texts are put together from the verb: "UNARCHIVE" gives
    // "UNARCHIVEUSERCONFIRM" for people and "UNARCHIVECONFIRM" for other records. Those texts have
    // to exist for both verbs.
    const question = ofUsers()
      ? { header: verb, message: `${verb}USERCONFIRM`, params: { username: userDisplayName(record as User) } }
      : { header: verb, message: `${verb}CONFIRM`, params: { name: String(record['title'] ?? '') } };
    const work = () => {
      if (ofUsers()) return isBack ? accounts.unarchive(record._id) : accounts.archive(record._id);
      return isBack ? broker.unarchive(collectionName, record._id) : broker.archive(collectionName, record._id);
    };
    // Gives its own way to report errors, which takes the place of the general message in `call`.
    const isDone = await act.askAndCall(question, work, (error) => utils.showGenericArchivingError(error));
    // The row is taken out only if the grid still shows the collection that the record was in. In
    // another collection there is no such row to remove.
    if (isDone && shown() === collectionName) grid().remove(record);
  };

  const changeAll = async (chosen: ChosenRecords, verb: 'ARCHIVE' | 'UNARCHIVE'): Promise<void> => {
    const collectionName = shown();
    const isBack = verb === 'UNARCHIVE';
    // There are no `params` here, as `askAndFollow` puts in the number of chosen records itself.
    const question = ofUsers()
      ? { header: verb, message: `${verb}USERSCONFIRM`, doing: isBack ? 'UNARCHIVINGUSER' : 'ARCHIVINGUSER' }
      : { header: verb, message: `${verb}SCONFIRM`, doing: 'ARCHIVING' };
    const isDone = await act.askAndFollow(chosen, question, (ids, progress) => {
      // Nobody archives his own account, even when he chooses all.
      const others = ids.filter((id) => id !== session.userId);
      if (ofUsers()) {
        const name = isBack ? 'unarchiveMany' : 'archiveMany';
        // Only archiving leaves out the user's own id. If that was the only one chosen, the list
        // is empty and this ends without a call.
        return inSteps(isBack ? ids : others, (userIds) => procedures.call(name, { userIds }), progress);
      }
      // Other records go to the broker in a single call, which is handed the progress emitter; the
      // steps above are only for people.
      return isBack ? broker.unarchiveMany(collectionName, ids, progress) : broker.archiveMany(collectionName, ids, progress);
    });
    // After a refusal or a failure the selection stays, so the same records can be tried again.
    if (isDone) grid().clearSelection(true);
  };

  const inArchive = (): boolean => isArchive(shown());
  // Serves single records and choices of many alike. While somebody is signed in, an item without
  // an `_id` is not his own, so it does not hide the button.
  const isOwn = (item: unknown): boolean => (item as Partial<EntityBase> | undefined)?._id === session.userId;
  // Builds the same pair of buttons for one record and for many. In here `act` is the function
  // passed in, which hides the service of that name outside.
  const both = <Item>(act: (item: Item, verb: 'ARCHIVE' | 'UNARCHIVE') => unknown): EntityAction<Item>[] => [
    {
      text: 'ARCHIVE',
      icon: 'archive',
      handler: (item) => act(item, 'ARCHIVE'),
      isVisible: (item) => !inArchive() && !isOwn(item),
    },
    { text: 'UNARCHIVE', icon: 'unarchive', isVisible: inArchive, handler: (item) => act(item, 'UNARCHIVE') },
  ];
  return { secondaryActions: both(change), globalActions: both(changeAll) };
}
