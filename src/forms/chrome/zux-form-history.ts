/** The earlier answers to a question, side by side. They are only drawn when they come into view, as there can be many. */
import { FormFieldType } from '@helpers/field-types';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { formatDate } from '@helpers/dates';
import { getAtPath } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { getFinishedValidationBadge } from '@design-system/cards/tags/mission-tags';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { FormData, FormQuestion } from '../engine/form-options';
import { isPhotoField } from '../engine/photo-answers';
import { renderInput } from '../engine/render-field';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';

/**
 * An earlier record, with its answers under the same names as in the form, plus details of who
 * gave them and when. The whole entry serves as the data from which the input is drawn.
 */
interface HistoryEntry extends FormData {
  user?: AvatarUser;
  date?: string | Date;
  missionRef?: string;
  mission?: Parameters<typeof getFinishedValidationBadge>[0];
}

/**
 * The events that are stopped at this element's root. An input event missing from this list could
 * still travel up to the form.
 */
const OF_INPUTS = ['validityChanged', 'inputChanged', 'fetchData', 'fetchCustomData', 'extraDataChanged'];

/**
 * Waits for the first time it comes into view, then draws all entries at once and keeps them. Each
 * one is drawn by the form's own renderInput, read-only, with the earlier record in place of the
 * current one.
 */
@customElement('zux-form-history')
export class ZuxFormHistory extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        gap: var(--spacing-08);
        min-height: 5rem;
        margin-top: var(--spacing-08);
        overflow-x: auto;
      }
      .square {
        flex: none;
        position: relative;
        width: 10rem;
        padding: var(--spacing-08);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
      }
      header {
        display: flex;
        align-items: center;
        gap: var(--spacing-04);
        margin-bottom: var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .content {
        max-height: 6rem;
        overflow: hidden;
      }
      button {
        position: absolute;
        inset: 0;
        border: 0;
        border-radius: inherit;
        background: none;
        cursor: pointer;
      }
    `,
  ];

  /**
   * Both form and field have to be set before the element comes into view, because renderEntry
   * uses them without a check.
   */
  @property({ attribute: false }) form!: ZuxFormDynamic;
  @property({ attribute: false }) field!: FormQuestion;
  @property({ attribute: false }) entries: HistoryEntry[] = [];
  /**
   * Goes from false to true once and never back, so entries that scroll out of view stay drawn.
   */
  @state() private isSeen = false;
  /**
   * One visible part is enough. The observer is then of no more use and is disconnected.
   */
  private readonly view = new IntersectionObserver((entries) => {
    if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
    this.isSeen = true;
    this.view.disconnect();
  });

  override connectedCallback(): void {
    super.connectedCallback();
    // Also runs when the element is put back into the page: the observer was disconnected on
    // removal and has to start again, unless the entries have already been drawn.
    if (!this.isSeen) this.view.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.view.disconnect();
  }

  /** The inputs that show earlier answers must not send their events to the form. */
  protected override createRenderRoot(): HTMLElement | DocumentFragment {
    // The listeners sit on the root, which encloses all the inputs, so they also cover entries
    // that are drawn later.
    const root = super.createRenderRoot();
    for (const name of OF_INPUTS) root.addEventListener(name, (event) => event.stopPropagation());
    return root;
  }

  protected override hostClasses() {
    return { history: true, 'swiper-no-swiping': true };
  }

  protected override render() {
    return this.isSeen ? this.entries.map((entry) => this.renderEntry(entry)) : nothing;
  }

  private renderEntry(entry: HistoryEntry) {
    const { form, field } = this;
    const state = form.answers.stateOf(field);
    // The state belongs to the question and not to the entry, so without one no entry is drawn at
    // all.
    if (!state) return nothing;
    const isTodo = field.type === FormFieldType.todo;
    const id = (isTodo && getAtPath(entry, `${field.name}${form.suffix}._id`)) || entry.missionRef;
    const date = entry.date ? formatDate(entry.date, 'L LT') : '';
    // Combines the earlier answers with the question's present state; readonly and isHistory mark
    // the input as one that is only looked at.
    const request = { field, data: entry, state, inputIndex: 0, readonly: true, cssClass: 'history', isHistory: true };
    // The content is inert, so its inputs take neither focus nor clicks. The transparent button
    // lies over the whole square and reports the entry's id through the form, not through this
    // element.
    return html`
      <div class=${`square ${field.type ?? ''}`}>
        <header>
          <zux-avatar .user=${entry.user} size="extra-small"></zux-avatar>
          ${date}
        </header>
        <div class="content" inert>${renderInput(form, request)}</div>
        ${this.renderMissionStatus(entry)}
        <button
          type="button"
          aria-label=${`${translateKey('EARLIERANSWER')} ${date}`}
          @click=${() => form.emit('showHistory', id)}
        ></button>
      </div>
    `;
  }

  private renderMissionStatus({ mission }: HistoryEntry) {
    // Only photo questions with a mission can have a badge, and even then
    // getFinishedValidationBadge may give none.
    const badge = isPhotoField(this.field) && mission ? getFinishedValidationBadge(mission) : null;
    if (!badge) return nothing;
    return html`
      <span class=${`square-icon ${badge.style}`}>
        <zux-icon name=${badge.icon} color=${badge.iconColor} size="small"></zux-icon>
        ${translateKey(badge.text)}
      </span>
    `;
  }
}
