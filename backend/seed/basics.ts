/** Records that the client needs beside people and stores: permissions, currencies, languages, names of tags. */
import type { Seed } from '../backend';
import { sharedRecords } from '../features/tenants/operator-company';
import { organisationOf } from './organisation';

export const seed: Seed = (context) => {
  const { id } = context;
  const { companyGroupId } = organisationOf(context);
  const access = { group: [companyGroupId], _acl: { groups: { r: [companyGroupId], w: [] }, creator: null } };
  return {
    // All tenants bring the same ones.
    ...sharedRecords(),
    tagGroups: [{ _id: id('tags', 'opening'), title: 'Opening times', tags: ['open on Sunday'], ...access }],
  };
};
