/** A field for the targets of a challenge: each is for certain people, and has steps and prizes. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-input-container';
import { newObjectId } from '@helpers/ids';
import type { IncentiveTarget } from '@helpers/incentive-types';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { addButton } from '../records/edited-list';

/**
 * Derived from the target type, so that a change there reaches this editor. `NonNullable` is
 * needed before the index because a target may come without steps.
 */
type Milestone = NonNullable<IncentiveTarget['milestones']>[number];
/**
 * A step while it is edited: the number input may report null, which `value` has to carry until a
 * number is typed.
 */
type Draft = Omit<Milestone, 'value'> & { value: number | null };

/**
 * The title needs more than spaces, and there must be at least one step. `Number(null)` is 0 and
 * `Number(undefined)` is NaN; neither is above 0, so a step without a number fails just as one
 * with 0 does. The reward plays no part.
 */
const isWhole = ({ title, milestones = [] }: IncentiveTarget): boolean =>
  Boolean(title?.trim()) && milestones.length > 0 && milestones.every(({ value }) => Number(value) > 0);

/**
 * Edits never change a target in place. Each input or button builds a new array from `targets` and
 * hands it to `setValue`; the templates are drawn from `localValue` through the same getter.
 */
@customElement('zux-form-incentive-targets')
export class ZuxFormIncentiveTargetsComponent extends ZuxCompositeField<IncentiveTarget[]> {
  /**
   * The field's own rules stand last, so they win over the shared ones of equal specificity.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      .all,
      article,
      .steps {
        grid-template-columns: minmax(0, 1fr);
      }
      .all {
        display: grid;
        gap: var(--spacing-16);
      }
      article {
        display: grid;
        gap: var(--spacing-12-deprecated);
        padding: var(--spacing-12-deprecated) var(--spacing-16);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
      }
      header,
      .milestone {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
      }
      header b,
      .milestone .reward {
        flex: 1;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .milestone .value {
        flex: none;
        width: 8rem;
      }
      .steps {
        display: grid;
        gap: var(--spacing-08);
      }
    `,
  ];

  /**
   * Reflected as an attribute, so that style rules can select by it. The inputs inside stay
   * `medium` whatever it says.
   */
  @property({ reflect: true }) size = 'large';

  /**
   * Null and undefined both read as an empty list, so the callers can map, filter and spread
   * without a check.
   */
  private get targets(): IncentiveTarget[] {
    return (this.localValue as IncentiveTarget[] | null | undefined) ?? [];
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    // Reads `targets` when it is called, so it judges the list of that moment and not the one at
    // preparation. An empty list passes, because `every` is true for it.
    const areWhole = (): boolean => this.targets.every(isWhole);
    // A validator that is already there is chained to this check instead of being replaced by it.
    this._validator = this._validator ? chainValidators(areWhole, this._validator) : areWhole;
  }

  protected override renderReadonly() {
    return this.targets.map(
      ({ title, milestones = [] }) => html`
        <article>
          <b dir="auto">${title}</b>
          ${milestones.map(
            ({ value, reward }) => html`
              <div class="milestone">
                <span class="reward" dir="auto">${reward}</span>
                ${value}
              </div>
            `,
          )}
        </article>
      `,
    );
  }

  /**
   * The id is the key of `repeat`, so the inputs of a target stay with it when one before it is
   * deleted. This needs ids that are unique within the list.
   */
  protected override renderEditable() {
    return html`
      <div class="all" role="group" aria-label=${this.ariaLabel ?? nothing} aria-description=${this.ariaDescription || nothing}>
        ${repeat(
          this.targets,
          ({ id }) => id,
          (target, index) => this.renderTarget(target, index),
        )}
        ${addButton(translateKey('ADDTARGET'), () => this.add(), this.disabled)}
      </div>
    `;
  }

  private renderTarget(target: IncentiveTarget, index: number) {
    const { title = '', milestones = [] } = target;
    // Only for the heading and the labels, never stored. The first target without a title is
    // called by the translated `TARGET` and "1", since `index` starts at 0.
    const name = title || `${translateKey('TARGET')} ${index + 1}`;
    const { disabled } = this;
    return html`
      <article>
        <header>
          <b dir="auto">${name}</b>
          ${iconButton({
            icon: 'delete',
            label: `${translateKey('DELETE')} ${name}`,
            disabled,
            action: () => void this.setValue(this.targets.filter((other) => other !== target)),
          })}
        </header>
        <zux-form-input-container .field=${{ title: 'TITLE', required: true }} .required=${true}>
          <zux-form-input
            size="medium"
            aria-label=${`${translateKey('TITLE')} ${index + 1}`}
            .hasIconPrefix=${false}
            .value=${title}
            ?disabled=${disabled}
            @inputChanged=${({ detail }: CustomEvent<string | null>) => this.put(target, { title: detail ?? '' })}
          ></zux-form-input>
        </zux-form-input-container>
        <div class="steps">
          ${milestones.map((milestone, step) => this.renderMilestone(target, milestone, step, name))}
          ${addButton(translateKey('ADDMILESTONE'), () => this.put(target, { milestones: [...milestones, emptyStep()] }), disabled)}
        </div>
      </article>
    `;
  }

  /**
   * Steps have no id and are addressed by their position in the list. The last remaining step
   * cannot be removed, which keeps a target from losing the one step that `isWhole` asks for.
   */
  private renderMilestone(target: IncentiveTarget, milestone: Milestone, step: number, name: string) {
    const { milestones = [] } = target;
    // `with` copies the array and replaces one entry. For values 100 and 200, `change({ value: 300
    // })` at step 1 gives 100 and 300, and the reward of that step stays. The cast lets a null
    // value through.
    const change = (part: Partial<Draft>): void =>
      this.put(target, { milestones: milestones.with(step, { ...milestone, ...part } as Milestone) });
    // Many inputs share the same words, so the number of the step and the name of the target tell
    // them apart: step 0 of "Spring" ends in "1 Spring".
    const label = (key: string): string => `${translateKey(key)} ${step + 1} ${name}`;
    return html`
      <div class="milestone">
        <zux-form-input
          class="value"
          type="number"
          min="0"
          size="medium"
          placeholder="TARGETVALUE"
          aria-label=${label('TARGETVALUE')}
          .hasIconPrefix=${false}
          .clearable=${false}
          .value=${milestone.value}
          ?disabled=${this.disabled}
          @inputChanged=${({ detail }: CustomEvent<number | null>) => change({ value: detail })}
        ></zux-form-input>
        <zux-form-input
          class="reward"
          size="medium"
          placeholder="REWARD"
          aria-label=${label('REWARD')}
          .hasIconPrefix=${false}
          .value=${milestone.reward ?? ''}
          ?disabled=${this.disabled}
          @inputChanged=${({ detail }: CustomEvent<string | null>) => change({ reward: detail ?? '' })}
        ></zux-form-input>
        ${iconButton({
          icon: 'cross',
          label: label('REMOVE'),
          disabled: this.disabled || milestones.length === 1,
          action: () => this.put(target, { milestones: milestones.filter((_, index) => index !== step) }),
        })}
      </div>
    `;
  }

  /** Changes a target, which is found by its id: two inputs may report before the form has been drawn again. */
  private put({ id }: IncentiveTarget, part: Partial<IncentiveTarget>): void {
    // `part` overwrites just the keys that it holds, so a new title leaves the steps alone. The
    // other targets remain the same objects.
    void this.setValue(this.targets.map((target) => (target.id === id ? { ...target, ...part } : target)));
  }

  /**
   * The id is given at once, because `put` and `repeat` rely on it. With its blank title and empty
   * step the new target does not pass `isWhole` until it is filled in.
   */
  private add(): void {
    void this.setValue([...this.targets, { id: newObjectId(), title: '', milestones: [emptyStep()] }]);
  }
}

/**
 * A function, so that no two steps share an object. The cast is there for the null, which marks a
 * number not yet given.
 */
const emptyStep = (): Milestone => ({ value: null, reward: '' }) as unknown as Milestone;
