/**
 * The workflow of a form as a diagram of steps, and what people may see and change in each step. Steps are created in a form
 * of the application; their permissions are set here.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-toggle';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import type { FormSlide, WorkflowStep, WorkflowStepType } from '@models/form-definition/definition';
import {
  type WorkflowFieldState,
  permissionToFieldState,
  workSteps,
  workflowFieldStates,
} from '@models/form-definition/workflow';
import { permitAll, permitField, permitPage, switchWorkflow } from '@models/form-definition/workflow-edits';
import { categoryBadge, categoryBadgeStyles } from '@design-system/widgets/category-badge';
import type { CreatorDraft } from './creator-draft';
import { isCompleteCondition } from './condition-form';
import { DraftFollower } from './draft-follower';
import { faultSign } from './sign';
import './zux-form-creator-page-card-list';
import { workflowStyles } from './zux-workflow.styles';
import type { WorkflowPermission } from '@models/form-definition/definition';

/**
 * Every change of scale goes through clamp(), which uses `least` and `most`. `step` is what one
 * button press adds or takes away; `wheel` is multiplied by the deltaY of a wheel event, so a
 * deltaY of 20 changes the scale by 0.1.
 */
const ZOOM = { least: 0.25, most: 1.5, step: 0.1, wheel: 0.005 };
/**
 * Types left out here get the icon 'user' at both places that look them up, in the steps and in
 * the menu of the plus button.
 */
const ICONS: Partial<Record<WorkflowStepType, string>> = { start: 'play', parallel: 'branch', goto: 'forward', endif: 'flag' };
/**
 * Turns the globalPermission of a step into the same shape as a stored page or field permission,
 * so that permissionToFieldState() can read all three levels. A value without an entry gives
 * undefined.
 */
const GLOBAL: Record<string, Omit<WorkflowPermission, 'name'>> = {
  edit: { editable: true },
  readonly: { readonly: true },
  hidden: { hidden: true },
};
/** Steps that the workflow passes by itself, without anybody working on them. */
const isPassed = ({ type }: WorkflowStep): boolean => type === 'goto' || type === 'endif';

/**
 * @fires workflowStepAdded `{type, index}`: the step goes behind that one
 * @fires workflowStepEdited `{step}`
 * @fires workflowStepRemoved with the step
 * @fires workflowBranchAdded with the parallel step
 * @fires workflowStepParallelStepAdded `{step, branchIndex, substepIndex}`
 */
@customElement('zux-workflow')
export class ZuxWorkflowComponent extends ZuxElement {
  /**
   * iconButton() and categoryBadge() return templates that are drawn in this element's own shadow
   * root, so their styles have to be listed here as well.
   */
  static override styles = [baseStyles, iconButtonStyles, categoryBadgeStyles, workflowStyles];

  /**
   * Edits are handed the form or a step of this draft, their return value is ignored, and commit()
   * follows. The property keeps pointing to the same object meanwhile, so Lit does not notice such
   * an edit through it.
   */
  @property({ attribute: false }) draft!: CreatorDraft;
  @state() private view: 'workflow' | 'form' = 'workflow';
  /** The author has switched the steps on, but there is none yet. */
  @state() private shouldRenderSteps = false;
  /**
   * Holds the id instead of the step, so the choice survives when step objects are replaced. It is
   * looked up again on every read of `current`.
   */
  @state() private currentId?: string;
  /**
   * An index into draft.slides. It is not adjusted when pages disappear, so it may point past the
   * end; renderVisibility() allows for that.
   */
  @state() private currentPageSelected = 0;
  /**
   * 1 stands for 100%. It is set only in zoomTo(), which keeps it between 0.25 and 1.5.
   */
  @state() private scale = 1;
  /** The element in which the diagram scrolls. */
  private stage?: Element | null;

  protected readonly following = new DraftFollower(this);

  /**
   * Runs after every render, but acts only when the diagram has appeared, vanished or been
   * replaced by a new element. Centering on each render would throw the author back to the start
   * after every zoom or click. Without a diagram the query gives null, and centerWorkflow() then
   * does nothing.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const stage = this.renderRoot.querySelector('.stage');
    if (stage === this.stage) return;
    this.stage = stage;
    this.centerWorkflow();
  }

  /**
   * Without a workflow this is a new empty array on each read, so it is good for reading only: a
   * step pushed into it would be lost.
   */
  private get steps(): WorkflowStep[] {
    return this.draft.form.workflow?.steps ?? [];
  }

  /**
   * Falls back to the first step while nothing is chosen or when the chosen step has been removed.
   * It is undefined only if there are no steps at all.
   */
  private get current(): WorkflowStep | undefined {
    return workSteps(this.draft.form.workflow).find(({ _id }) => _id === this.currentId) ?? this.steps[0];
  }

  /**
   * Without a workflow, only the introduction with the button to enable it is drawn. Otherwise
   * there are two tabs, and each shows either its content or its own introduction, depending on
   * whether steps exist. On the steps tab, shouldRenderSteps also opens the still empty diagram,
   * since its plus button is the way to the first step.
   */
  protected override render() {
    const { form } = this.draft;
    if (!form.hasWorkflow) {
      return this.renderStart('storemanager', 'INTRODUCINGWORKFLOW', 'ENABLEWORKFLOWDESCRIPTION', 'ENABLEWORKFLOW', this.toggle);
    }
    const isDrawn = this.steps.length > 0;
    // Serves the start buttons of both tabs. On the form tab the view has to change too, or the
    // author would stay on the same introduction.
    const draw = (): void => {
      this.shouldRenderSteps = true;
      this.view = 'workflow';
    };
    return html`
      <div class="head" role="tablist">
        ${(['workflow', 'form'] as const).map(
          (view) => html`
            <button type="button" role="tab" aria-selected=${this.view === view} @click=${() => (this.view = view)}>
              ${translateKey(view === 'form' ? 'WORKFLOWFORM' : 'WORKFLOWSTEPS')}
            </button>
          `,
        )}
        <zux-form-toggle .header=${translateKey('WORKFLOWACTIVE')} .value=${true} @inputChanged=${this.toggle}></zux-form-toggle>
      </div>
      ${
        this.view === 'form'
          ? isDrawn
            ? this.renderVisibility()
            : this.renderStart('group', 'INTRODUCINGFORM', 'GETSTARTEDFORMDESCRIPTION', 'DRAWWORKFLOW', draw)
          : isDrawn || this.shouldRenderSteps
            ? this.renderDiagram()
            : this.renderStart('custommodels', 'INTRODUCINGWORKFLOW2', 'ADDWORKFLOWSTEPSDESCRIPTION', 'WORKFLOWBEGIN', draw)
      }
    `;
  }

  /**
   * Used by the button of the introduction and by the switch in the head. The value in the event
   * is not read, as switchWorkflow() gets the form alone. Stopping the event keeps the switch's
   * inputChanged from reaching listeners further up, which could take it for a change of their own
   * field.
   */
  private readonly toggle = (event: Event): void => {
    event.stopPropagation();
    switchWorkflow(this.draft.form);
    this.draft.commit();
  };

  private renderStart(picture: string, title: string, text: string, button: string, action: (event: Event) => void) {
    return html`
      <div class="start">
        <zux-empty-state type=${picture}></zux-empty-state>
        <h2>${translateKey(title)}</h2>
        <p>${translateKey(text)}</p>
        <zux-button color="app-color" @click=${action}>${translateKey(button)}</zux-button>
      </div>
    `;
  }

  // The diagram

  private renderDiagram() {
    const { steps, scale } = this;
    // Builds a handler from the scale of this render. As `scale` is reactive state, each change
    // draws the buttons again with fresh handlers. At 1.45, the plus button asks for 1.55 and
    // zoomTo() cuts that to 1.5.
    const zoom = (change: number) => () => this.zoomTo(scale + change);
    // The order matters: zoomTo() writes the new size into the page at once, so the centering
    // afterwards measures the diagram at 100%.
    const reset = (): void => {
      this.zoomTo(1);
      this.centerWorkflow();
    };
    return html`
      <div class="stage" @wheel=${this.onWheel}>
        <div class="diagram" style="zoom:${scale}">
          <span class="end">${translateKey('START')}</span>
          ${steps.map(
            (step, index) => html`
              <i class="line"></i>
              ${this.renderStep(step)} ${index < steps.length - 1 ? [line, this.renderPlus(index)] : nothing}
            `,
          )}
          <i class="line"></i>
          ${this.renderPlus(steps.length)}
          <i class="line"></i>
          <span class="end done">${translateKey('COMPLETED')}</span>
        </div>
      </div>
      <div class="zoom">
        ${iconButton({ icon: 'minus', label: translateKey('ZOOMOUT'), action: zoom(-ZOOM.step) })}
        <output>${Math.round(scale * 100)}%</output>
        ${iconButton({ icon: 'plus', label: translateKey('ZOOMIN'), action: zoom(ZOOM.step) })}
        ${iconButton({ icon: 'minimize', label: translateKey('ORIGINALSIZE'), action: reset })}
      </div>
    `;
  }

  /** Turning the wheel with the control key zooms the diagram instead of the whole page. */
  private readonly onWheel = (event: WheelEvent): void => {
    // Plain turning is left to the browser, so the diagram still scrolls. Browsers also report a
    // pinch on a touchpad as a wheel event with ctrlKey set, so that gesture zooms here too.
    if (!event.ctrlKey) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // deltaY is positive when turning down, hence the minus: a deltaY of 20 takes a scale of 1 to
    // 0.9.
    this.zoomTo(this.scale - ZOOM.wheel * event.deltaY);
  };

  /** Zooms around the middle of the visible part. */
  private zoomTo(wanted: number): void {
    const scale = clamp(wanted);
    const diagram = this.stage?.querySelector<HTMLElement>('.diagram');
    // Without a drawn diagram there is no scroll position to keep, and only the number is stored.
    if (this.stage && diagram) {
      const half = this.stage.clientWidth / 2;
      // The middle of the visible part as a share of the whole width. With 400 visible of 1000 and
      // scrollLeft 300, it is (300 + 200) / 1000 = 0.5. If the content grows to 2000, scrollLeft
      // becomes 0.5 * 2000 - 200 = 800, and the same spot stays in the middle.
      const middle = (this.stage.scrollLeft + half) / this.stage.scrollWidth;
      // Written directly instead of waiting for Lit, because the next line must read scrollWidth
      // at the new size. The render that follows sets the same value again.
      diagram.style.zoom = String(scale);
      this.stage.scrollLeft = middle * this.stage.scrollWidth - half;
    }
    this.scale = scale;
  }

  /** Scrolls the word "Start" into the middle, as all steps are arranged around it. */
  private centerWorkflow(): void {
    // Both ends of the diagram have the class `end`; querySelector() takes the first in document
    // order, which is the start. `nearest` avoids vertical scrolling if the word is already in
    // view.
    this.stage?.querySelector('.end')?.scrollIntoView({ inline: 'center', block: 'nearest' });
  }

  /**
   * Draws one step, and for a parallel step its branches below. renderBranch() calls back with
   * `parallel` set, which is only used to stop the nesting at one level.
   */
  private renderStep(step: WorkflowStep, isSub = false, parallel?: WorkflowStep): unknown {
    const { title = '', type = 'simple', color, gotoStepId } = step;
    // The target of a jump is sought among the top-level steps. If found, its title follows the
    // step's own name after a colon.
    const target = this.steps.find(({ _id }) => _id === gotoStepId);
    // Steps that nobody works on have no permissions to set, so they can neither be chosen nor
    // look active.
    const isQuiet = isPassed(step);
    // A missing or empty title gives way to a text for the type; a step of type 'goto' asks for
    // the key WORKFLOWGOTO.
    const shown = translateStoredText(title) || translateKey(`WORKFLOW${type.toUpperCase()}`);
    // A parallel step cannot be chosen either, as people work on the steps in its branches. The
    // fault sign needs at least one incomplete condition: without a list the comparison sees
    // undefined, and with an empty list every() is true.
    const box = html`
      <div
        class="step ${isQuiet ? 'quiet' : ''} ${!isQuiet && this.current === step ? 'active' : ''}"
        style=${isSub && color ? `--branch:${color}` : nothing}
      >
        <zux-icon name=${ICONS[type] ?? 'user'} size="small"></zux-icon>
        <button
          type="button"
          class="name"
          ?disabled=${isQuiet || type === 'parallel'}
          @click=${() => (this.currentId = step._id)}
        >
          ${target ? `${shown}: ${translateStoredText(target.title ?? '')}` : shown}
          <span class="who">${whoOf(step, this.draft.fieldOf(step.assignedToField ?? '')?.title)}</span>
        </button>
        ${step.conditions?.every(isCompleteCondition) === false ? faultSign('CONDITIONINCOMPLETE') : nothing}
        ${iconButton({
          icon: 'more',
          label: translateKey('MORE'),
          action: ({ currentTarget }) => this.showStepMenu(currentTarget as Element, step),
        })}
      </div>
    `;
    if (type !== 'parallel' || parallel) return box;
    return html`
      ${box}
      ${
        step.steps?.length
          ? html`
              <i class="line"></i>
              <div class="branches">${step.steps.map((branch, at) => this.renderBranch(step, branch, at))}</div>
            `
          : nothing
      }
    `;
  }

  /**
   * The whole branch takes the colour of its first step. Each step is followed by a plus button
   * that reports the step's own position, so the listener knows behind which one to insert; the
   * connecting line after the button is left out at the end of the branch.
   */
  private renderBranch(parallel: WorkflowStep, branch: WorkflowStep[], branchIndex: number) {
    return html`
      <div class="branch" style="--branch:${branch[0]?.color ?? 'var(--app-color)'}">
        ${branch.map(
          (substep, substepIndex) => html`
            ${this.renderStep(substep, true, parallel)}
            <i class="line"></i>
            ${iconButton({
              icon: 'plus',
              label: translateKey('ADDWORKFLOWSTEP'),
              cssClass: 'plus',
              action: () => this.emit('workflowStepParallelStepAdded', { step: parallel, branchIndex, substepIndex }),
            })}
            ${substepIndex < branch.length - 1 ? line : nothing}
          `,
        )}
      </div>
    `;
  }

  /**
   * `index` is the step above the button, except at the end of the diagram, where it is the number
   * of steps. With three steps, the buttons carry 0, 1 and 3.
   */
  private renderPlus(index: number) {
    const { length } = this.steps;
    const add = (text: string, type: WorkflowStepType): ButtonConfig => ({
      text: translateKey(text),
      icon: ICONS[type] ?? 'user',
      // Nothing is added to the draft here. The element only reports the wish, and whoever listens
      // creates the step.
      handler: () => this.emit('workflowStepAdded', { type, index }),
    });
    // The first step is always of type 'start', and a parallel step is offered only once there is
    // one. Jumps and ends need a step on both sides: with three steps, 0 and 1 pass `index < 2`,
    // while the last button with 3 does not.
    const entries = [
      add('ADDWORKFLOWSTEP', length ? 'simple' : 'start'),
      ...(length ? [add('ADDPARALLELBRANCH', 'parallel')] : []),
      ...(index < length - 1 ? [add('ADDGOTO', 'goto'), add('ADDENDIF', 'endif')] : []),
    ];
    return iconButton({
      icon: 'plus',
      label: translateKey('ADDWORKFLOWSTEP'),
      cssClass: 'plus',
      action: ({ currentTarget }) => void openActionSheet(entries, '', {}, currentTarget as Element, null, 'below'),
    });
  }

  private showStepMenu(button: Element, step: WorkflowStep): void {
    // The first step cannot be removed while others follow it. When it is the only one left, it
    // can.
    const isNeeded = step === this.steps[0] && this.steps.length > 1;
    const entries = [
      menuEntry('ZUVEXAEDIT', 'pen', () => this.emit('workflowStepEdited', { step })),
      ...(step.type === 'parallel'
        ? [menuEntry('ADDWORKFLOWBRANCH', 'branch', () => this.emit('workflowBranchAdded', step))]
        : []),
      ...(isNeeded ? [] : [menuEntry('REMOVE', 'delete', () => this.emit('workflowStepRemoved', step))]),
    ];
    void openActionSheet(entries, '', {}, button, null, 'below');
  }

  // Permissions of a step

  private renderVisibility() {
    // A state is looked up from the narrowest level outwards: the field, then its page, then the
    // default of the step, then the first entry of workflowFieldStates. Each level is handed over
    // as the fallback of the one below it.
    const { current, draft } = this;
    if (!current) return nothing;
    const fallback = permissionToFieldState(GLOBAL[current.globalPermission ?? ''], workflowFieldStates[0]);
    // Pages are found by id, or by title if they have none. permitPage() below must be given the
    // same key, or a stored choice would not be found again.
    const pageState = ({ _id, title }: FormSlide): WorkflowFieldState =>
      permissionToFieldState(
        current.pagesPermission?.find(({ name }) => name === (_id ?? title)),
        fallback,
      );
    // The cast adds undefined to the type, because the index may lie past the last page; the list
    // of contents then stays empty.
    const page = draft.slides[this.currentPageSelected] as FormSlide | undefined;
    // Wraps an edit so that every choice in a menu is followed by a commit, whichever level it
    // belongs to.
    const change = (work: (title: WorkflowFieldState['title']) => void) => (title: WorkflowFieldState['title']) => {
      work(title);
      draft.commit();
    };
    // The page list gets a copy of the slides: a new array on each render counts as a changed
    // property, even if the draft still holds the same array. Steps that are passed by themselves
    // are left out on the left.
    return html`
      <div class="visibility">
        <div class="steps">
          <h3>${translateKey('STEPSCOUNT', { smart_count: this.steps.length })}</h3>
          ${this.steps.filter((step) => !isPassed(step)).map((step) => this.renderSideStep(step))}
        </div>
        <div>
          <h3>
            ${translateKey('DEFAULTVISIBILITY')}
            ${this.renderState(
              fallback,
              change((title) => permitAll(current, title)),
            )}
          </h3>
          <h3>${translateKey('PAGES')}</h3>
          <zux-form-creator-page-card-list
            readonly
            .missionSlides=${[...draft.slides]}
            .selectedPageIndex=${this.currentPageSelected}
            .renderPageState=${(each: FormSlide) =>
              this.renderState(
                pageState(each),
                change((title) => permitPage(current, each._id ?? each.title ?? '', title)),
              )}
            @pageClicked=${({ detail }: CustomEvent<number>) => (this.currentPageSelected = detail)}
          ></zux-form-creator-page-card-list>
          <h3>${translateKey('CONTENTS')}</h3>
          ${page?.items.map(
            (field, index) => html`
              <div class="field">
                ${categoryBadge(field.icon, field.category, index + 1)}
                <span class="title">${translateStoredText(field.title ?? '')}</span>
                ${this.renderState(
                  permissionToFieldState(
                    current.fieldsPermission?.find(({ name }) => name === field.name),
                    pageState(page),
                  ),
                  change((title) => permitField(current, field.name, title)),
                )}
              </div>
            `,
          )}
        </div>
      </div>
    `;
  }

  /**
   * flat() puts the branches one after another, so [[a, b], [c]] is listed as a, b, c, each with
   * its branch colour.
   */
  private renderSideStep(step: WorkflowStep): unknown {
    const box = (each: WorkflowStep, isSub = false) => html`
      <div
        class="step ${isSub ? 'sub' : ''} ${this.current === each ? 'active' : ''}"
        style=${isSub ? `--branch:${each.color}` : nothing}
      >
        <button type="button" class="name" aria-pressed=${this.current === each} @click=${() => (this.currentId = each._id)}>
          ${translateStoredText(each.title ?? '')}
        </button>
      </div>
    `;
    // In a parallel step, people only work on its branches.
    return step.type === 'parallel' ? (step.steps ?? []).flat().map((each) => box(each, true)) : box(step);
  }

  /**
   * Shows the state in force, which may be inherited, and offers all states in a menu. Choosing
   * the state already shown still calls `choose`, which turns an inherited state into one of its
   * own.
   */
  private renderState({ title, icon = '' }: WorkflowFieldState, choose: (title: WorkflowFieldState['title']) => void) {
    const entries = workflowFieldStates.map((each): ButtonConfig => ({
      text: translateKey(`FIELD${each.title}`),
      icon: each.icon,
      handler: () => choose(each.title),
    }));
    return html`
      <zux-button
        size="small"
        fill="outline"
        aria-haspopup="menu"
        @click=${({ currentTarget }: Event) => void openActionSheet(entries, '', {}, currentTarget as Element, null, 'below')}
      >
        <zux-icon slot="start" name=${icon} size="extra-small"></zux-icon>
        ${translateKey(`FIELD${title}`)}
      </zux-button>
    `;
  }
}

/**
 * This constant and clamp() are set up after the class. That works because they are read only
 * while rendering or zooming, when the module has run to its end.
 */
const line = html`
  <i class="line"></i>
`;

/**
 * Limits the scale at both ends: 1.6 becomes 1.5, and 0.2 becomes 0.25.
 */
const clamp = (scale: number): number => Math.min(ZOOM.most, Math.max(ZOOM.least, scale));

/** How many people take the step, or how they are found. `question` asks for the people of the step. */
function whoOf({ assignedToUsers = [], assignedToGroups = [], roles = [], ...step }: WorkflowStep, question = ''): string {
  // For steps without people, the line under the name serves as a reminder instead: it is empty
  // once there is a condition, or a branch for a parallel step.
  if (isPassed(step)) return step.conditions?.length ? '' : translateKey('NEEDSCONDITION');
  if (step.type === 'parallel') return step.steps?.length ? '' : translateKey('NEEDSBRANCH');
  // Returns a list of one text or none, so that spreading it below leaves out empty groups without
  // a stray comma.
  const count = (list: unknown[], key: string) => (list.length ? [translateKey(key, { smart_count: list.length })] : []);
  // The ways of assigning can be combined: two people and one group give both counts, joined by a
  // comma. Only when all parts are missing does the step say that nobody is assigned, unless it is
  // the start.
  const found = [
    ...count(assignedToUsers, 'PEOPLECOUNT'),
    ...count(assignedToGroups, 'GROUPSCOUNT'),
    ...roles.map((role) => translateKey(role.toUpperCase())),
    ...(step.assignedToField ? [`${translateKey('ASSIGNEDTOFIELD')} “${translateStoredText(question)}”`] : []),
    ...(step.assignedToManager ? [translateKey('ASSIGNEDTOMANAGER')] : []),
    ...(step.assignedToCreator ? [translateKey('ASSIGNEDTOCREATOR')] : []),
  ];
  // The first step is for everybody who may begin.
  return found.join(', ') || (step.type === 'start' ? '' : translateKey('NOBODYASSIGNED'));
}
