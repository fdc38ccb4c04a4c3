/**
 * Conditions and restrictions in the form creator. The author creates one, and then chooses the question or page to which it
 * applies, or adds a new question from the palette.
 */
import { type ReactiveControllerHost, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import { menuEntry } from '@helpers/actions';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { locateParentCondition } from '@models/form-definition/condition-links';
import { conditionsOf } from '@models/form-definition/conditions';
import type { FormCondition } from '@models/form-definition/definition';
import { confirmed, tell } from './creator-dialogs';
import type { CreatorDraft, FieldTarget } from './creator-draft';
import type { Addition } from './zux-form-creator-restriction-selector';
import './zux-form-creator-restriction-selector';

interface LogicHost extends ReactiveControllerHost {
  readonly draft: CreatorDraft;
  readonly renderRoot: ParentNode;
  emit(name: string, detail?: unknown): unknown;
  selectPage(index: number): void;
  reveal(selector: string, itemIndex: number): Promise<void>;
  /** Shows the palette, from which the author is to choose a question. */
  offerFields(): void;
}

/** What the author has to choose a target for: by clicking a question or a page, or by adding a question from the palette. */
type Placing =
  | { what: 'condition' | 'restriction'; type: string; condition?: FormCondition; onPage?: boolean }
  | { what: 'new-field'; conditionId?: string; index: number };

const INSTRUCTIONS = {
  condition: 'PICKFIELDFORCONDITION',
  restriction: 'PICKFIELDFORRESTRICTION',
  'new-field': 'ADDFIELDFORCONDITION',
  page: 'PICKPAGEFORCONDITION',
};

export class CreatorLogic {
  private placing?: Placing;
  private shown = true;
  private opened?: string;

  constructor(private readonly host: LogicHost) {}

  get isShown(): boolean {
    return this.shown;
  }

  set isShown(isShown: boolean) {
    this.shown = isShown;
    this.host.requestUpdate();
  }

  /** The id of the condition that is being edited. */
  get openConditionId(): string | undefined {
    return this.opened;
  }

  set openConditionId(id: string | undefined) {
    this.opened = id;
    this.host.requestUpdate();
  }

  get isPlacing(): boolean {
    return !!this.placing;
  }

  /** Whether the author is to click a question or a page. */
  get isPicking(): false | 'field' | 'page' {
    const { placing } = this;
    return !!placing && placing.what !== 'new-field' && (placing.onPage ? 'page' : 'field');
  }

  cancel(): void {
    this.wait(undefined);
  }

  private wait(placing?: Placing): void {
    this.placing = placing;
    this.host.requestUpdate();
  }

  /** Lets the author choose the question or page to which a condition or restriction is added. */
  add(type: string, condition?: FormCondition, onPage = false): void {
    this.wait({ what: type === 'field' ? 'condition' : 'restriction', type, condition, onPage });
  }

  place(target: FieldTarget): void {
    const { placing, host } = this;
    this.cancel();
    if (!placing || placing.what === 'new-field') return;
    const { type, condition, onPage } = placing;
    if (condition) this.attach(condition, target);
    else if (type === 'field') this.begin(target.name ?? '');
    else host.emit('createNewRestrictionClicked', onPage ? { type, pageIndex: target.slideIndex } : { type, name: target.name });
  }

  /** The next question that is added from the palette will be shown by this condition, and is inserted at `index`. */
  addField(condition: FormCondition, index: number): void {
    this.host.offerFields();
    this.wait({ what: 'new-field', conditionId: condition._id, index });
  }

  /** The condition as it is now: the author may have changed it since. */
  takePlace(): { condition?: FormCondition; index: number } | undefined {
    const { placing } = this;
    if (placing?.what !== 'new-field') return undefined;
    this.cancel();
    const conditions = this.host.draft.slides
      .flatMap(({ items }) => items)
      .flatMap(({ parentConditions = [] }) => parentConditions);
    const { condition } = conditions.find(({ condition }) => condition._id === placing.conditionId) ?? {};
    return { condition, index: placing.index };
  }

  /** Begins a condition on the answer of a question. */
  begin(name: string): void {
    const condition = this.host.draft.beginCondition(name);
    if (condition) this.reveal(condition._id);
    else tell('CANNOTAPPLYCONDITIONSTOINFORMATION', 2000);
  }

  attach(condition: FormCondition, target: FieldTarget): void {
    const { draft } = this.host;
    if (draft.isCircle(condition, target)) tell('DEPENDONEACHOTHER', 6000);
    draft.attach(condition, target);
  }

  reveal(conditionId?: string): void {
    const { draft } = this.host;
    const { slideIndex, itemIndex } = locateParentCondition(draft.slides, conditionId);
    if (slideIndex === -1) return;
    if (slideIndex !== draft.pageIndex) this.host.selectPage(slideIndex);
    this.openConditionId = conditionId;
    this.isShown = true;
    void this.host.reveal(`[data-condition="${conditionId}"]`, itemIndex);
  }

  addRestriction(name: string): void {
    const { host } = this;
    const { draft } = host;
    const ask = (type: string) => () => host.emit('createNewRestrictionClicked', { type, name });
    const own = new Set(conditionsOf(draft.fieldOf(name) ?? {}).map(({ _id }) => _id));
    const existing = draft.restrictions
      .filter(({ _id }) => !own.has(_id))
      .map((condition) => ({
        text: condition.title,
        icon: 'restriction',
        handler: () => draft.attach(condition, { slideIndex: draft.pageIndex, name }),
      }));
    const entries = [menuEntry('TAGSCONDITION', 'tag', ask('tags')), menuEntry('GROUPSCONDITION', 'group', ask('groups'))];
    const block = host.renderRoot.querySelector(`[data-name="${CSS.escape(name)}"] .grip`);
    void openActionSheet([...entries, ...existing], '', {}, block, null, 'below');
  }

  editRestriction(conditionId: string, slideIndex?: number): void {
    const condition = this.host.draft.restrictions.find(({ _id }) => _id === conditionId);
    if (condition) this.host.emit('editRestriction', { condition, slideIndex });
  }

  editOfPage({ conditionId, slideIndex }: { conditionId: string; slideIndex: number }): void {
    if (this.host.draft.restrictions.some(({ _id }) => _id === conditionId)) this.editRestriction(conditionId, slideIndex);
    else this.reveal(conditionId);
  }

  /** Removes a condition from what it shows. It can be attached again. */
  async detach(conditionId: string, target: FieldTarget): Promise<void> {
    if (await confirmed('REMOVECONDITIONCONFIRM')) this.host.draft.detach(conditionId, target);
  }

  async delete(conditionId: string): Promise<void> {
    if (await confirmed('DELETECONFIRMCONDITION')) this.host.draft.deleteCondition(conditionId);
  }

  /** The text that tells the author what to do now. */
  get instruction(): string | undefined {
    return this.placing && INSTRUCTIONS[this.isPicking === 'page' ? 'page' : this.placing.what];
  }

  renderPanel() {
    const add = ({ detail: { type, condition, onPage } }: CustomEvent<Addition & { onPage: boolean }>) =>
      this.add(type, condition, onPage);
    const drop = ({ detail }: CustomEvent<Addition & { at: { x: number; y: number } }>): void => {
      const name = this.fieldAt(detail.at);
      this.add(detail.type, detail.condition);
      if (name) this.place({ slideIndex: this.host.draft.pageIndex, name });
    };
    return html`
      <zux-form-creator-restriction-selector
        .restrictionConditions=${this.host.draft.restrictions}
        @additionClicked=${add}
        @additionDropped=${drop}
        @deleteCondition=${({ detail }: CustomEvent<{ conditionId: string }>) => this.delete(detail.conditionId)}
      ></zux-form-creator-restriction-selector>
    `;
  }

  private fieldAt({ x, y }: { x: number; y: number }): string | undefined {
    const block = (this.host.renderRoot as ShadowRoot).elementFromPoint(x, y)?.closest<HTMLElement>('[data-name]');
    return block?.dataset['name'];
  }

  renderSwitch(isSelecting: boolean) {
    const { draft } = this.host;
    const hasConditions = draft.page?.items.some((field) => conditionsOf(field).length || field.parentConditions?.length);
    if (isSelecting || !hasConditions) return nothing;
    return html`
      <zux-button size="small" fill="transparent" color="app-color" @click=${() => (this.isShown = !this.isShown)}>
        ${translateKey(this.isShown ? 'HIDELOGICTOOLTIP' : 'SHOWLOGICTOOLTIP')}
      </zux-button>
    `;
  }
}

export const renderInstruction = (key: string | undefined, end: () => void) =>
  key
    ? html`
        <p class="instruction" role="status">
          <span>${translateKey(key)}</span>
          ${iconButton({ icon: 'close', label: translateKey('CANCEL'), action: end })}
        </p>
      `
    : nothing;
