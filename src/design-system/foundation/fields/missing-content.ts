/**
 * Stands in a question for what it is about, when that is gone, closed to the user or not on the device. The field tells the form
 * by `contentMissing` (with `false` when it is there after all), and nobody is held up.
 */
import { html } from 'lit';
import { isAppOffline } from '../helpers/host-bridge';
import { translateKey } from '../helpers/texts';

export const missingContent = () => html`
  <p style="margin:0;color:var(--ink-soft)">${translateKey(isAppOffline() ? 'NOTKEPTOFFLINE' : 'CONTENTGONE')}</p>
`;
