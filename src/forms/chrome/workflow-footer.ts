/** The actions at the end of a workflow's step: submit it, send it back, reassign it to somebody else, or reject it. */
import { loadElement } from '@design-system/element-registry';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import type { WorkflowStepAction } from '@models/form-definition/definition';
import { actionsOf } from '@models/form-definition/workflow-place';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { runOnce, whenValid } from './form-actions';
import type { FormFooterButton } from './zux-form-footer';

type ActionType = WorkflowStepAction['type'];

/** The detail of the event that an action sends. */
export interface WorkflowMove {
  comments?: string | null;
  assignedUser?: object | null;
}

const ACTIONS: Record<ActionType, { text: string; color: string; event: string }> = {
  reject: { text: 'UNVALIDATED', color: '#d44333', event: 'workflowReject' },
  sendback: { text: 'SENDBACK', color: '#ff6402', event: 'workflowSendBack' },
  reassign: { text: 'REASSIGN', color: '#000000', event: 'workflowReassign' },
  submit: { text: 'SUBMIT', color: '#3aa76d', event: 'save' },
};
const TYPES = Object.keys(ACTIONS) as ActionType[];

/** The labels and colours of all actions. The step may have its own labels. */
export function getworkflowButtonTextColors({ currentWorkflowStep: step }: Pick<ZuxFormDynamic, 'currentWorkflowStep'>) {
  return TYPES.map((type) => {
    const own = step?.actions?.find((action) => action.type === type)?.text;
    return { key: own ? translateStoredText(own) : translateKey(ACTIONS[type].text), value: ACTIONS[type].color };
  });
}

export const offeredActions = ({ currentWorkflowStep: step }: Pick<ZuxFormDynamic, 'currentWorkflowStep'>): ActionType[] =>
  actionsOf(step);

/** The action that was chosen in each form that has not been sent yet. */
const chosen = new WeakMap<ZuxFormDynamic, ActionType>();
/** The reason that was given last. When the form could not be sent, the next try begins with it. */
const reasons = new WeakMap<ZuxFormDynamic, WorkflowMove['comments']>();

export function getWorkflowButtons(form: ZuxFormDynamic): FormFooterButton[] {
  const types = offeredActions(form);
  const looks = getworkflowButtonTextColors(form);
  const lookOf = (type: ActionType) => looks[TYPES.indexOf(type)];
  const kept = chosen.get(form);
  const current = kept && types.includes(kept) ? kept : types.at(-1);
  if (!current) return [];

  const size = form.isWeb ? 'medium' : 'large';
  const color = form.validity ? 'app-color' : 'stable-light';
  const confirm = (text: string): FormFooterButton => ({
    text,
    size,
    color,
    handler: () => whenValid(form, () => run(form, current)),
  });
  if (types.length === 1) return [confirm(lookOf(current)?.key ?? '')];

  const choose = (): Promise<void> =>
    runOnce(form, async () => {
      const labels = types.map((type) => lookOf(type)?.key ?? '');
      const type = types[labels.indexOf((await chooseAction(form, labels, lookOf(current)?.key)) ?? '')];
      if (type) chosen.set(form, type);
      form.requestUpdate();
    });
  const { key: text = '', value: dot } = lookOf(current) ?? {};
  return [{ actionType: 'choose', text, dot, size, handler: choose }, confirm(translateKey('CONFIRM'))];
}

/** Lets the user choose an action. Answers its label, or undefined. */
async function chooseAction(form: ZuxFormDynamic, values: string[], value: string | undefined): Promise<string | undefined> {
  if (!(await loadElement('zux-form-autocomplete-dialog'))) return undefined;
  const dialog = Object.assign(document.createElement('zux-form-autocomplete-dialog'), {
    entityType: 'markas',
    isLocal: true,
    forceHideSearch: true,
    showHeaderWeb: true,
    values,
    valuesColor: getworkflowButtonTextColors(form),
    value,
  });
  const motion = form.isWeb ? 'fade' : 'slideY';
  const animations = [`${motion}EnterAnimation`, `${motion}LeaveAnimation`] as const;
  const answer = await presentModal<string>(dialog, { half: true, height: 'small' }, null, ...animations, true, false);
  return answer?.data ?? undefined;
}

/** Runs an action. For all but "submit" a dialog first asks for a reason. */
async function run(form: ZuxFormDynamic, type: ActionType): Promise<void> {
  const { event } = ACTIONS[type];
  if (type === 'submit') {
    form.emit(event, {} satisfies WorkflowMove);
    return;
  }
  await import('./zux-form-workflow-dialog');
  const heading = getworkflowButtonTextColors(form)[TYPES.indexOf(type)]?.key;
  const props = { heading, asksForUser: type === 'reassign', move: { comments: reasons.get(form) }, half: true, height: 'small' };
  const answer = await presentModal<WorkflowMove>('zux-form-workflow-dialog', props, null, undefined, undefined, true, false);
  if (!answer?.data) return;
  reasons.set(form, answer.data.comments);
  form.emit(event, answer.data);
}
