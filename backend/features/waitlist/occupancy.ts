/** Stands in for the service that counts people at the doors of large stores. */
import type { Occupancy } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';
import { clockOf } from '../stores/store-clock';

export const SENSORS = 'doorsensors';
/** How full a shop is at each hour, as a part of its busiest one. */
const DAY = [
  ...[0.05, 0.05, 0.05, 0.05, 0.05, 0.05, 0.1, 0.15, 0.25, 0.35, 0.5, 0.65],
  ...[0.75, 0.6, 0.55, 0.6, 0.75, 0.9, 1, 0.8, 0.5, 0.3, 0.15, 0.1],
];

/** How many people are in a store; nothing for a store without sensors. */
export function occupancyOf(database: Database, store: EntityBase, now = new Date()): Occupancy | null {
  const sensors = database.collection(SENSORS).get(store._id);
  if (!sensors) return null;
  const clock = clockOf(store).at(now);
  const hour = clock.getHours();
  const [from = 0, to = 0] = [DAY[hour], DAY[(hour + 1) % DAY.length]];
  const part = from + ((to - from) * clock.getMinutes()) / 60;
  return { occupancy: Math.round(Number(sensors['most']) * part), occupancy_limit: Number(sensors['limit']) };
}
