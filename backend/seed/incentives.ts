/** Incentives for sales: some are running, one is planned, the others are over. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { type DrawingKind, drawingName } from './drawings/drawing-names';
import { learnersOf } from './learning';
import { organisationOf } from './organisation';
import { productsOf } from './products';
import { daysAgo, daysFrom } from './times';

interface Plan {
  title: string;
  description: string;
  /** First and last day, counted from today. */
  days: [first: number, last: number];
  partType: 'individual' | 'teams';
  /** How many people win; without this there are targets to reach. */
  winners?: number;
  /** The unit of what is counted, when that is not money. */
  unit?: string;
  /** How many products count for the incentive. */
  products: number;
  /**
   * How many sales are made up for the incentive. It is 0 for the planned one, which cannot have
   * sold anything yet.
   */
  lines: number;
  picture: [DrawingKind, colour: string];
  status?: string;
  tags?: string[];
}

// prettier-ignore
const PLANS: Plan[] = [
  { title: 'Full baskets', description: 'What goes with it, and what comes next? Ask every customer, and win something yourself.', days: [-17, 14], partType: 'individual', products: 8, lines: 220, picture: ['display', 'fcae49'], tags: ['advice'] },
  { title: 'The strongest store', description: 'The stores of a region compete: what counts is every piece that goes over the counter.', days: [-9, 21], partType: 'teams', winners: 3, unit: 'pieces', products: 43, lines: 260, picture: ['storefront', '7577ff'], tags: ['teams'] },
  { title: 'Gifts for everybody', description: 'When the gift season begins, the three best sellers go out for dinner.', days: [12, 45], partType: 'individual', winners: 3, products: 12, lines: 0, picture: ['spotlight', 'fc459e'] },
  { title: 'New on the shelf', description: 'What is new sells best when somebody tells its story.', days: [-75, -45], partType: 'individual', winners: 5, unit: 'pieces', products: 6, lines: 180, picture: ['shelf', '3aa76d'] },
  { title: 'A good start', description: 'All stores together make the month a good one.', days: [-44, -18], partType: 'teams', products: 10, lines: 160, picture: ['team', '276ef1'], tags: ['teams'] },
  { title: 'Last year’s race', description: 'Put away; its results stay.', days: [-330, -300], partType: 'individual', winners: 3, products: 5, lines: 80, picture: ['delivery', 'd9574a'], status: 'archived' },
];

/**
 * Shares of a target's goal, in rising order; the last one is the goal itself.
 */
const REWARDS: [share: number, reward: string][] = [
  [0.4, 'Gift card'],
  [0.75, 'Dinner for two'],
  [1, 'A day off'],
];

/**
 * Each plan yields an incentive together with its sales, which are then split into two
 * collections. A plan's position goes into ids, picture names and the dice, so a new plan in the
 * middle changes all that follow.
 */
export const seed: Seed = (context) => {
  const all = PLANS.map((plan, number) => incentiveOf(context, plan, number));
  return { incentives: all.map(({ incentive }) => incentive), incentivesKpi: all.flatMap(({ lines }) => lines) };
};

function incentiveOf(context: SeedContext, plan: Plan, number: number): { incentive: EntityBase; lines: EntityBase[] } {
  const { tenant, today, id } = context;
  const { stores, regions, signIns } = organisationOf(context);
  const { title, description, days, partType, winners, unit, picture, status, tags = [] } = plan;
  const isOfTeams = partType === 'teams';
  const ofRegion = learnersOf(context).filter(({ region }) => region === regions[0]);
  // Teams take part by the group of their store, individuals by their own id. The same list later
  // gives the participants, the group and the read rights, so it must hold ids of one kind.
  const participants = isOfTeams
    ? stores.filter(({ region }) => region === regions[0]).map(({ groupId }) => groupId)
    : ofRegion.map(({ _id }) => _id);
  // `winners` decides the kind: with it the incentive is a competition without targets, and every
  // participant's target becomes null; without it there are milestones.
  const targets = winners ? [] : targetsOf(context, isOfTeams ? 6000 : 500, number);
  // From midnight of the first day to 23:59 of the last, so both days count in full.
  const [startDate, endDate] = [daysFrom(today, days[0], 0), daysFrom(today, days[1], 23, 59)];
  const owner = signIns.office._id;
  // Created a week before the start, but at least three days ago: a start 17 days back gives 24
  // days, while one 12 days ahead would give -5 and is held at 3.
  const _ect = daysAgo(today, Math.max(3, 7 - days[0]), 10);
  const _id = id('incentive', number);
  // Products are referred to by their position in this list. `linesOf` draws from the same first
  // positions, so each sale is of a product that counts.
  const goods = productsOf(tenant).slice(0, plan.products);
  const image = `${drawingName(picture[0], picture[1], `incentive${number}`)}.jpg`;
  const incentive = {
    _id,
    title,
    description,
    tags,
    startDate,
    endDate,
    partType,
    status,
    _ect,
    _lmt: _ect,
    type: winners ? 'competition' : 'milestones',
    winners,
    targets,
    unit: unit ?? brandOf(tenant.edition).currencySign,
    isUnitCurrency: !unit,
    background: { _downloadURL: fileAddress(tenant._id, image), _filename: `${title}.jpg` },
    products: goods.map((_, at) => ({ productRef: id('product', at) })),
    // Those who lead a store have the higher target.
    participants: participants.map((participantRef, at) => ({ participantRef, target: targets[at % 3 ? 1 : 0]?.id ?? null })),
    ownerRef: owner,
    group: [owner, ...participants],
    _acl: { groups: { r: [owner, ...participants], w: [] }, creator: owner },
  };
  return { incentive, lines: linesOf(context, plan, incentive, number) };
}

function targetsOf(context: SeedContext, goal: number, number: number) {
  // The higher target must stay first, because `incentiveOf` picks by position: 0 for every third
  // participant, 1 for the others. With a goal of 500 the first has milestones at 300, 563 and
  // 750, the second at 200, 375 and 500.
  return [
    ['Experienced', 1.5],
    ['New in the team', 1],
  ].map(([title, part], at) => ({
    id: context.id('target', number, at),
    title,
    milestones: REWARDS.map(([share, reward]) => ({ value: Math.round(goal * Number(part) * share), reward })),
  }));
}

function linesOf({ tenant, id, today }: SeedContext, plan: Plan, incentive: EntityBase, number: number): EntityBase[] {
  // The dice are seeded with the domain and the number, so each incentive has its own sequence.
  // One more draw in the loop, or another order of draws, shifts the values after it.
  const dice = new Dice(`${tenant.domain}/incentive${number}`);
  const participants = (incentive['participants'] as { participantRef: string }[]).map(({ participantRef }) => participantRef);
  const goods = productsOf(tenant);
  // Both ends are turned into days ago. A running incentive from -17 to 14 gives 17 and 0, so no
  // sale lies in the future; one from -75 to -45 gives 75 and 45.
  const [first, last] = [-plan.days[0], Math.max(0, -plan.days[1])];
  return Array.from({ length: plan.lines }, (_, at) => {
    const participantRef = dice.pick(participants);
    // Rounded down to a position in the list, so `plan.products` must not exceed the number of
    // products, or the price below cannot be read.
    const product = Math.floor(dice.between(0, plan.products));
    const price = goods[product]!.good[3];
    // Rounded up, so that a sale has at least one piece for any draw above 0. Without a unit its
    // value is count times price, rounded to cents: 3 pieces at 9.99 make 29.97. With a unit the
    // value is the count itself.
    const count = Math.ceil(dice.between(0, plan.partType === 'teams' ? 30 : 5));
    // Counted backwards, hence the minus sign where `daysFrom` is used below and none for
    // `daysAgo`.
    const day = Math.round(dice.between(last, first));
    const _ect = daysAgo(today, day, 18);
    return {
      _id: id('incentive-sale', number, at),
      incentiveRef: incentive._id,
      participantRef,
      participantType: plan.partType,
      ownerRef: plan.partType === 'teams' ? incentive['ownerRef'] : participantRef,
      productRef: id('product', product),
      startDate: daysFrom(today, -day, 0),
      endDate: daysFrom(today, -day, 23, 59),
      count,
      price,
      weight: 1,
      value: plan.unit ? count : Math.round(count * price * 100) / 100,
      _ect,
      _lmt: _ect,
      _acl: { groups: { r: [], w: [] }, creator: null },
    };
  });
}
