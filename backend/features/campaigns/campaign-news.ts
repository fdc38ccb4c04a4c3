/** Tells those who look at a campaign that its missions have changed: at once, then not more often than people can read. */
import { campaignChannel } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';

const PAUSE_MS = 1500;

export function tellOfMissions({ app, database, realtime }: Backend): void {
  /** Campaigns that were told of lately; true when more has changed since. */
  const told = new Map<string, boolean>();
  const timers = new Set<NodeJS.Timeout>();
  const tell = (campaignId: string, tenantId: string): void => {
    realtime.publish(tenantId, campaignChannel(campaignId), { type: 'missions' });
    told.set(campaignId, false);
    const timer = setTimeout(() => {
      timers.delete(timer);
      const hasMore = told.get(campaignId);
      told.delete(campaignId);
      if (hasMore) tell(campaignId, tenantId);
    }, PAUSE_MS);
    timers.add(timer);
  };
  database.onChange('missions', ({ before, after }) => {
    const { descriptionRef, _tenantRef } = (after ?? before) as EntityBase;
    if (typeof descriptionRef !== 'string') return;
    if (told.has(descriptionRef)) told.set(descriptionRef, true);
    else tell(descriptionRef, String(_tenantRef));
  });
  app.addHook('onClose', () => {
    for (const timer of timers) clearTimeout(timer);
  });
}
