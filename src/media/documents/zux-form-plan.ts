/**
 * A course within a form or a post, with a button that opens it. The question counts as answered once the course is
 * finished.
 *
 * @fires fetchCustomData
 */
import type { Watchers } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-button';
import { missingContent } from '@design-system/foundation/fields/missing-content';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

interface Plan {
  _id?: string;
  /** The user's own progress in the course. */
  course?: { status?: string; finished?: boolean; progress?: number } | null;
}

@customElement('zux-form-plan')
export class ZuxFormPlanComponent extends ZuxField<boolean> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      zux-button {
        margin-block: 1rem;
      }
    `,
  ];
  static override watchers: Watchers<ZuxFormPlanComponent> = { ...ZuxField.watchers, planRef: (plan) => plan.onLoadPlan() };

  @property({ attribute: false }) plan?: Plan | null;
  @property() planRef?: string;
  @property() feedRef?: string;
  @property({ type: Boolean }) secondaryView = false;
  readonly answersItself = true;

  /** The form calls this with the course that it has loaded. */
  async setData(plan?: Plan | null): Promise<void> {
    this.plan = plan ?? null;
    this.emit('contentMissing', !plan);
    const { course } = plan ?? {};
    if (course?.finished || course?.status === 'finished' || course?.progress === 100) await this.setValue(true);
  }

  /** Loads the course again, for example after the user has learned. */
  onLoadPlan(): void {
    if (this.planRef) this.emit('fetchCustomData', this.planRef);
    else void this.setData(this.plan);
  }

  protected override componentWillLoad(): void {
    void super.componentWillLoad();
    if (!this.plan) this.onLoadPlan();
  }

  protected override renderReadonly() {
    return this.renderEditable();
  }

  protected override renderEditable() {
    const { plan, planRef } = this;
    const entityId = plan?._id ?? planRef;
    if (!plan) return plan === null ? missingContent() : nothing;
    return html`
      <zux-entity readonly displayType="card-plan" entityType="plans" .item=${plan}></zux-entity>
      <zux-button
        class="input-container"
        color="app-color"
        fill=${this.secondaryView ? 'outline' : 'solid'}
        @click=${() => sendHostRequest({ type: 'show-entity-by-id', params: { entityType: 'plans', entityId } })}
      >
        ${translateKey('OPENCOURSE')}
      </zux-button>
    `;
  }
}
