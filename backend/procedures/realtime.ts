/** What people read of channels beside the messages that reach them at once. */
import type { ProcedureTable } from '../backend';

export const procedures = {
  realtimeHistory: async (params, { backend, caller }) => ({ channels: await backend.realtime.history(caller, params) }),
  realtimeUnread: (params, { backend, caller }) => backend.realtime.unread(caller, params),
  realtimeDelete: async (params, { backend, caller }) => {
    await backend.realtime.erase(caller, params.channel, params.timetokens);
    return params.timetokens.length;
  },
  realtimePresence: (params, { backend, caller }) => backend.realtime.present(caller, params.channel),
} satisfies ProcedureTable;
