/**
 * The colour that marks the current place in a menu: the company's, but never so light on a light menu, or so dark on a
 * dark one, that it can't be read.
 */
import { unsafeCSS } from 'lit';

/** 0 in the light theme, 1 in the dark one. */
const DARKNESS = '(255 - var(--surface-brightness,255))/229';

export const currentColor = unsafeCSS(`oklch(from var(--app-color) clamp(${DARKNESS}*.72, l, .5 + ${DARKNESS}*.5) c h)`);
