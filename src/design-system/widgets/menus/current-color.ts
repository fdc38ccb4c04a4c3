/** The colour of where one is: the tenant's, no lighter on a light menu and no darker on a dark one than can be read. */
import { unsafeCSS } from 'lit';

/** 0 in the light theme, 1 in the dark one. */
const DARKNESS = '(255 - var(--surface-brightness,255))/229';

export const currentColor = unsafeCSS(`oklch(from var(--app-color) clamp(${DARKNESS}*.72, l, .5 + ${DARKNESS}*.5) c h)`);
