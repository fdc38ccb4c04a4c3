/** What people read of channels beside the messages that reach them at once. */
import type { ProcedureTable } from '../backend';
import { checkShape } from '../http/shapes';

export const procedures = {
  realtimeHistory: async (params, { backend, caller }) => {
    checkShape(params, { channels: 'texts', count: 'number?', start: 'text?', end: 'text?', reverse: 'flag?' });
    return { channels: await backend.realtime.history(caller, params) };
  },
  realtimeUnread: (params, { backend, caller }) => {
    checkShape(params, { chats: 'texts', read: 'record?' });
    return backend.realtime.unread(caller, params);
  },
  realtimeDelete: async (params, { backend, caller }) => {
    checkShape(params, { channel: 'text', timetokens: 'texts' });
    await backend.realtime.erase(caller, params.channel, params.timetokens);
    return params.timetokens.length;
  },
  realtimePresence: (params, { backend, caller }) => {
    checkShape(params, { channel: 'text' });
    return backend.realtime.present(caller, params.channel);
  },
} satisfies ProcedureTable;
