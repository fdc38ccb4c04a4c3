/** Sends a notification to everybody whom a query finds. */
import type { SubQuery } from '@contract/wire';
import type { ProcedureTable } from '../backend';
import { invalid } from '../http/errors';
import { sendAsked } from '../outbox/notifications.module';

export const procedures = {
  sendNotification: async (body, { backend, caller }) => {
    // A body without `userQuery` leaves `where` undefined and is refused below, before any search.
    const { where, subQuery } = body.notification.userQuery ?? {};
    if (!where) throw invalid('The notification does not say whom it is for');
    // The search runs with the caller's rights and fetches ids only, as `sendAsked` needs no more.
    // If it finds nobody, an empty list is passed on.
    const users = await backend.records.findInTurns(caller, 'user', {
      where,
      subQuery: subQuery as SubQuery | undefined,
      fields: ['_id'],
    });
    return sendAsked(backend, caller, users.map((user) => user._id), body.notification, body.params); // prettier-ignore
  },
} satisfies ProcedureTable;
