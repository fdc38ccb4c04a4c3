/** A field for who should learn what: courses, and the people to whom they are assigned when the mission is finished. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { FormFieldType } from '@helpers/field-types';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { is } from '@models/filters';
import '../picking/zux-form-autocomplete';

/**
 * An entry is either a bare string, which withNames passes on unchanged, or an object that has at
 * least an _id.
 */
type Chosen = string | { _id: string };

/**
 * Either list can be absent or null, so code that reads an answer has to allow for both.
 */
export interface PlanAssignment {
  plans?: Chosen[] | null;
  users?: Chosen[] | null;
}

const { autocomplete } = FormFieldType;
/**
 * The keys serve both as property names of the answer and as names of the pickers. The names under
 * shown are the ones that survive in a stored entry, next to _id. The filters go out only with a
 * request for options.
 */
const PARTS = {
  plans: {
    label: 'COURSES',
    icon: 'courses',
    collectionName: 'plans',
    type: autocomplete,
    shown: ['title'],
    filters: [[is('type', 'nin', ['battle']), is('isActive', 'neq', false)]],
  },
  users: {
    label: 'USERS',
    icon: 'user',
    collectionName: 'user',
    type: autocomplete,
    shown: ['firstName', 'lastName', 'username'],
    filters: undefined,
  },
};
type Part = keyof typeof PARTS;

/** Keeps the names in the answer, because some who read it may not see the courses or people themselves. */
const withNames = (chosen: unknown, names: readonly string[]): Chosen[] =>
  ([chosen ?? []].flat() as Chosen[]).map((entry) =>
    typeof entry === 'string'
      ? entry
      : (Object.fromEntries(Object.entries(entry).filter(([name]) => name === '_id' || names.includes(name))) as { _id: string }),
  );

/**
 * Two pickers share one answer. Each picker reads its own list from it, and a change in either is
 * merged back through take, so the form sees a single value.
 */
@customElement('zux-form-plan-assign')
export class ZuxFormPlanAssignComponent extends ZuxCompositeField<PlanAssignment> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .parts {
        display: grid;
        gap: var(--spacing-08);
      }
      .part {
        display: grid;
        gap: var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
    `,
  ];

  @property({ reflect: true }) size = 'large';

  /**
   * An unanswered field holds null or undefined. The empty object lets renderPart and take read
   * the lists without a check of their own.
   */
  private get answer(): PlanAssignment {
    return (this.localValue as PlanAssignment | null | undefined) ?? {};
  }

  /** Courses without people, or people without courses, assign nothing. That is only a valid answer if the question is optional. */
  protected override prepareValidation(): void {
    // Has to come first, because the code below wraps the validator that is in place afterwards.
    // An optional field keeps that validator unchanged.
    super.prepareValidation();
    const validator = this._validator;
    if (!this.required || !validator) return;
    this._validator = (value) => {
      const { plans, users } = (value ?? {}) as PlanAssignment;
      // With plans ['p'] and users [], the second length is 0, so the result is false and the
      // inherited validator is not asked. A null value fails in the same way.
      return Boolean(plans?.length && users?.length) && validator(value);
    };
  }

  protected override renderEditable() {
    return this.renderParts();
  }

  /**
   * Draws the same parts as the editable form, since renderPart itself looks at isFixed to make
   * the pickers read-only.
   */
  protected override renderReadonly() {
    return this.renderParts();
  }

  private renderParts() {
    return html`
      <div class="parts">${(['plans', 'users'] as const).map((name) => this.renderPart(name))}</div>
    `;
  }

  private renderPart(name: Part) {
    const { label, icon, collectionName } = PARTS[name];
    const chosen = this.answer[name] ?? [];
    // A part without entries is left out when the field is fixed, label included, as nobody could
    // fill it there.
    if (this.isFixed && !chosen.length) return nothing;
    return html`
      <div class="part">
        <span>${translateKey(label)}</span>
        <zux-form-autocomplete
          name=${name}
          aria-label=${translateKey(label)}
          multiple
          size=${this.size}
          .isLocal=${false}
          .collectionName=${collectionName}
          .entityType=${collectionName}
          .iconPrefix=${icon}
          .value=${chosen}
          .readonly=${this.isFixed}
          .disabled=${this.disabled}
          @fetchData=${(event: CustomEvent<object>) => this.fetch(name, event)}
          @inputChanged=${({ detail }: CustomEvent) => this.take(name, detail)}
        ></zux-form-autocomplete>
      </div>
    `;
  }

  private take(name: Part, chosen: unknown): void {
    // Later spreads win: empty lists first, then the present answer, then the new choice. If the
    // answer is { plans: [p] } and a user u is picked, the result holds both. The other list is
    // therefore never lost when one picker changes.
    const answer = { plans: [], users: [], ...this.answer, [name]: withNames(chosen, PARTS[name].shown) };
    // An answer with two empty lists is stored as null, so that it counts as unanswered. One
    // filled list is enough to keep the object, even if a required field does not accept it yet.
    void this.setValue(answer.plans?.length || answer.users?.length ? answer : null);
    this.requestUpdate();
  }

  /** Asks the application for options itself, so that they are given to this picker. The form only knows the field as a whole. */
  private fetch(name: Part, event: CustomEvent<object>): void {
    event.stopPropagation();
    // Must be read while the event is being handled, because the browser clears currentTarget
    // after dispatch.
    const picker = event.currentTarget;
    const { collectionName, type, filters } = PARTS[name];
    // A minimal form for the receiver of the request: whatever code it looks up, it gets this
    // picker, and it finds no slides, data or answers.
    const form = { getFieldByCode: () => picker, slides: [], currentData: {}, answers: { valueOf: () => [] } };
    // The field and form come after the spread, so they replace entries of the same name in the
    // event's detail.
    void sendHostRequest({ type: 'field-fetch-data', params: { ...event.detail, field: { name, type, collectionName, filters }, form } }); // prettier-ignore
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-plan-assign': ZuxFormPlanAssignComponent;
  }
}
