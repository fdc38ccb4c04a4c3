import { html } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';

/** An icon that says something about what it stands beside. */
export const sign = (icon: string, key: string, color: string) => {
  const text = translateKey(key);
  return html`
    <zux-icon name=${icon} size="small" color=${color} role="img" aria-label=${text} title=${text}></zux-icon>
  `;
};

/** It keeps the form from being saved. */
export const faultSign = (key: string) => sign('rejected', key, 'danger');
