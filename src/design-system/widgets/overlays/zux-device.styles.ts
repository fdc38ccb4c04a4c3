/*
 * Draws the case, screen, notch and home button of a device from a few custom properties. The
 * rules for a device mostly just change these measures, and the size, padding and corners are
 * calculated from them. The device classes on the host come from the element's `hostClasses`.
 */
import { css } from '../../foundation/theme/css';

/**
 * By default the width is 23.4375rem + 2 * 0.75rem = 24.9375rem, and the outer radius 2.5rem +
 * 0.75rem = 3.25rem. `--chin` needs its unit even at `0px`, as `calc` can't add a bare 0 to a
 * length. Rules such as `.iphone8plus` have the same specificity as the group before them, so they
 * must stay below it to win. Content with `device-content` is positioned absolutely and ignores
 * the padding of `.screen`, hence its own 2.75rem for the notch.
 */
export const deviceStyles = css`
  :host {
    --width: 23.4375rem;
    --height: 50.75rem;
    --radius: 2.5rem;
    --bezel: 0.75rem;
    --chin: 0px;
    position: relative;
    display: block;
    flex: none;
    width: calc(var(--width) + 2 * var(--bezel));
    max-width: 100%;
    height: calc(var(--height) + 2 * (var(--bezel) + var(--chin)));
    max-height: 100%;
    padding: calc(var(--bezel) + var(--chin)) var(--bezel);
    border-radius: calc(var(--radius) + var(--bezel));
    background: var(--frame, #2c2b2c);
    box-shadow:
      inset 0 0 0 1px rgb(255 255 255 / 0.2),
      0 1.5rem 3rem rgb(26 26 46 / 0.25);
  }
  :host(.no-shadow) {
    box-shadow: inset 0 0 0 1px rgb(255 255 255 / 0.2);
  }
  :host(.with-header) {
    max-height: calc(100% - var(--toolbar-web-height));
  }
  .screen {
    position: relative;
    height: 100%;
    overflow: hidden;
    border-radius: var(--radius);
    background: var(--page);
  }
  /* The notch covers nothing. Elements that fill the whole screen keep this room themselves. */
  .screen.notched {
    padding-top: 2.75rem;
  }
  /* Keeps elements with position: fixed within the frame. */
  ::slotted(.device-content) {
    position: absolute;
    inset: 0;
    overflow: hidden;
    contain: layout;
  }
  ::slotted(.iphonex:not(.no-padding)) {
    padding-top: 2.75rem;
  }
  .notch {
    position: absolute;
    z-index: 1;
    top: 0;
    left: 50%;
    translate: -50% 0;
    width: 10rem;
    height: 1.75rem;
    border-radius: 0 0 1.25rem 1.25rem;
    background: var(--frame, #2c2b2c);
  }
  .home {
    position: absolute;
    bottom: calc(var(--chin) / 2);
    left: 50%;
    translate: -50% 50%;
    width: 2.75rem;
    height: 2.75rem;
    border: 2px solid rgb(128 128 128 / 0.6);
    border-radius: 50%;
  }

  :host(:is(.iphone8, .iphone8plus, .iphone5s, .iphone5c)) {
    --height: 41.6875rem;
    --radius: 4px;
    --chin: 3.75rem;
    border-radius: 3.5rem;
  }
  :host(.iphone8plus) {
    --width: 25.875rem;
    --height: 46rem;
  }
  :host(:is(.iphone5s, .iphone5c)) {
    --width: 20rem;
    --height: 35.5rem;
  }
  :host(:is(.note8, .s5, .nexus5, .htc-one)) {
    --width: 22.5rem;
    --height: 40rem;
    --radius: 0.5rem;
    --chin: 2rem;
  }
  :host(.note8) {
    --width: 25rem;
    --height: 51.375rem;
    --chin: 0.5rem;
  }
  :host(.ipad) {
    --width: 48rem;
    --height: 64rem;
    --radius: 4px;
    --chin: 3.75rem;
    border-radius: 2rem;
  }
  :host(.macbook) {
    --width: 60rem;
    --height: 37.5rem;
    --radius: 4px;
    --bezel: 1.25rem;
    border-radius: 1.25rem 1.25rem 0.25rem 0.25rem;
    border-bottom: 0.75rem solid #c8cad0;
  }
`;
