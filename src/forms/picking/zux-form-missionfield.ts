/**
 * A question of a campaign, or a field of a dataset: first the one that holds it, then the question itself.
 *
 * @fires fetchCustomData the record whose fields are asked for
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import type { FormField } from '@models/form-field';
import './zux-form-autocomplete';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';

interface Source {
  _id: string;
  /** Datasets are addressed by it. */
  name?: string;
  title?: string;
  type?: string;
}
export interface MissionFieldValue {
  selectedDescription?: Source | null;
  /** A list where several may be chosen. */
  fields?: FormField | FormField[] | null;
}

/** As the picker shows it. */
const choiceOf = (field: FormField) => ({
  ...field,
  _id: field.name,
  title: translateStoredText(translateKey(field.title ?? field.name)),
});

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
  /** Which fields are offered. */
  @property({ attribute: false }) fieldFilter?: (field: FormField) => unknown;
  @property({ type: Boolean }) multiple = false;
  @property({ reflect: true }) size = 'large';
  @state() private fields: FormField[] = [];

  /** Those of the chosen campaign; the owner delivers them. */
  setFields(fields?: FormField[] | null): void {
    this.fields = fields ?? [];
  }

  /** The owner delivers campaigns. */
  async updateValues(...args: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    await this.sources?.updateValues(...args);
  }
  async failLoading(): Promise<void> {
    await this.sources?.failLoading();
  }

  private get sources(): ZuxFormAutocomplete | null {
    return this.renderRoot.querySelector('zux-form-autocomplete');
  }

  protected override componentDidLoad(): void {
    super.componentDidLoad();
    this.askForFields(this.chosen.selectedDescription);
  }

  protected override renderReadonly() {
    const { selectedDescription, fields } = this.chosen;
    const titles = [selectedDescription?.title, ...[fields ?? []].flat().map((field) => choiceOf(field).title)];
    return html`
      <p>${titles.filter(Boolean).join(' · ')}</p>
    `;
  }

  protected override renderEditable() {
    const { selectedDescription, fields } = this.chosen;
    const isDataset = this.type === 'datasetfield';
    const offered = this.fields.filter((field) => this.fieldFilter?.(field) ?? true).map(choiceOf);
    const picked = [fields ?? []].flat().map(choiceOf);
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
                  placeholder=${translateKey('SELECTFIELD')}
                  .isLocal=${true}
                  .values=${offered}
                  .value=${this.multiple ? picked : picked[0]}
                  ?multiple=${this.multiple}
                  ?disabled=${this.disabled}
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

  private chooseSource(event: CustomEvent<Source | null>): void {
    event.stopPropagation();
    const { _id, name, title, type } = event.detail ?? {};
    this.fields = [];
    const selectedDescription = _id ? { _id, name, title, type } : null;
    void this.setValue(selectedDescription && { selectedDescription, fields: null });
    this.askForFields(selectedDescription);
  }

  private chooseFields(event: CustomEvent<{ name: string } | { name: string }[] | null>): void {
    event.stopPropagation();
    const names = [event.detail ?? []].flat().map(({ name }) => name);
    const known = [...this.fields, ...[this.chosen.fields ?? []].flat()];
    const fields = names.flatMap((name) => known.find((field) => field.name === name) ?? []);
    void this.setValue({ ...this.chosen, fields: this.multiple ? fields : (fields[0] ?? null) });
  }

  private askForFields(record?: Source | null): void {
    if (record) this.emit('fetchCustomData', { record });
  }
}
