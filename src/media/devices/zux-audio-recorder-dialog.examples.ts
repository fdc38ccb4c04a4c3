/*
 * Shows the recorder dialog before any recording, at a fixed height.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';

export default examples('zux-audio-recorder-dialog', {
  'Before the recording': () => html`
    <zux-audio-recorder-dialog style="height:26rem"></zux-audio-recorder-dialog>
  `,
});
