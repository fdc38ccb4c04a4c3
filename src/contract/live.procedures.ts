import type { LiveVideoDetail } from './live';
import { takes } from './takes';

export const liveProcedures = {
  /**
   * Answers the address of the page with which people film on a desktop. Its token is valid for an hour, and only opens the
   * socket.
   */
  getIframeKey: takes({}).answers<string>(),
  /** Notes that the caller has opened the broadcast. */
  markAsWatch: takes({ id: 'name' }).answers<boolean>(),
  getBroadcastsDetailByIds: takes({ ids: 'texts' }).answers<{ results: LiveVideoDetail[] }>(),
  getBroadcastDetailById: takes({ liveVideoId: 'name' }).answers<LiveVideoDetail | null>(),
  /** Answers the address of the complete recording; fails when there is none. */
  getBroadcastDownloadLink: takes({ liveVideoId: 'name?', id: 'name' }).answers<string>(),
  /** Links a live video to its record. Before that, nobody but its author sees the video. */
  patchBroadcastsExternal: takes({ channelId: 'name', liveVideoId: 'name', id: 'name' }).answers<boolean>(),
  stopBroadcast: takes({ liveVideoId: 'name' }).answers<boolean>(),
};
