/*
 * Compares the day on which a mission was finished with a due day from one of its answers.
 * `getAggregate` joins the answers, derives the due day, filters by it and sets the status, then
 * passes these stages to the inherited grouping in place of the usual head. Days are compared as
 * text, which works because year, month and day stand in that order with leading zeros.
 */
import type { PipelineStage } from '@contract/wire';
import { chosenDay } from '@core/data/chosen-days';
import { currentTimeZone, dayOf } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import type { KpiAggregate, KpiFormValues } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { getDates } from '../../pipelines/date-buckets';
import { type Chosen, answerPath, firstFieldOf } from '../answers/asked';
import { CampaignsProgressKpi, MISSION, isEqual, countedOnly, stateBy } from './campaigns-progress';

const DAY = 86_400_000;

/** Whether missions were finished by the date in one of their answers. */
export class CampaignsTransformationRateKpi extends CampaignsProgressKpi {
  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    // `$unwind` drops missions without answers, and repeats a mission that has several answer
    // records.
    return [
      ...countedOnly(values),
      { $lookup: { from: 'missiondatas', localField: '_id', foreignField: 'missionRef', as: 'data' } },
      { $unwind: '$data' },
    ];
  }

  static override getAggregate(values: KpiFormValues): KpiAggregate {
    const chosen = values['duedatefield'] as Chosen | undefined;
    const marginDays = values['marginDays'] as number | undefined;
    const field = firstFieldOf(chosen);
    const answer = { $toDate: `$data.${answerPath(field?.name ?? '')}` };
    const { startDate, endDate } = getDates(values);
    const within = { ...(startDate && { $gte: dayOf(startDate) }), ...(endDate && { $lte: dayOf(endDate) }) };
    const dayHere = (date: unknown): object => ({ $dateToString: { date, format: '%Y-%m-%d', timezone: currentTimeZone() } });
    // A missing or negative margin becomes one day, while 0 is kept. With one day, a mission due
    // on the 10th is on time if finished on the 11th, and late on the 12th.
    const margin = DAY * (marginDays !== undefined && marginDays >= 0 ? marginDays : 1);
    const isInTime = { $lte: [dayHere({ $subtract: ['$finishedDate', margin] }), '$due'] };
    const isFinished = isEqual('status', 'finished');
    // The second branch gets only what the first refused. Unfinished missions stay 'available',
    // even after their due day.
    const status = stateBy(
      [
        [{ $and: [isFinished, isInTime] }, 'ontime'],
        [isFinished, 'late'],
      ],
      'available',
    );
    const { locations, locationTags, userTags } = values;
    const campaigns = chosen?.selectedDescription ? [chosen.selectedDescription] : [];
    // The chosen dates are not passed on, as they limit the due day, which is known only after the
    // answers are joined.
    const filters = missionFilters({ campaigns, locations, locationTags, userTags });
    const head = [
      ...this.getInitialProject(values),
      { $addFields: { due: field?.type === FormFieldType.datetime ? dayHere(answer) : chosenDay(answer) } },
      ...(startDate || endDate ? [{ $match: { due: within } }] : []),
      { $project: { ...MISSION, status } },
    ];
    return this.getAggregateGroupBy(values, filters, head);
  }
}
