/** What a tenant keeps beyond what the client knows: datasets of its own. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { Dice } from './dice';
import { organisationOf, type Store } from './organisation';
import { daysFrom } from './times';

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { companyGroupId, officeGroupId } = organisationOf(context);
  const field = (name: string, title: string, type: string) => ({ name, title, type });
  const lease: EntityBase = {
    _id: id('dataset', 'lease'),
    title: 'Lease',
    name: 'lease',
    type: 'dataset',
    group: [companyGroupId],
    isExtended: true,
    extends: 'Location',
    showAsExtraInformationTabs: true,
    slides: [
      {
        _id: id('dataset', 'lease', 'page'),
        title: 'Lease',
        items: [
          field('leaseLandlord', 'Landlord', 'text'),
          field('leaseArea', 'Area in m²', 'number'),
          field('leaseEnd', 'Ends on', 'date'),
          field('leaseNotes', 'To remember', 'textarea'),
        ],
      },
    ],
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null },
    _ect: daysFrom(today, -300),
  };
  return { custommodels: [lease] };
};

const LANDLORDS = ['Foncière du Rhône', 'Ville et Halles', 'Immo Centre', 'Domaine Bellevue'];
const NOTES = ['The rent follows the index each January.', 'Works on the front need the landlord’s consent.', ''];

/** What the dataset "Lease" adds to a store. */
export function leaseOf({ today }: SeedContext, store: Store): Record<string, unknown> {
  const dice = new Dice(`lease/${store._id}`);
  return {
    leaseLandlord: dice.pick(LANDLORDS),
    leaseArea: Math.round(dice.between(12, 60)) * 10,
    leaseEnd: daysFrom(today, Math.round(dice.between(200, 2500))),
    leaseNotes: dice.pick(NOTES),
  };
}
