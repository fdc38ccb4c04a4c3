/*
 * Lays out a camera screen: a faded picture and a guide frame lie behind a column of header,
 * shots, hint and footer with the shutter. The column's parts are positioned too, because
 * unpositioned ones would be painted beneath the absolute layers. The frame ignores pointers, so
 * touches reach the picture, where touch-action keeps the browser from panning.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * When clipped, the picture shows only in a circle that touches its right edge: in a viewport
 * 400px wide the radius is 50px and the centre lies 50px from that edge, at the height given by
 * --finger, or halfway without it. Rules with "all: unset" must set position, box-sizing and focus
 * outline again after it.
 */
export const cameraPreviewStyles = css`
  :host {
    --guide-radius: 12.5vw;
    position: relative;
    display: flex;
    flex-direction: column;
    height: 100%;
    color: var(--light);
  }
  .image-bg,
  .frame {
    position: absolute;
    inset: 0;
  }
  .image-bg {
    opacity: 0.45;
    background: center / cover no-repeat;
    touch-action: none;
  }
  .image-bg.clipped {
    clip-path: circle(var(--guide-radius) at calc(100% - var(--guide-radius)) var(--finger, 50%));
  }
  .frame {
    inset: 22% 8% 24%;
    border: 2px solid var(--light-60);
    border-radius: var(--border-radius-16);
    pointer-events: none;
  }
  header,
  .strip,
  .hint,
  footer {
    position: relative;
  }
  header {
    display: flex;
    align-items: center;
    padding: var(--safe-area-inset-top) var(--spacing-08) 0;
    background: var(--dark-60);
  }
  .save {
    margin-inline-start: auto;
  }
  .strip {
    display: flex;
    gap: var(--spacing-08);
    min-height: 4rem;
    padding: var(--spacing-08);
    overflow-x: auto;
    background: var(--dark-40);
  }
  .shot {
    position: relative;
    flex: none;
    width: 3rem;
    height: 4rem;
    border-radius: var(--border-radius-04);
    background: center / cover;
  }
  .shot button {
    all: unset;
    position: absolute;
    inset: 0;
    display: grid;
    place-items: center;
    background: var(--dark-40);
    cursor: pointer;
  }
  .hint {
    all: unset;
    position: relative;
    display: grid;
    justify-items: center;
    gap: var(--spacing-08);
    margin: auto var(--spacing-48);
    padding: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--dark-60);
    text-align: center;
    cursor: pointer;
  }
  footer {
    display: grid;
    place-items: center;
    margin-top: auto;
    padding: var(--spacing-24) 0 calc(var(--spacing-24) + var(--safe-area-inset-bottom));
    background: var(--dark-40);
  }
  .shutter {
    all: unset;
    box-sizing: border-box;
    width: 4.5rem;
    height: 4.5rem;
    padding: 0.25rem;
    border: 0.25rem solid var(--light);
    border-radius: 50%;
    background: var(--light) content-box;
    cursor: pointer;
    transition: padding calc(var(--motion) * 0.15s);
  }
  .shutter:active {
    padding: 0.5rem;
  }
  .shutter:disabled {
    opacity: 0.5;
  }
  .shutter:focus-visible,
  .hint:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 3px;
  }
`;
