/** A field for a date, a date with a time, a time, or a range of days. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { tabStop } from '@design-system/foundation/fields/tab-stop';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { inputStyles } from '@design-system/foundation/fields/zux-form-input.styles';
import { formatTimeValue } from '@helpers/clock';
import { type DateInput, addToDate, dayOf, endOfUnit, formatDate, startOfUnit } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { loadAhead } from '@helpers/load-ahead';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { scanText } from '@design-system/foundation/overlays/media-viewers';
import type { Given, Raising } from '@design-system/foundation/zux-element';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { hasDevicePicker } from './device-picker';
import type { DateType } from './zux-date-panel';

type StoredDate = DateInput | DateInput[];

const ICONS: Record<DateType, string> = { date: 'calendar', 'datetime-local': 'date-time', time: 'alarm' };
/** The code of the picker loads separately, because most dates in forms are only read. */
const loadPicker = () => import('./pick-date');
const OPENING_KEYS = ['Enter', ' ', 'ArrowDown'];
const CLEARING_KEYS = ['Delete', 'Backspace'];

@customElement('zux-form-date-time')
export class ZuxFormDateTime extends ZuxField<StoredDate> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    inputStyles,
    css`
      .input-container,
      input {
        cursor: pointer;
      }
      :host([disabled]) :is(.input-container, input) {
        cursor: default;
      }
      .wrong {
        color: var(--danger);
      }
    `,
  ];

  @property() type: DateType = 'date';
  @property({ attribute: false }) clearable = true;
  /** The picker offers days from yesterday on, and always asks for a time. */
  @property({ type: Boolean }) isSchedule = false;
  @property({ type: Boolean }) isRange = false;
  /** Stores moments in UTC instead of local days and times. */
  @property({ attribute: false }) useISOString = true;
  @property({ attribute: false }) minDate?: DateInput | null;
  @property({ attribute: false }) maxDate?: DateInput | null;
  /** Without a value, the picker opens this many hours from now. */
  @property({ type: Number }) selectedMinHours?: number;
  /** Whether a picked day stands for its beginning or its end, instead of the present time on that day. */
  @property() edge?: 'start' | 'end';
  /** The step between two times, in minutes. */
  @property({ type: Number }) step?: number;
  @property({ reflect: true }) size = 'large';
  @property() placeholder?: string;
  /** The placeholder is shown as the field's label, so it is not repeated in the field. */
  @property({ type: Boolean }) placeholdertolabel = false;
  @property({ type: Number }) inputTabIndex?: number;
  /** The format of the text when the field is readonly. */
  @property() format?: string;
  @property() extraClass?: string;
  @property() dateDisplayFormat = 'L';
  /** The format of a date with a time, instead of the device's own. */
  @property() datetimeDisplayFormat?: string;
  @property() timeDisplayFormat?: string;
  /** A printed date can be read with the camera, if the tenant's scanner can read texts. */
  @property({ type: Boolean }) allowOcr = false;
  @state() private isOpen = false;

  protected override componentDidLoad(): void {
    if (!this.isFixed && !this.disabled) loadAhead(loadPicker);
  }

  protected override hostClasses() {
    return { schedule: this.isSchedule, [this.extraClass ?? '']: true };
  }

  /** A range is only complete with two days. */
  protected override prepareValidation(): void {
    super.prepareValidation();
    const validator = this._validator;
    if (this.isRange && validator) this._validator = (value) => validator(Array.isArray(value) ? value : null);
  }

  protected override renderReadonly() {
    return html`
      <p>${this.textOf(this.value, this.format ?? this.readFormat)}</p>
    `;
  }

  protected override renderEditable() {
    const hasValue = !isEmptyValue(this.localValue);
    return html`
      <div class="outer-container">
        <div class="input-container" @click=${this.onInputClick}>
          <zux-icon
            class="prefix"
            name=${this.allowOcr && this.type === 'date' ? 'scan' : ICONS[this.type]}
            size="small"
          ></zux-icon>
          <input
            name="datetime"
            readonly
            inputmode="none"
            role="combobox"
            aria-haspopup="dialog"
            aria-expanded=${this.isOpen}
            placeholder=${this.placeholdertolabel ? '' : translateKey(this.placeholder ?? '')}
            tabindex=${tabStop(this.inputTabIndex)}
            ?disabled=${this.disabled}
            .value=${this.textOf(this.localValue as StoredDate)}
            aria-label=${this.ariaLabel ?? (translateKey(this.placeholder ?? '') || nothing)}
            aria-description=${this.ariaDescription || nothing}
            aria-required=${this.required}
            aria-invalid=${this.showsError}
            aria-describedby="error"
            @keydown=${this.onKeyDown}
            @focus=${this.onFocus}
            @blur=${this.onBlur}
          />
          ${
            this.validity === false
              ? html`
                  <zux-icon class="wrong" name="rejected" size="small"></zux-icon>
                `
              : nothing
          }
          ${
            hasValue && this.clearable && !this.disabled
              ? iconButton({
                  icon: 'cross',
                  label: translateKey('CLEAR'),
                  cssClass: 'clear',
                  skipped: true,
                  action: this.onClear,
                })
              : nothing
          }
          ${
            this.allowOcr && !this.disabled && readSession<{ hasScandit?: boolean }>()?.hasScandit
              ? iconButton({ icon: 'camera', label: translateKey('SCANDATE'), action: this.onTriggerOCR })
              : nothing
          }
          ${
            hasDevicePicker()
              ? nothing
              : html`
                  <zux-icon class="prefix" name=${this.isOpen ? 'arrow-up' : 'arrow-down'} size="small"></zux-icon>
                `
          }
        </div>
      </div>
    `;
  }

  protected override invalidText(): string {
    const [{ rule = 'equal' } = {}] = this.externalValidators;
    if (rule === 'equal' || this.invalidMessage || isEmptyValue(this.localValue)) return super.invalidText();
    return translateKey(rule.startsWith('higher') ? 'ENDBEFORESTART' : 'STARTAFTEREND');
  }

  /** The default format of a readonly date, which is the same as in lists. */
  private get readFormat(): string {
    if (this.type === 'date' || Array.isArray(this.value)) return this.dateDisplayFormat;
    return this.type === 'time' ? (this.timeDisplayFormat ?? 'LT') : (this.datetimeDisplayFormat ?? 'L LT');
  }

  private textOf(value: StoredDate | null | undefined, format?: string): string {
    if (isEmptyValue(value)) return '';
    if (Array.isArray(value)) return value.map((day) => formatDate(day, format ?? this.dateDisplayFormat)).join(' - ');
    const date = this.dateOf(value as DateInput);
    if (format) return formatDate(date, format);
    const time = this.timeDisplayFormat ? formatDate(date, this.timeDisplayFormat) : formatTimeValue(date);
    if (this.type === 'time') return time;
    if (this.type === 'date') return formatDate(date, this.dateDisplayFormat);
    if (this.datetimeDisplayFormat) return formatDate(date, this.datetimeDisplayFormat);
    return [formatDate(date, this.dateDisplayFormat), translateKey('ZUVEXAAT'), time].join(' ');
  }

  /** Somebody elsewhere may have chosen the day. */
  private dateOf(value: DateInput): DateInput {
    return this.type === 'date' ? dayOf(value) : value;
  }

  private readonly onInputClick = async (event: Event): Promise<void> => {
    event.stopPropagation();
    if (this.disabled || this.isOpen || !this.inputContainer) return;
    this.inputElement?.focus();
    this.isOpen = true;
    const hours = this.selectedMinHours;
    const edge = this.edge && (this.edge === 'end' ? endOfUnit : startOfUnit)(new Date(), 'day');
    const start = hours ? addToDate(new Date(), 'h', hours) : edge;
    const { type, isRange, isSchedule, minDate, maxDate, step, useISOString, localValue } = this;
    const value = isEmptyValue(localValue) || Array.isArray(localValue) ? localValue : this.dateOf(localValue as DateInput);
    try {
      const { pickDate } = await loadPicker();
      await pickDate(
        this.inputContainer,
        { type, isRange, isSchedule, minDate, maxDate, step, useISOString, start, value },
        (picked) => void this.setValue(picked as StoredDate),
      );
    } finally {
      this.isOpen = false;
    }
    // If the focus has not returned to the field, the user has gone elsewhere.
    if (!this.matches(':focus-within')) this.onBlur(event);
  };

  private readonly onTriggerOCR = async (event: Event): Promise<void> => {
    event.stopPropagation();
    const date = await this.askInDialog(() => scanText());
    if (date) await this.setValue(date);
  };

  private onKeyDown(event: KeyboardEvent): void {
    if (CLEARING_KEYS.includes(event.key) && this.clearable && !isEmptyValue(this.localValue)) this.onClear(event);
    if (!OPENING_KEYS.includes(event.key)) return;
    event.preventDefault();
    void this.onInputClick(event);
  }

  private readonly onClear = (event: Event): void => {
    event.stopPropagation();
    if (this.emit('iconClicked').defaultPrevented) return;
    void this.setValue(null);
    this.inputElement?.focus();
  };

  /** While the panel is open, the field still counts as focused. */
  protected override onFocus(): void {
    if (!this.isOpen) super.onFocus();
  }

  protected override onBlur(event: Event): void {
    if (!this.isOpen) super.onBlur(event);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-date-time': Raising<ZuxFormDateTime, { inputChanged: Given }>;
  }
}
