import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';

/** A small icon with a text that explains it. */
export const sign = (icon: string, key: string, color: string) => {
  const text = translateKey(key);
  return html`
    <zux-icon name=${icon} size="small" color=${color} role="img" aria-label=${text} title=${text}></zux-icon>
  `;
};

/** Marks something that has to be corrected before the form can be saved. */
export const faultSign = (key: string) => sign('rejected', key, 'danger');
