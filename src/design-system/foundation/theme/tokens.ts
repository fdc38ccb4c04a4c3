/**
 * The design tokens: the one table from which the document's root sheet, the style block of the start page, the fallbacks
 * in the elements' styles and the colour classes are made. Names stand here without their leading dashes.
 */
import { ADDED } from '@helpers/big-fonts';

export const PALETTE = {
  success: '#3aa76d',
  danger: '#d44333',
  'danger-light': '#f46885',
  warning: '#ff6402',
  'light-orange': '#fcae49',
  energized: '#fed05b',
  info: '#fc459e',
  royal: '#7577ff',
  accent: '#276ef1',
  light: '#fff',
  dark: '#000',
  'stable-ultralight': '#fafafa',
  'stable-light': '#f1f1f1',
  'stable-alt': '#d0d0d0',
  stable: '#adadad',
  'text-color': '#807f83',
  anthracite: '#1a1a1a',
} as const;

export const STEPS = [10, 20, 40, 60, 80] as const;
/**
 * From colours of the light theme to those that replace them in the dark one: `dark-to-light` is `dark` in the light theme
 * and `light` in the dark one.
 */
// prettier-ignore
const PAIRS = [
  'accent-to-accent-20', 'anthracite-to-text-color', 'danger-light-to-danger-light-20', 'danger-to-danger-20',
  'dark-10-to-light-20', 'dark-10-to-light-40', 'dark-20-to-light', 'dark-20-to-light-20', 'dark-20-to-text-color-60', 'dark-to-light',
  'dark-to-light-20', 'energized-to-energized-20', 'info-to-info-20', 'light-10-to-dark', 'light-20-to-dark-10', 'light-40-to-dark-40',
  'light-60-to-dark-60', 'light-80-to-dark', 'light-80-to-dark-80', 'light-to-accent', 'light-to-anthracite', 'light-to-danger',
  'light-to-danger-light', 'light-to-dark', 'light-to-energized', 'light-to-info', 'light-to-light-10', 'light-to-royal', 'light-to-stable',
  'light-to-stable-20', 'light-to-stable-alt', 'light-to-success', 'light-to-text-color', 'light-to-transparent', 'light-to-warning',
  'royal-to-royal-20', 'stable-10-to-light-10', 'stable-10-to-light-20', 'stable-20-to-light-10', 'stable-40-to-stable-alt',
  'stable-alt-10-to-light-10', 'stable-alt-40-to-light-40', 'stable-alt-60-to-dark', 'stable-alt-60-to-light-20', 'stable-alt-to-dark',
  'stable-alt-to-light', 'stable-alt-to-light-10', 'stable-alt-to-light-20', 'stable-alt-to-light-60', 'stable-alt-to-stable',
  'stable-alt-to-text-color', 'stable-alt-to-transparent', 'stable-light-40-to-light-10', 'stable-light-40-to-stable-light-10',
  'stable-light-60-to-dark', 'stable-light-60-to-light-10', 'stable-light-60-to-light-20', 'stable-light-to-dark', 'stable-light-to-dark-40',
  'stable-light-to-light', 'stable-light-to-light-10', 'stable-light-to-light-20', 'stable-light-to-stable', 'stable-light-to-stable-alt-20',
  'stable-light-to-stable-alt-40', 'stable-light-to-stable-light-20', 'stable-light-to-text-color', 'stable-light-to-text-color-60',
  'stable-to-light', 'stable-to-light-10', 'stable-to-stable-20', 'stable-to-stable-alt', 'stable-to-text-color',
  'stable-ultralight-80-to-light-10', 'stable-ultralight-to-dark', 'stable-ultralight-to-light-10', 'stable-ultralight-to-light-20',
  'stable-ultralight-to-text-color', 'stable-ultralight-to-text-color-80', 'success-to-success-20', 'text-color-to-light',
  'text-color-to-light-60', 'text-color-to-stable', 'text-color-to-stable-alt', 'transparent-to-light-10', 'transparent-to-light-20',
  'warning-to-warning-20',
] as const;

export type PaletteName = keyof typeof PALETTE;
export type ColorStep = (typeof STEPS)[number];
/** The name of any colour token. */
export type ColorName =
  | PaletteName
  | `${PaletteName}-${ColorStep}`
  | 'app-color'
  | `app-color-${ColorStep}`
  | (typeof PAIRS)[number]
  | 'light-to-app-color'
  | 'app-color-to-app-color-20'
  | 'page'
  | 'surface'
  | 'sunken'
  | 'line'
  | 'ink'
  | 'ink-soft'
  | 'ink-faint'
  | 'success-ink'
  | 'danger-ink'
  | 'warning-ink'
  | 'transparent';

const rem = (pixels: number): string => `${pixels / 16}rem`;
const pad = (size: number): string => String(size).padStart(2, '0');
const scale = (family: string, sizes: number[], unit = rem): Record<string, string> =>
  Object.fromEntries(sizes.map((size) => [`${family}-${pad(size)}`, unit(size)]));

function atOpacity(hex: string, percent: number): string {
  const full = hex.length === 4 ? [...hex.slice(1)].map((digit) => digit + digit).join('') : hex.slice(1);
  const [red, green, blue] = [0, 2, 4].map((start) => parseInt(full.slice(start, start + 2), 16));
  return `rgba(${red},${green},${blue},${percent / 100})`;
}

const opacitySteps = (name: string, hex: string): [string, string][] =>
  STEPS.map((step) => [`${name}-${step}`, atOpacity(hex, step)]);

const colors: Record<string, string> = {
  ...PALETTE,
  ...Object.fromEntries(
    // The steps of `energized` are those of `light-orange`.
    Object.entries(PALETTE).flatMap(([name, hex]) => opacitySteps(name, name === 'energized' ? PALETTE['light-orange'] : hex)),
  ),
  transparent: 'transparent',
};

const pairSide = (pair: string, side: 0 | 1): string => pair.split('-to-')[side] ?? '';

const APP_COLOR_INK = 'oklch(from var(--app-color) clamp(var(--legible-from), l, var(--legible-to)) c h)';

/** The colours of pages, in the light and in the dark theme. Use these first; the pairs above are for special cases. */
const ROLES: Record<string, readonly [light: string, dark: string]> = {
  page: ['#fafafa', '#101012'],
  surface: ['#fff', '#1a1a1a'],
  sunken: ['#f1f1f1', '#262628'],
  line: ['#e8e8ea', '#ffffff1a'],
  ink: ['#1a1a1a', '#fff'],
  'ink-soft': ['#6d6c70', '#ffffffb3'],
  'ink-faint': ['#807f83', '#ffffff99'],
  // For words in the colour of a state: darker than the colour itself, or lighter in the dark theme, so that they can be read.
  'success-ink': ['#23724a', '#6fd3a0'],
  'danger-ink': ['#c23626', '#ff8f80'],
  'warning-ink': ['#a34e08', '#fcae49'],
  /** The brightness behind a partly transparent colour, from 0 (black) to 255. */
  'surface-brightness': ['255', '26'],
  /** The share of a colour in its tint. */
  tint: ['14%', '24%'],
  /** Words on the page can be read in colours with a lightness between these two, from 0 to 1. */
  'legible-from': ['0', '0.75'],
  'legible-to': ['0.5', '1'],
  /** For words in the company's colour. */
  'app-color-ink': [APP_COLOR_INK, APP_COLOR_INK],
};
const roles = (side: 0 | 1): Record<string, string> =>
  Object.fromEntries(Object.entries(ROLES).map(([name, values]) => [name, values[side]]));

const FONT_SIZES = [12, 14, 16, 18, 20, 24, 28, 32, 36, 42, 48, 54];

const EASINGS: Record<string, [string, string, string]> = {
  sine: ['0.12,0,0.39,0', '0.61,1,0.88,1', '0.37,0,0.63,1'],
  quad: ['0.11,0,0.5,0', '0.5,1,0.89,1', '0.45,0,0.55,1'],
  cubic: ['0.32,0,0.67,0', '0.33,1,0.68,1', '0.65,0,0.35,1'],
  quart: ['0.5,0,0.75,0', '0.25,1,0.5,1', '0.76,0,0.24,1'],
  quint: ['0.64,0,0.78,0', '0.22,1,0.36,1', '0.83,0,0.17,1'],
  expo: ['0.7,0,0.84,0', '0.16,1,0.3,1', '0.87,0,0.13,1'],
  circ: ['0.55,0,1,0.45', '0,0.55,0.45,1', '0.85,0,0.15,1'],
  back: ['0.36,0,0.66,-0.56', '0.34,1.56,0.64,1', '0.68,-0.6,0.32,1.6'],
};
const easings = Object.fromEntries(
  Object.entries(EASINGS).flatMap(([name, curves]) =>
    ['in', 'out', 'in-out'].map((way, index) => [`ease-${way}-${name}`, `cubic-bezier(${curves[index]})`]),
  ),
);

const fade = [0.06, 0.12, 0.19, 0.26, 0.34, 0.42, 0.5, 0.58, 0.66, 0.74, 0.81, 0.88, 0.94]
  .map((alpha) => `rgba(0,0,0,${alpha})`)
  .join(',');

/** Widths of the screen in pixels. Media queries can't read custom properties, so styles insert these numbers. */
export const BREAKPOINTS = { small: 320, medium: 627, large: 1056, 'extra-large': 1312, max: 1584 } as const;

/** The company's colour and its steps. They have no fallbacks, as the company's own colour replaces them. */
export const appColorTokens: Record<string, string> = {
  'app-color': PALETTE.royal,
  ...Object.fromEntries(opacitySteps('app-color', PALETTE.royal)),
  'app-color-to-app-color-20': PALETTE.royal,
  'light-to-app-color': PALETTE.light,
};

// prettier-ignore
export const lightTokens: Record<string, string> = {
  ...colors,
  ...Object.fromEntries(PAIRS.map((pair) => [pair, colors[pairSide(pair, 0)] ?? ''])),
  ...roles(0),
  ...scale('spacing', [2, 4, 8, 16, 24, 32, 40, 48, 56, 64, 80]),
  ...Object.fromEntries([5, 10, 12, 20, 30].map((size) => [`spacing-${pad(size)}-deprecated`, rem(size)])),
  ...scale('font-size', FONT_SIZES),
  ...Object.fromEntries([300, 400, 700, 900].map((weight) => [`font-weight-${weight}`, String(weight)])),
  'font-family': 'Lato',
  ...scale('border-radius', [1, 2, 4, 8, 16, 24]),
  ...scale('border-width', [1, 2, 4, 6]),
  'icon-size-00': '0.8rem', 'icon-size-01': '1rem', 'icon-size-02': '1.5rem', 'icon-size-03': '2rem',
  'icon-size-04': '3rem', 'icon-size-05': '4rem', 'icon-size-06': '5rem',
  'logo-01': '0.5rem', 'logo-02': '1rem', 'logo-03': '1.5rem', 'logo-04': '2rem',
  'logo-05': '3rem', 'logo-06': '4rem', 'logo-07': '5rem', 'logo-08': '6rem',
  'overlay-opacity': '0.4',
  'ripple-opacity': '0.15',
  'ripple-dark-opacity': '0.2',
  'ripple-light-opacity': '0.15',
  'tile-shadow': '0 1px 4px 0 rgba(0,0,0,0.1)',
  'linear-gradient-left-to-transparent': 'linear-gradient(270deg,hsla(0,0%,100%,0),#fff)',
  'linear-gradient-right-to-transparent': 'linear-gradient(90deg,hsla(0,0%,100%,0),#fff)',
  'transparent-linear-gradient': 'hsla(0,0%,100%,0)',
  'gradient-placeholder': 'linear-gradient(90deg,#fafafa,#f1f1f1,hsla(0,0%,94.5%,0.8))',
  'stable-light-to-anthracite': '#f1f1f1',
  'shadow-01': '0 0.0625rem 0.25rem 0 rgba(0,0,0,0.1)',
  'shadow-02': '0 0.25rem 0.5rem 0 rgba(0,0,0,0.1)',
  'shadow-03': '0 0.5rem 1rem 0 rgba(0,0,0,0.1)',
  'shadow-04': '0 0.75rem 1.5rem 0 rgba(0,0,0,0.1)',
  'shadow-05': '-0.375rem -0.375rem 0.5rem 0 rgba(0,0,0,0.1)',
  'shadow-06': '0 0 1rem 0.3rem rgba(0,0,0,0.1)',
  'attachment-icon-shadow': '0 0.375rem 1.125rem 0 rgba(40,47,54,0.08)',
  'button-shadow': '0 0.125rem 0.375rem rgba(0,0,0,0.1)',
  'card-shadow': '0 0.125rem 0.25rem 0 rgba(40,47,54,0.08)',
  'card-shadow-2': '0 0.3125rem 0.9375rem 0 rgba(40,47,54,0.08)',
  'card-active-shadow': '0px 0px 3px 0.0625rem #276ef1',
  'feed-web-shadow': 'inset 0 0.0313rem 0 0 #d0d0d0',
  'footer-shadow': '0 0.0625rem 0.625rem 0 rgba(0,0,0,0.15)',
  'form-slide-shadow': '0 0.3125rem 0.625rem 0.1875rem rgba(0,0,0,0.15)',
  'grid-frame-shadow': '0 0.3125rem 0.9375rem 0.1875rem rgba(40,47,54,0.15)',
  'history-shadow': '0 0.1875rem 0.3125rem 0 rgba(40,47,54,0.15)',
  'input-bar-shadow': '0 0.0625rem 0.625rem 0 rgba(0,0,0,0.15)',
  'toast-shadow': '0 0.3125rem 1.875rem 0 rgba(40,47,54,0.2)',
  'toolbar-shadow': '0 0.0625rem 0.625rem 0 rgba(0,0,0,0.15)',
  'web-kpi-shadow': '0 0.0625rem 0.25rem 0 rgba(0,0,0,0.1)',
  'web-shadow': '0 0.3125rem 0.8125rem 0 rgba(40,47,54,0.08)',
  'navbar-gradient': 'linear-gradient(rgba(0,0,0,0.7),transparent)',
  'dark-40-transparent-gradient': 'linear-gradient(180deg,rgba(0,0,0,0.4),transparent)',
  'linear-gradient-01': `linear-gradient(to top,transparent,${fade},#000)`,
  'linear-gradient-01-bottom': `linear-gradient(to bottom,transparent,${fade},#000)`,
  ...easings,
  // 0 where nothing may move. Times in style sheets are multiples of it: calc(var(--motion) * 0.15s).
  motion: '1',
  ...Object.fromEntries(['top', 'right', 'bottom', 'left'].map((side) => [`safe-area-inset-${side}`, '0px'])),
  ...Object.fromEntries(Object.entries(BREAKPOINTS).map(([name, width]) => [`breakpoint-${name}`, `${width}px`])),
  'col-margin-00': '0', 'col-margin-16': '1rem', 'col-margin-24': '1.5rem',
  'col-max-width-small': '20rem', 'col-max-width-medium': '42rem', 'col-max-width-large': '66rem',
  'col-max-width-extra-large': '82rem', 'col-max-width-max': '99rem', 'col-padding-16': '1rem',
  'col-width-small': '25%', 'col-width-medium': '12.5%', 'col-width-large': '6.2%', 'col-width-max': '6.25%',
  'camera-container-height': '6.125rem', 'camera-container-height-medium-screen': '5.8125rem',
  'camera-container-height-small-screen': '4.375rem', 'camera-container-size': '1.875rem',
  'card-media-height': '14.375rem', 'toolbar-web-height': '3.5rem',
  'ion-color-primary': '#276ef1', 'ion-color-secondary': '#3aa76d', 'ion-color-tertiary': '#7577ff', 'ion-color-success': '#3aa76d',
  'ion-color-warning': '#ff6402', 'ion-color-danger': '#d44333', 'ion-color-danger-light': '#f46885', 'ion-color-medium': '#adadad',
  'ion-background-ios-color': 'transparent',
};

/** The pairs as the document defines them: by reference to other tokens, so that a company's colours reach them. */
export const pairTokens = (theme: 'light' | 'dark'): Record<string, string> =>
  Object.fromEntries(PAIRS.map((pair) => [pair, `var(--${pairSide(pair, theme === 'light' ? 0 : 1)})`]));

/** The tokens that the dark theme changes. */
export const darkTokens: Record<string, string> = {
  ...pairTokens('dark'),
  ...roles(1),
  'overlay-opacity': '0.6',
  'ripple-opacity': '0.2',
  'tile-shadow': '0 5px 15px 0 rgba(0,0,0,0.5)',
  'linear-gradient-left-to-transparent': 'transparent',
  'linear-gradient-right-to-transparent': 'transparent',
  'transparent-linear-gradient': 'transparent',
  'gradient-placeholder': `linear-gradient(90deg,${colors['stable-ultralight-20']},${colors['stable-light-20']})`,
};

/** The tokens that larger fonts change, in addition to the browser's own setting. */
export const bigFontTokens: Record<string, string> = Object.fromEntries(
  FONT_SIZES.map((size) => [`font-size-${size}`, `calc(${size / 16}rem + ${ADDED}px)`]),
);
