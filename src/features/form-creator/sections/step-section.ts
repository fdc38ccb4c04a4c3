/** The steps of a workflow, in which several users fill in a form one after the other. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { translateStoredText } from '@helpers/text';
import type { FormDefinition, FormField, WorkflowStep, WorkflowStepType } from '@models/form-definition/definition';
import { workSteps } from '@models/form-definition/workflow';
import {
  actionRowsOf,
  actionsOfRows,
  addBranch,
  addSubstep,
  removeStep,
  storeStep,
} from '@models/form-definition/workflow-edits';
import type { WorkflowStepForm } from '@models/workflow-step-form.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { changeField } from '../field-settings';
import { OpenForm } from '../open-form';

/**
 * Each event that adds or edits a step first asks for its settings in one dialog, then changes the
 * open form and commits the draft. Removing a step asks for a confirmation instead, which tells
 * how many missions are affected. The dialog's choices are built from the draft at the time it
 * opens, so they follow the current steps and fields.
 */
interface SubstepRequest {
  step: WorkflowStep;
  branchIndex: number;
  substepIndex: number;
}

@Injectable()
export class StepSection {
  private readonly form = inject(OpenForm);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly translate = inject(TranslateService);

  async onAdded({ detail }: Event & { detail?: { type: WorkflowStepType; index: number } }): Promise<void> {
    // The id is made before the dialog opens. As no step in the workflow has it yet, the dialog
    // gets the title for adding.
    const step = detail && (await this.ask({ _id: generateUniqueId(), type: detail.type }));
    if (step) this.change((form) => storeStep(form, step, detail.index));
  }

  async onEdited({ detail }: Event & { detail?: { step: WorkflowStep } }): Promise<void> {
    const step = detail && (await this.ask(detail.step));
    if (step) this.change((form) => storeStep(form, { ...detail.step, ...step }));
  }

  async onBranchAdded({ detail: parallel }: Event & { detail?: WorkflowStep }): Promise<void> {
    // A branch starts with one substep, so the user is asked for that substep and not for the
    // branch.
    const step = parallel && (await this.ask({ _id: generateUniqueId(), type: 'substep' }));
    // What the work returns is ignored by change, so addBranch has to alter the parallel step
    // itself.
    if (step) this.change(() => addBranch(parallel, step));
  }

  async onSubstepAdded({ detail }: Event & { detail?: SubstepRequest }): Promise<void> {
    const step = detail && (await this.ask({ _id: generateUniqueId(), type: 'substep' }));
    if (step) this.change(() => addSubstep(detail.step, step, detail.branchIndex, detail.substepIndex));
  }

  async onRemoved({ detail: step }: Event & { detail?: WorkflowStep }): Promise<void> {
    if (!step) return;
    const smart_count = await this.countAt(step);
    // Missions in a branch are affected in another way than missions at a step, so there are two messages.
    const fate = step.type === 'substep' ? 'REQUESTSATSUBSTEP' : 'REQUESTSATSTEP';
    // A count of 3 adds the sentence about affected missions and 0 adds nothing. An undefined
    // count gets the notice below instead, so a failed query does not look like a step without
    // missions.
    const told = smart_count ? ` ${this.translate.get(fate, { smart_count })}` : '';
    const unknown = smart_count === undefined ? ` ${this.translate.get('REQUESTSATSTEPUNKNOWN')}` : '';
    const message = this.translate.get('DELETEWORKFLOWSTEPCONFIRM') + told + unknown;
    if (!(await this.dialog.confirm({ header: 'DELETE', message, cssClass: 'danger' }))) return;
    this.change(({ workflow }) => workflow && removeStep(workflow, step));
  }

  /** How many missions are at this step now; undefined when that can't be read. */
  private async countAt({ _id }: WorkflowStep): Promise<number | undefined> {
    // Without an id the form is not stored and no mission can refer to it, so the answer is a
    // certain 0, not undefined.
    const descriptionRef = this.form.draft()?.form._id;
    if (!descriptionRef) return 0;
    // The step's id can stand in workflowState.stepId or in an entry of workflowState.states.
    // Asking for just one of them would miss missions.
    const isThere = { or: [{ 'workflowState.stepId': _id }, { 'workflowState.states.stepId': _id }] };
    const where = { descriptionRef, status: { neq: 'finished' }, ...isThere };
    // A failed query becomes undefined, so the step can still be removed after the notice that the
    // number is unknown.
    return firstValueFrom(this.broker.getCountQuery('missions', { where })).catch(() => undefined);
  }

  /**
   * Reads the draft when called, which is after the dialog has closed, and does nothing if there
   * is none by then. The work alters the form in place; the commit has to follow it.
   */
  private change(work: (form: FormDefinition) => unknown): void {
    const draft = this.form.draft();
    if (!draft) return;
    work(draft.form);
    draft.commit();
  }

  private async ask(step: WorkflowStep): Promise<WorkflowStep | undefined> {
    const draft = this.form.draft();
    const isKnown = workSteps(draft?.form.workflow).some(({ _id }) => _id === step._id);
    const fields = draft?.slides.flatMap(({ items }) => items) ?? [];
    // Titles are stored as texts to translate, so they are resolved for display while the ids stay
    // as they are.
    const named = (choices: { _id: string; title?: string }[]) =>
      choices.map(({ _id, title }) => ({ _id, title: translateStoredText(title ?? '') }));
    // A jump can't lead to the step itself, nor to a goto or endif step. While a goto step A is
    // edited, with B, an endif step and C beside it, the choices are B and C.
    const targets = (draft?.form.workflow?.steps ?? []).filter(
      ({ _id, type }) => _id !== step._id && type !== 'goto' && type !== 'endif',
    );
    // A user field is referred to by its name, which therefore takes the place of the id.
    const people = fields.filter(({ type }) => type === FormFieldType.user).map(({ name, title }) => ({ _id: name, title }));
    // The keys are names of fields in the dialog's form; the values are the settings to put over
    // those fields.
    const choices: Record<string, Partial<FormField>> = {
      gotoStepId: { values: named(targets) },
      assignedToField: { values: named(people), isLocal: true, entityType: undefined, idAttributeName: undefined },
      conditions: { fields } as Partial<FormField>,
    };
    const answer = await this.utils.showFormDynamic({
      data: { ...step, actions: actionRowsOf(step) },
      options: {
        collectionName: 'WorkflowStepForm',
        title: isKnown ? 'EDITWORKFLOWSTEP' : 'ADDWORKFLOWSTEP',
        noTenant: true,
        // Each round hands its changed pages to the next, so the result contains the changes to
        // all three fields.
        slidesTransform: (pages) =>
          Object.entries(choices).reduce((all, [name, more]) => changeField(all, name, () => more), pages),
      },
      topLeftIcon: 'close',
    });
    const given = answer?.data as Partial<WorkflowStepForm> | null | undefined;
    // Actions were turned into rows for the dialog and are turned back here. Members that the
    // dialog doesn't return stay as in the given step.
    return given ? ({ ...step, ...given, actions: actionsOfRows(given.actions) } as WorkflowStep) : undefined;
  }
}
