import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-webcam';

/** The page around the element must switch off the camera. */
const end = ({ detail }: CustomEvent<MediaStream>): unknown =>
  setTimeout(() => detail.getTracks().forEach((track) => track.stop()), 10_000);

export default examples('zux-webcam', {
  'For ten seconds': () => html`
    <zux-webcam style="max-width:20rem" @loaded=${end}></zux-webcam>
  `,
});
