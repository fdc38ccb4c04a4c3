/** Hands a mission on in its workflow, upon whatever others have done there since. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { isWorkflowOpenTo, openPartsFor } from '@models/form-definition/workflow-place';
import { type WorkflowMove, moveWorkflow } from '@models/form-definition/workflow-moves';
import type { Mission } from '@models/mission.model';
import { missiondataFields, missiondataInclude } from '@models/mission-data.model';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { firstValueFrom } from 'rxjs';

/** Others may be faster so many times in a row. */
const MOST_TRIES = 5;

export interface MoveRequest extends WorkflowMove {
  /** Where the mission stood when the user filled it in. */
  stepId?: string;
}

@Injectable({ providedIn: 'root' })
export class WorkflowSender {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly missions = inject(MissionsService);
  private readonly creator = inject(MissionCreatorService);

  async send(submissionId: string, missionId: string, answers: object, move: MoveRequest): Promise<Mission> {
    for (let tries = 1; ; tries++) {
      const [mission, stored] = await Promise.all([this.read(missionId), firstValueFrom(this.missions.getData(missionId))]);
      // It had arrived, and only the answer was lost.
      if ((mission as { submissionIds?: string[] }).submissionIds?.includes(submissionId)) return mission;
      if (!this.isStillOpen(mission, move)) throw refused('WORKFLOWMOVED');
      const steps = mission.description?.workflow?.steps ?? [];
      const { description, ...moved } = moveWorkflow(
        mission,
        steps,
        { ...stored, ...answers },
        move,
        this.creator.workflowActor(mission),
      );
      const [former, wish] = [wishIn(stored), wishIn({ ...stored, ...answers })];
      if (former && former !== wish) moved.title = this.creator.titleOf(description?.title, wish);
      try {
        const call = this.procedures.call('missionWorkflowSaveWithData', {
          mission: sendable(moved),
          missiondata: answers as Record<string, unknown>,
          submissionId,
          basedOn: mission._lmt && new Date(mission._lmt).toISOString(),
          missiondataFields,
          missiondataInclude,
        });
        const { mission: saved } = await firstValueFrom(call);
        const result = { description, ...saved };
        this.creator.notifyWorkflow(result, mission);
        return result;
      } catch (error) {
        if (serverErrorOf(error).name !== 'WORKFLOWCHANGED' || tries === MOST_TRIES) throw error;
      }
    }
  }

  private async read(id: string): Promise<Mission> {
    const include = ['description', 'location', 'owner', 'creator', 'aisle'];
    const mission = await firstValueFrom(this.broker.getById<Mission>('missions', id, ['*'], include));
    if (!mission) throw refused('MISSIONDOESNOTEXIST');
    return mission;
  }

  /** Somebody else may have done the step, or taken it away, since the user filled it in. */
  private isStillOpen(mission: Mission, { stepId, partId }: MoveRequest): boolean {
    const user = this.creator.workflowActor(mission);
    const steps = mission.description?.workflow?.steps;
    if (mission.status === 'finished' || (stepId && mission.workflowState && mission.workflowState.stepId !== stepId))
      return false;
    const step = steps?.find(({ _id }) => _id === stepId);
    if (!partId || step?.type !== 'parallel') return isWorkflowOpenTo(mission, steps, user);
    return openPartsFor(mission, step, user).some(({ _id }) => _id === partId);
  }
}

const wishIn = (answers: object | null) => (answers as { missiontitle?: { value?: string } } | null)?.missiontitle?.value;

/** Without what is joined to the mission. */
const sendable = ({ location: _, owner: __, creator: ___, aisle: ____, ...record }: Omit<Mission, 'description'>) => record;

/** In the form of the backend's own refusals. */
const refused = (name: string) => Object.assign(new Error(name), { status: 409, error: { error: { name, message: name } } });
