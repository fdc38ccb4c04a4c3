/** A picker for a few fixed options, for use as one of several inputs within a field. */
import { html, nothing } from 'lit';
import { translateKey } from '@helpers/texts';
import './zux-form-autocomplete';

/** An option: the value that is stored, and its text. */
export interface LocalChoice {
  _id: string | number;
  title: string;
}

interface LocalPicker {
  /** The name of the picker for screen readers. */
  label: string;
  values: readonly LocalChoice[];
  value: unknown;
  choose(value: never): unknown;
  multiple?: boolean;
  icon?: string;
  size?: string;
  disabled?: boolean;
  cssClass?: string;
}

/** Options for these values. The text of each has the value in capitals as its key. */
export const choicesOf = (...keys: readonly string[]): LocalChoice[] =>
  keys.map((key) => ({ _id: key, title: translateKey(key.toUpperCase()) }));

export const localPicker = ({
  label,
  values,
  value,
  choose,
  multiple = false,
  icon,
  size,
  disabled,
  cssClass,
}: LocalPicker) => html`
  <zux-form-autocomplete
    class=${cssClass ?? nothing}
    aria-label=${label}
    size=${size ?? 'medium'}
    displayType="card-list"
    multipleSelectionSuffix=""
    .isLocal=${true}
    idOnly
    hideHeader
    disableSingleDeselection
    .clearable=${false}
    .multiple=${multiple}
    .iconPrefix=${icon}
    .forceHideSearch=${values.length < 50}
    .values=${values}
    .value=${value}
    .disabled=${disabled ?? false}
    @inputChanged=${({ detail }: CustomEvent<never>) => choose(detail)}
  ></zux-form-autocomplete>
`;
