/*
 * Gives finished missions a state by their verdict and by whether their campaign asks for one.
 * Both classes replace only the head of the inherited pipeline, and share `FINISHED`, which joins
 * the campaign that `needsNobody` reads.
 */
import type { PipelineStage } from '@contract/wire';
import type { KpiFormValues } from '../../kpi-type';
import { CampaignsProgressKpi, MISSION, WITH_CAMPAIGN, isEqual, rejectedState, stateBy } from './campaigns-progress';

const FINISHED: PipelineStage[] = [{ $match: { status: 'finished' } }, ...WITH_CAMPAIGN];
const needsNobody = isEqual('missiondescription.withoutValidation', true);

/** How many of the finished missions were judged. */
export class CampaignsValidationProgressKpi extends CampaignsProgressKpi {
  static override getInitialProject(): PipelineStage[] {
    const isJudged = { $in: ['$validated', [true, false]] };
    // The verdict is tested first, so a judged mission is 'analyzed' even if its campaign needs no
    // validation.
    const status = stateBy(
      [
        [isJudged, 'analyzed'],
        [needsNobody, 'finished'],
      ],
      'tobevalidated',
    );
    return [...FINISHED, { $project: { ...MISSION, status } }];
  }
}

/** How finished missions were judged. */
export class CampaignsConformityProgressKpi extends CampaignsProgressKpi {
  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    // Here the campaign is tested first, so its missions are 'finished' whatever their verdict.
    const status = stateBy(
      [
        [needsNobody, 'finished'],
        [isEqual('validated', true), 'validated'],
        [isEqual('validated', false), rejectedState(values)],
      ],
      'tobevalidated',
    );
    return [...FINISHED, { $project: { ...MISSION, status } }];
  }
}
