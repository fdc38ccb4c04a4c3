/** The records of the demo companies as their seeds make them, for specs that check all of them. */
import type { EntityBase } from '@contract/wire';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { DemoTenant, Seed, SeedContext } from '../backend';
import { stableId } from '../database/ids';

const SEEDS = join(import.meta.dirname, '../seed');

export const DEMO_TENANTS: DemoTenant[] = [
  { _id: 'a'.repeat(24), name: 'marigold', domain: 'marigold.example', edition: 'tolvarin' },
  { _id: 'b'.repeat(24), name: 'quill', domain: 'quill.example', edition: 'quelm' },
];
/**
 * Without a zone, this is read as local time: it is 13:00 wherever the specs run.
 */
export const DEMO_DAY = new Date('2030-03-12T13:00:00');

/**
 * Runs each seed for one tenant and merges the results by collection. The fixed day and a `random`
 * that answers 0.5 give seeds the same input each time.
 */
export async function seedsOf(tenant: DemoTenant, scale = 1): Promise<Record<string, EntityBase[]>> {
  const all: Record<string, EntityBase[]> = {};
  const id = (...words: (string | number)[]) => stableId(tenant._id, ...words);
  // The pattern allows no second dot, so "news.spec.ts" is passed over.
  for (const file of readdirSync(SEEDS).filter((name) => /^[a-z-]+\.ts$/.test(name))) {
    const { seed } = (await import(/* @vite-ignore */ join(SEEDS, file))) as { seed?: Seed };
    const context: SeedContext = { tenant, scale, today: DEMO_DAY, id, random: () => 0.5, demoPassword: 'secret' };
    // Several files may fill one collection, so lists are joined; a file without `seed` adds
    // nothing.
    for (const [name, records] of Object.entries(seed?.(context) ?? {})) all[name] = [...(all[name] ?? []), ...records];
  }
  return all;
}
