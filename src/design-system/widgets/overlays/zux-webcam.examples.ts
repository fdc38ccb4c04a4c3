import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-webcam';

/** The page that shows the camera ends it. */
const end = ({ detail }: CustomEvent<MediaStream>): unknown =>
  setTimeout(() => detail.getTracks().forEach((track) => track.stop()), 10_000);

export default examples('zux-webcam', {
  'For ten seconds': () => html`
    <zux-webcam style="max-width:20rem" @loaded=${end}></zux-webcam>
  `,
});
