/**
 * What a field shows in place of content that was deleted, is closed to the user or is not on the device. The field tells
 * the form with the event `contentMissing` (`false` once the content is there after all), so that people can go on without
 * an answer.
 */
import { html } from 'lit';
import { isAppOffline } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';

export const missingContent = () => html`
  <p style="margin:0;color:var(--ink-soft)">${translateKey(isAppOffline() ? 'NOTKEPTOFFLINE' : 'CONTENTGONE')}</p>
`;
