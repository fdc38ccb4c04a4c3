import { html, nothing } from 'lit';

interface NamedField {
  ariaLabel: string | null;
  ariaDescription: string | null;
}

/** Holds the inputs of a field that has several. Screen readers name the group; without a question it is called `name`. */
export const inputGroup = ({ ariaLabel, ariaDescription }: NamedField, inputs: unknown, name?: string) => html`
  <div
    class="input-container"
    role="group"
    aria-label=${ariaLabel ?? name ?? nothing}
    aria-description=${ariaDescription || nothing}
  >
    ${inputs}
  </div>
`;
