/*
 * Sets up scenes of the video player for the workshop, from a full player to a small picture in a
 * card. The sources come from the page's own host, apart from one on another platform. Some scenes
 * hand finished parameters straight to the core player, while others go through the form player,
 * which works out the parameters from a field and blocks the controls, so that a tap opens the
 * whole screen.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import type { VideoPlayerCoreParameters } from './player-state';
import './zux-form-videoplayer';
import './zux-videoplayer-core';

/** A video of the first demo company. It comes from the backend, which must run beside the workshop. */
const film = (name: string): string => new URL(`/cloudinary/4625019071c0627b23cafa8e/upload/demo-${name}`, location.href).href;
/**
 * One subtitle file is VTT and the other SRT, the two formats that loadTrack tells apart by
 * extension.
 */
const SHELF: VideoPlayerCoreParameters = {
  source: film('full-shelf.webm'),
  controls: true,
  fullscreen: true,
  subtitles: [
    { src: film('full-shelf-en.vtt'), srclang: 'en', label: 'English' },
    { src: film('full-shelf-fr.srt'), srclang: 'fr', label: 'Français' },
  ],
};
/**
 * The parameters go in as a property, marked by the dot, because the core player reads no
 * attribute for them.
 */
const player = (parameters: VideoPlayerCoreParameters) => html`
  <zux-videoplayer-core class="round" .videoPlayerCoreParameters=${parameters}></zux-videoplayer-core>
`;

export default examples('zux-videoplayer-core', {
  'With controls and subtitles': () => player(SHELF),
  'A tap leads to the whole screen': () => html`
    <zux-form-videoplayer .field=${{ url: SHELF.source, subtitles: SHELF.subtitles }}></zux-form-videoplayer>
  `,
  'Simple, with its length': () =>
    player({ source: film('opening.mp4'), controls: true, fullscreen: true, simpleMode: true, showDuration: true }),
  'An address that does not answer': () => player({ source: film('missing.mp4'), controls: true }),
  'On another platform': () => html`
    <zux-form-videoplayer .field=${{ url: 'https://www.youtube.com/watch?v=demo' }}></zux-form-videoplayer>
  `,
  'Small, within a card': () => html`
    <div style="width:5rem;height:5rem">
      <zux-videoplayer-core
        class="round"
        style="height:100%"
        blockControlAndAutoPlayOnTap
        preventAutoResume
        .videoPlayerCoreParameters=${{ source: film('opening.mp4'), controls: false, cover: true, iconSize: 'small' }}
      ></zux-videoplayer-core>
    </div>
  `,
});
