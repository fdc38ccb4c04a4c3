/** The differences between the types of campaigns. Lists, menus, the form creator and publications use this table. */
export interface CampaignTraits {
  /** The edition in which head office creates campaigns of this type. */
  edition?: 'tolvarin' | 'quelm';
  /** Publishing a campaign creates missions. An activated one can be started by people themselves. */
  start?: 'published' | 'activated';
  /** Each store gets a mission of its own. */
  hasStores?: boolean;
  /** The answers can be scored, and a mission can have a workflow. */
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

/** An expression for the conditions of fields, which holds for the types that pass the test. */
const isOneWhere = (test: (traits: CampaignTraits) => boolean): string =>
  Object.keys(TYPES)
    .filter((type) => test(traitsOf({ type })))
    .map((type) => `type == "${type}"`)
    .join(' or ');

/** Missions of these types are started by the people themselves. */
export const isActivated = isOneWhere(({ start }) => start === 'activated');

/** These are for groups of people, as they have no stores. */
export const isForGroups = isOneWhere(({ hasStores }) => !hasStores);

/** The types that head office can create in an edition. */
export const campaignTypesOf = (edition: string): string[] =>
  Object.keys(TYPES).filter((type) => traitsOf({ type }).edition === (edition === 'quelm' ? 'quelm' : 'tolvarin'));
