/** Which records a person needs without a network when a list is too long for the device. */
import type { Where } from '@contract/wire';
import type { SessionService } from '@core/session/session.service';
import { startOfUnit } from '@helpers/dates';

export interface Needed {
  where: Where;
  /** The field by which the records are sorted, the smallest value first; else the latest change comes first. */
  by?: string;
  /** People don't need the other records without a network, so a list with all of these counts as complete. */
  isEnough?: true;
}

/** The list of the documents and articles that the user has opened last. */
export const READ = 'read documents';

/** Records that are on the device already. */
type Read = (name: string) => Promise<readonly Record<string, unknown>[]>;
type Rule = (session: SessionService, read: Read) => Needed | undefined | Promise<Needed>;

const ofOwnStore =
  (field: string): Rule =>
  ({ user }) =>
    user?.locationRef ? { where: { [field]: user.locationRef } } : undefined;

const whatWasRead = async (read: Read): Promise<Where> => ({ _id: { inq: (await read(READ)).map(({ _id }) => _id) } });

const RULES: Partial<Record<string, Rule>> = {
  aisles: ({ user }) => ({ where: { locationRef: user?.locationRef ?? null }, isEnough: true }),
  contacts: ofOwnStore('locationRef'),
  filesFolders: async (_, read) => ({ where: { or: [{ fftype: 'folder' }, await whatWasRead(read)] } }),
  groups: ({ accessEntries }) => ({ where: { _id: { inq: accessEntries } } }),
  locations: ofOwnStore('_id'),
  memos: () => ({ where: { done: { neq: true } }, isEnough: true }),
  notes: ofOwnStore('notableRef'),
  // Batches that were treated today count among the work of the day.
  productbatch: ({ user }) => ({
    where: {
      and: [
        { or: [{ archived: { neq: true } }, { treatedDate: { gte: startOfUnit(new Date(), 'day')?.toISOString() } }] },
        ...(user?.locationRef ? [{ locationRef: user.locationRef }] : []),
      ],
    },
    by: 'date',
    isEnough: true,
  }),
  // The batches come before the products.
  products: async (_, read) => {
    const batches = await read('productbatch');
    return { where: { _id: { inq: [...new Set(batches.map(({ productRef }) => productRef))] } } };
  },
  questions: async (_, read) => ({ where: { or: [{ isWiki: true }, await whatWasRead(read)] } }),
  user: ofOwnStore('locationRef'),
};

/** Undefined where the latest records are the ones that people need. */
export const neededFirst = (name: string, session: SessionService, read: Read): ReturnType<Rule> => RULES[name]?.(session, read);
