/** Who works where in a demo tenant: the stores with their regions, and the people. All other demo data is built on this. */
import type { SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { namesOf } from './people/names';
import type { Job } from './people/roles';
import { placesOf } from './places/places';
import { plainText } from '@helpers/plain-text';
import { oncePer } from '../work/once-per';

export interface Store {
  _id: string;
  title: string;
  /** What customers call it. */
  name: string;
  street: string;
  town: string;
  country: string;
  timezone: string;
  isMadeByHand?: boolean;
  position: [longitude: number, latitude: number];
  region: string;
  /** The group of the people who work in the store. */
  groupId: string;
  /** The store's number. What differs from store to store follows from it, such as the picture. */
  number: number;
}

export interface Person {
  _id: string;
  /** People in stores have a short one. E-mail addresses all end alike, so a search for two letters of the ending would find everybody. */
  username: string;
  /** People in a store share the store's address. */
  email?: string;
  firstName: string;
  lastName: string;
  imageData: string;
  job: Job;
  region?: string;
  store?: Store;
  number: number;
}

export interface Organisation {
  stores: Store[];
  people: Person[];
  /** The leader of each store, by the store's id. */
  managers: Map<string, Person>;
  /** The group of everybody, and that of head office. */
  companyGroupId: string;
  officeGroupId: string;
  /** The people of head office who try out what is new. */
  developmentGroupId: string;
  regionGroupId(region: string): string;
  regions: string[];
  /** The five people who can sign in. */
  signIns: Record<Job, Person>;
}

/** The people and groups who decide about somebody's requests. */
export function leadersOf(context: SeedContext, { job, store, region }: Person): string[] {
  const { managers, people, officeGroupId } = organisationOf(context);
  if (job === 'seller' && store) return [managers.get(store._id)!._id];
  const regional = people.find((person) => person.job === 'region' && person.region === region);
  return [job === 'store' && regional ? regional._id : officeGroupId];
}

const HEAD_OFFICE_PEOPLE = 19;
const PEOPLE_OF_60_STORES = 272;

export const organisationOf = oncePer(build);

function build(context: SeedContext): Organisation {
  const { tenant, id } = context;
  const places = placesOf(tenant.edition);
  const regions = Object.keys(places);
  const stores = buildStores(context);
  const people = new People(context);

  const admin = people.add('admin', {}, 'admin');
  const office = people.add('office', {}, 'office');
  while (people.all.length < HEAD_OFFICE_PEOPLE + 1) people.add('office', {});
  const region = people.add('region', { region: regions[0]! }, 'region');
  for (const name of regions.slice(1)) people.add('region', { region: name });
  const store = people.add('store', { store: stores[0]!, region: regions[0]! }, 'store');
  const seller = people.add('seller', { store: stores[0]!, region: regions[0]! }, 'seller');
  for (const own of stores.slice(1)) people.add('store', { store: own, region: own.region });
  const staff = Math.round((PEOPLE_OF_60_STORES / 60) * stores.length) - stores.length - 1;
  for (let at = 0; at < staff; at++) {
    const own = stores[at % stores.length]!;
    people.add('seller', { store: own, region: own.region });
  }

  return {
    stores,
    people: people.all,
    managers: new Map(people.all.filter((person) => person.job === 'store').map((person) => [person.store!._id, person])),
    regions,
    companyGroupId: id('group', 'company'),
    officeGroupId: id('group', 'office'),
    developmentGroupId: id('group', 'development'),
    regionGroupId: (name) => id('group', 'region', name),
    signIns: { admin, office, region, store, seller },
  };
}

/** The stores at the places of the demo; with a larger scale, further ones around them. */
function buildStores({ tenant, scale, id }: SeedContext): Store[] {
  const places = Object.entries(placesOf(tenant.edition)).flatMap(([region, rows]) => rows.map((place) => ({ region, place })));
  const { country, timezone } = brandOf(tenant.edition);
  const dice = new Dice(`${tenant.domain}/stores`);
  return Array.from({ length: Math.ceil(places.length * scale) }, (_, number) => {
    const round = Math.floor(number / places.length);
    const { region, place } = places[number % places.length]!;
    const [title, street, town, longitude, latitude, { name = title, ...more } = {}] = place;
    const again = round ? ` ${round + 1}` : '';
    const aside = () => (round ? dice.between(-0.04, 0.04) : 0);
    return {
      _id: id('store', number),
      title: title + again,
      name: name + again,
      street,
      town,
      country,
      timezone,
      ...more,
      position: [longitude + aside(), latitude + aside()],
      region,
      groupId: id('group', 'store', number),
      number,
    };
  });
}

class People {
  readonly all: Person[] = [];
  private readonly taken = new Set<string>();
  private readonly dice: Dice;

  constructor(private readonly context: SeedContext) {
    this.dice = new Dice(`${context.tenant.domain}/people`);
  }

  add(job: Job, place: Pick<Person, 'region' | 'store'>, signIn?: string): Person {
    const { tenant, id } = this.context;
    const names = namesOf(tenant.edition);
    const number = this.all.length;
    const sex = this.dice.roll() < 0.55 ? 'f' : 'm';
    const firstName = this.dice.pick(sex === 'f' ? names.women : names.men);
    const lastName = this.dice.pick(names.families).replace('-', ' ');
    const mailbox = signIn ?? this.freeMailbox(`${plain(firstName)}.${plain(lastName)}`);
    const email = signIn || !place.store ? `${mailbox}@${tenant.domain}` : undefined;
    const person = {
      _id: id('person', number),
      username: email ?? mailbox,
      email,
      firstName,
      lastName,
      imageData: fileAddress(tenant._id, `${drawingName('portrait', sex, String(number))}.jpg`),
      job,
      number,
      ...place,
    };
    this.all.push(person as Person);
    return person as Person;
  }

  private freeMailbox(wanted: string): string {
    let mailbox = wanted;
    for (let count = 2; this.taken.has(mailbox); count++) mailbox = `${wanted}${count}`;
    this.taken.add(mailbox);
    return mailbox;
  }
}

/** Turns "Éva Le Gall" into "evalegall". */
const plain = (name: string): string => plainText(name).replace(/[^a-z]/g, '');
