/** Moves a mission to another step of its workflow, taking into account what others have done there meanwhile. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { wishIn } from '@core/services/missions/creation/wish';
import { MissionsService } from '@core/services/missions/missions.service';
import { isWorkflowOpenTo, openPartsFor } from '@models/form-definition/workflow-place';
import { type WorkflowMove, moveWorkflow } from '@models/form-definition/workflow-moves';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import { missiondataFields, missiondataInclude } from '@models/mission-data.model';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { firstValueFrom } from 'rxjs';

/** How often it tries again because somebody else was faster. */
const MOST_TRIES = 5;

export interface MoveRequest extends WorkflowMove {
  /** The step at which the mission was when the user filled it in. */
  stepId?: string;
}

@Injectable({ providedIn: 'root' })
export class WorkflowSender {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly missions = inject(MissionsService);
  private readonly creator = inject(MissionCreatorService);

  /** `check` may refuse the answers, as it sees those that are stored now. */
  async send(
    submissionId: string,
    missionId: string,
    answers: object,
    move: MoveRequest,
    check?: (stored: object | null) => Promise<void>,
  ): Promise<Mission> {
    for (let tries = 1; ; tries++) {
      const [mission, stored] = await Promise.all([this.read(missionId), firstValueFrom(this.missions.getData(missionId))]);
      // The answers had arrived, and only the backend's reply got lost.
      if ((mission as { submissionIds?: string[] }).submissionIds?.includes(submissionId)) return mission;
      if (!this.isStillOpen(mission, move)) throw refused('WORKFLOWMOVED');
      await check?.(stored);
      const steps = mission.description?.workflow?.steps ?? [];
      const { description, ...moved } = moveWorkflow(
        mission,
        steps,
        { ...stored, ...answers },
        move,
        this.creator.workflowActor(mission),
      );
      const [former, wish] = [stored, { ...stored, ...answers }].map((all) => wishIn(description, all));
      if (former && former !== wish) moved.title = this.creator.titleOf(description?.title, wish);
      try {
        const call = this.procedures.call('missionWorkflowSaveWithData', {
          mission: sendable(moved),
          missiondata: answers as Record<string, unknown>,
          submissionId,
          sentAgo: move.date && Date.now() - move.date.getTime(),
          basedOn: mission._lmt && new Date(mission._lmt).toISOString(),
          missiondataFields,
          missiondataInclude,
        });
        const { mission: saved } = await firstValueFrom(call);
        return { description, ...saved };
      } catch (error) {
        if (serverErrorOf(error).name !== 'WORKFLOWCHANGED' || tries === MOST_TRIES) throw error;
      }
    }
  }

  /** Fails if the mission is at another step by now: whoever books it takes the step at which it is. */
  async checkStep(missionId: string, { stepId }: MoveRequest): Promise<void> {
    if (isBeyond(await this.read(missionId), stepId)) throw refused('WORKFLOWMOVED');
  }

  /** As the backend has it: lists and pages show a mission that was booked on this device as it is here. */
  async read(id: string): Promise<Mission> {
    const include = ['description', 'location', 'owner', 'creator', 'aisle'];
    const asked = { collectionName: 'missions', filters: [[is('_id', 'eq', id)]], fields: ['*'], include, limit: 1 };
    const [mission] = await firstValueFrom(this.broker.getAll<Mission>({ ...asked, noCount: true, noOffline: true }));
    if (!mission) throw refused('MISSIONDOESNOTEXIST');
    return mission;
  }

  /** False if somebody else has finished or taken over the step since the user has filled in the form. */
  private isStillOpen(mission: Mission, { stepId, partId }: MoveRequest): boolean {
    const user = this.creator.workflowActor(mission);
    const steps = mission.description?.workflow?.steps;
    if (isBeyond(mission, stepId)) return false;
    const step = steps?.find(({ _id }) => _id === stepId);
    if (!partId || step?.type !== 'parallel') return isWorkflowOpenTo(mission, steps, user);
    return openPartsFor(mission, step, user).some(({ _id }) => _id === partId);
  }
}

const isBeyond = ({ status, workflowState }: Mission, stepId?: string): boolean =>
  status === 'finished' || Boolean(stepId && workflowState && workflowState.stepId !== stepId);

/** The mission without the records that are joined to it. */
const sendable = ({ location: _, owner: __, creator: ___, aisle: ____, ...record }: Omit<Mission, 'description'>) => record;

/** Has the same shape as refusals of the backend. */
export const refused = (name: string) =>
  Object.assign(new Error(name), { status: 409, error: { error: { name, message: name } } });
