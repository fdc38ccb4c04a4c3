/** A picker of a few fixed entries, as one input of a field that has several. */
import { html, nothing } from 'lit';
import { translateKey } from '@design-system/foundation/helpers/texts';
import './zux-form-autocomplete';

/** What is stored, with the text for it. */
export interface LocalChoice {
  _id: string | number;
  title: string;
}

interface LocalPicker {
  /** For those who do not see what stands beside it. */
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

/** Entries whose ids are the keys of their texts. */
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
