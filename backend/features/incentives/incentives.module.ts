/** Adds names to the ranking of an incentive. Whoever is taken off the incentive loses his sales, and begins at nothing when taken back. */
import { serviceRoutes } from '@contract/routes';
import { IncentiveParticipantType } from '@helpers/incentive-types';
import type { BackendModule } from '../../backend';
import { archiveName } from '../../database/names';
import { notFound } from '../../http/errors';
import { fieldPicker } from '../../query/fields';
import { noteWritten } from '../../work/written';
import { participantsOf } from './sales-sums';
import { findNamed } from '../../rights/places';
import { businessCard } from '../../rights/visible-part';

const groupCard = fieldPicker(['_id', 'title', 'icon']);

export const incentivesModule: BackendModule = {
  name: 'incentives',
  start({ database, records, serve }) {
    serve(serviceRoutes.incentiveParticipants, (_, { caller, params, query }) => {
      const incentive = records.get(caller, 'incentives', params['id'] ?? '');
      if (!incentive) throw notFound();
      const isOfTeams = incentive['partType'] === IncentiveParticipantType.teams;
      // Who has left the company keeps his name in the ranking, and so does a team that was dissolved.
      const [name, card] = isOfTeams ? ['groups', groupCard] : ['user', businessCard];
      const wanted = query['ids'] === undefined ? undefined : new Set(query['ids'].split(','));
      return participantsOf(incentive).flatMap(({ participantRef: id }) => {
        if (wanted && !wanted.has(id)) return [];
        const participant = findNamed(database, name, id);
        return participant && participant._tenantRef === incentive._tenantRef ? card(participant) : [];
      });
    });

    // Incentives are answered with what was sold.
    database.onChange('incentivesKpi', () => void noteWritten('incentives'));
    database.onChange('incentives', async ({ before, after, by }) => {
      // An incentive that went into the archive keeps the sales: it comes back with all of them.
      if (!before || (!after && database.collection(archiveName('incentives')).get(before._id))) return;
      const left = new Set(participantsOf(after).map(({ participantRef }) => participantRef));
      if (participantsOf(before).every(({ participantRef }) => left.has(participantRef))) return;
      const lines = database.collection('incentivesKpi');
      for await (const some of lines.parts({ incentiveRef: before._id }, before._tenantRef)) {
        const gone = some.flatMap((line) => (left.has(String(line['participantRef'])) ? [] : line._id));
        await lines.delete(gone, { userId: by.userId, operation: 'leaveIncentive' });
      }
    });
  },
};
