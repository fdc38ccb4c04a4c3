/**
 * A field to choose a question or a score of a campaign, or a field of a dataset: first the campaign or dataset, then the
 * question, score or field.
 *
 * @fires fetchCustomData the record whose fields are asked for
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import type { Scoring } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import './zux-form-autocomplete';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';

interface Source {
  _id: string;
  /** The name by which a dataset is loaded. */
  name?: string;
  title?: string;
  type?: string;
  /** The scorings of the campaign, when a score is chosen. */
  scoring?: Scoring[];
}
export interface MissionFieldValue {
  selectedDescription?: Source | null;
  /** A list when several fields can be chosen. */
  fields?: FormField | FormField[] | null;
  scores?: Scoring | null;
}

/** A field as an option of the picker. */
const choiceOf = (field: FormField) => ({
  ...field,
  _id: field.name,
  title: translateStoredText(translateKey(field.title ?? field.name)),
});

/** The scoring without the points of each answer. */
const plainScore = ({ title, isActive, isPercentage, percentageBasis, isLive }: Scoring): Scoring => ({
  title,
  isActive,
  isPercentage,
  percentageBasis,
  isLive,
});
const choiceOfScore = ({ title = '' }: Scoring) => ({ _id: title, name: title, title: translateStoredText(translateKey(title)) });

const isWhole = ({ selectedDescription, fields, scores }: MissionFieldValue): boolean =>
  !selectedDescription || Boolean(scores) || [fields ?? []].flat().length > 0;

@customElement('zux-form-missionfield')
export class ZuxFormMissionfieldComponent extends ZuxCompositeField<MissionFieldValue> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .pickers {
        display: grid;
        gap: var(--spacing-08);
      }
      :host(.inline:not(.mobile)) .pickers {
        grid-template-columns: repeat(2, 12.5rem);
      }
    `,
  ];

  /** "missionfield" or "datasetfield". */
  @property() type = 'missionfield';
  /** Decides which fields are offered. */
  @property({ attribute: false }) fieldFilter?: (field: FormField) => unknown;
  @property({ type: Boolean }) multiple = false;
  /** The user chooses a score instead of a question. */
  @property({ type: Boolean }) isOfScores = false;
  @property({ reflect: true }) size = 'large';
  @state() private fields: FormField[] = [];
  @state() private scorings: Scoring[] = [];
  /** The fields of the chosen campaign or dataset are still being loaded. */
  @state() private isWaiting = false;
  /** The id of the campaign or dataset whose fields were asked for last. */
  private asked?: string;

  /** Takes the fields and scorings of the chosen campaign or dataset from the owner. */
  setFields(fields?: FormField[] | null, scorings?: Scoring[] | null): void {
    this.fields = fields ?? [];
    this.scorings = scorings ?? [];
    this.isWaiting = false;
  }

  /** Takes campaigns or datasets from the owner for the first picker. */
  async updateValues(...args: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    await this.sources?.updateValues(...args);
  }
  async failLoading(): Promise<void> {
    await this.sources?.failLoading();
  }

  private get sources(): ZuxFormAutocomplete | null {
    return this.renderRoot.querySelector('zux-form-autocomplete');
  }

  /** A campaign or dataset without a chosen field or score is no valid answer. */
  protected override prepareValidation(): void {
    super.prepareValidation();
    const rules = this._validator;
    this._validator = (value) => isWhole((value ?? {}) as MissionFieldValue) && (rules?.(value) ?? true);
  }

  /** The value may also be set by another field of the form that has chosen the campaign. Its fields have to be loaded then. */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const { selectedDescription } = this.chosen;
    if (selectedDescription?._id === this.asked) return;
    this.askForFields(selectedDescription);
    if (!isWhole(this.chosen)) void runInputValidation(this, this.localValue);
  }

  protected override renderReadonly() {
    const { selectedDescription } = this.chosen;
    const titles = [selectedDescription?.title, ...this.picked.map(({ title }) => title)];
    return html`
      <p>${titles.filter(Boolean).join(' · ')}</p>
    `;
  }

  protected override renderEditable() {
    const { selectedDescription } = this.chosen;
    const isDataset = this.type === 'datasetfield';
    const { picked } = this;
    const offered = this.isOfScores
      ? this.scorings.map(choiceOfScore)
      : this.fields.filter((field) => this.fieldFilter?.(field) ?? true).map(choiceOf);
    return html`
      <div class="pickers">
        <zux-form-autocomplete
          size=${this.size}
          aria-label=${this.ariaLabel ?? nothing}
          aria-description=${this.ariaDescription || nothing}
          placeholder=${translateKey(isDataset ? 'SELECTDATASET' : 'SELECTCAMPAIGN')}
          collectionName=${isDataset ? 'custommodels' : 'missiondescriptions'}
          .value=${selectedDescription}
          ?disabled=${this.disabled}
          @inputChanged=${(event: CustomEvent<Source | null>) => this.chooseSource(event)}
        ></zux-form-autocomplete>
        ${
          selectedDescription
            ? html`
                <zux-form-autocomplete
                  size=${this.size}
                  placeholder=${translateKey(this.isOfScores ? 'SELECTSCORE' : 'SELECTFIELD')}
                  .isLocal=${true}
                  .values=${offered}
                  .value=${this.multiple ? picked : picked[0]}
                  ?multiple=${this.multiple}
                  ?disabled=${this.disabled || this.isWaiting}
                  aria-busy=${this.isWaiting}
                  @inputChanged=${(event: CustomEvent) => this.chooseFields(event)}
                ></zux-form-autocomplete>
              `
            : nothing
        }
      </div>
    `;
  }

  private get chosen(): MissionFieldValue {
    return (this.localValue as MissionFieldValue | null | undefined) ?? {};
  }

  private get picked(): { _id: string; title: string }[] {
    const { fields, scores } = this.chosen;
    return this.isOfScores ? (scores ? [choiceOfScore(scores)] : []) : [fields ?? []].flat().map(choiceOf);
  }

  private chooseSource(event: CustomEvent<Source | null>): void {
    event.stopPropagation();
    const { _id, name, title, type } = event.detail ?? {};
    this.setFields();
    const selectedDescription = _id ? { _id, name, title, type } : null;
    this.askForFields(selectedDescription);
    void this.setValue(selectedDescription && { selectedDescription, [this.isOfScores ? 'scores' : 'fields']: null });
  }

  private chooseFields(event: CustomEvent<{ name: string } | { name: string }[] | null>): void {
    event.stopPropagation();
    const names = [event.detail ?? []].flat().map(({ name }) => name);
    if (this.isOfScores) {
      const { selectedDescription: source } = this.chosen;
      const scores = this.scorings.find(({ title }) => title === names[0]) ?? null;
      void this.setValue({
        selectedDescription: source && { ...source, scoring: this.scorings.map(plainScore) },
        scores: scores && plainScore(scores),
      });
      return;
    }
    const known = [...this.fields, ...[this.chosen.fields ?? []].flat()];
    const fields = names.flatMap((name) => known.find((field) => field.name === name) ?? []);
    void this.setValue({ ...this.chosen, fields: this.multiple ? fields : (fields[0] ?? null) });
  }

  private askForFields(record?: Source | null): void {
    this.asked = record?._id;
    this.isWaiting = Boolean(record);
    if (record) this.emit('fetchCustomData', { record });
  }
}
