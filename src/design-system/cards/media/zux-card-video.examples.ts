/*
 * Shows the video frame with a placeholder and two status items but no video; the height is set
 * because the frame would otherwise collapse around its absolute parts.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-icon';
import './zux-card-video';

export default examples('zux-card-video', {
  'Without a picture': () => html`
    <zux-card-video style="--video-container-height: 16rem">
      <span slot="placeholder">Waiting for the others</span>
      <span slot="status" class="dark"><zux-icon name="microphone"></zux-icon></span>
      <span slot="status" class="danger"><zux-icon name="close"></zux-icon></span>
    </zux-card-video>
  `,
});
