/** Reads the kept messages of channels. A request may name thousands of channels, so others are answered between them. */
import type { KeptMessage } from '@contract/realtime';
import type { ParamsOf } from '@contract/procedures';
import type { Caller } from '../backend';
import type { MessageLog } from '../database/message-log';
import { sizeOf } from '../work/size-limits';
import { forbidden } from '../http/errors';
import type { Work } from '../work/turns';
import type { Channels } from './channels';

const MOST_OF_CHANNEL = 100;
/** The most bytes of an answer. Lists of chats show one line of each, so only very long messages reach this. The rest is left out. */
const MOST_BYTES = 8_000_000;

export function* readingHistory(
  messages: MessageLog,
  channels: Channels,
  caller: Caller,
  { channels: names, count = MOST_OF_CHANNEL, ...range }: ParamsOf<'realtimeHistory'>,
): Work<Record<string, KeptMessage[]>> {
  const limit = Math.min(Math.max(Math.trunc(count), 0), MOST_OF_CHANNEL);
  const found = new Map<string, KeptMessage[]>();
  let size = 0;
  for (const name of new Set(names)) {
    if (size > MOST_BYTES) break;
    if (channels.mayJoin(name, caller)) {
      const kept = channels.readable(name, messages.read(caller.tenantId, name, { ...range, count: limit }));
      size += sizeOf(kept);
      found.set(name, kept);
    }
    yield;
  }
  // Somebody may have just left one of many chats: he still gets the others.
  if (names.length && !found.size) throw forbidden('This channel belongs to somebody else');
  return Object.fromEntries(found);
}
