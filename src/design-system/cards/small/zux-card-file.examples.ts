/*
 * Shows the file card in its main forms: a document with an icon, a picture with a cross, a video
 * with a play sign over its preview, and a sound that is handed to a player.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import { sampleSound } from '../../testing/sample-sound';
import './zux-card-file';

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="#7577ff" d="M0 0h4v4H0z"/></svg>')}`;

/**
 * The picture and the address of the sound are set with a dot, as properties; _downloadURL has no
 * attribute to set. The "feed" class on the document makes its icon large.
 */
export default examples('zux-card-file', {
  'A document': () => html`
    <zux-card-file
      class="feed"
      icon="file-pdf"
      iconColor="danger"
      heading="Planogram spring.pdf"
      subheading="2.3 MB"
    ></zux-card-file>
  `,
  'A picture that can be taken away': () => html`
    <zux-card-file
      .imgSrc=${picture}
      type="image"
      heading="A window with a very long name, taken in the evening.png"
      isClosable
    ></zux-card-file>
  `,
  'A video': () => html`
    <zux-card-file .imgSrc=${picture} type="video" heading="Opening.mp4" subheading="18 MB"></zux-card-file>
  `,
  'A sound': () => html`
    <zux-card-file type="audio" ._downloadURL=${URL.createObjectURL(sampleSound(3))}></zux-card-file>
  `,
});
