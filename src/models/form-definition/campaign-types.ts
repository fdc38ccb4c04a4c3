/** What the types of campaigns can do. Lists, menus, the creator and publications ask here. */
export interface CampaignTraits {
  /** Where head office makes it. */
  edition?: 'tolvarin' | 'quelm';
  /** Publishing makes missions; what is activated people begin by themselves. */
  start?: 'published' | 'activated';
  /** Each of its stores gets a mission of its own. */
  hasStores?: boolean;
  /** Its answers can be scored, and pass from hand to hand. */
  hasResults?: boolean;
}

const TYPES: Record<string, CampaignTraits | undefined> = {
  mission: { edition: 'tolvarin', start: 'published', hasStores: true, hasResults: true },
  todo: { edition: 'tolvarin', start: 'published', hasStores: true },
  poll: { edition: 'tolvarin', start: 'published', hasResults: true },
  service: { edition: 'tolvarin', start: 'activated', hasResults: true },
  process: { edition: 'quelm', start: 'activated', hasResults: true },
};

export const traitsOf = ({ type }: { type?: string }): CampaignTraits => TYPES[type ?? 'mission'] ?? {};

/** For the conditions of fields. */
const isOneWhere = (test: (traits: CampaignTraits) => boolean): string =>
  Object.keys(TYPES)
    .filter((type) => test(traitsOf({ type })))
    .map((type) => `type == "${type}"`)
    .join(' or ');

/** People begin it by themselves, and so answer some of its pages. */
export const isActivated = isOneWhere(({ start }) => start === 'activated');

/** No stores say whose it is. */
export const isForGroups = isOneWhere(({ hasStores }) => !hasStores);

/** Those that head office makes in an edition. */
export const campaignTypesOf = (edition: string): string[] =>
  Object.keys(TYPES).filter((type) => traitsOf({ type }).edition === (edition === 'quelm' ? 'quelm' : 'tolvarin'));
