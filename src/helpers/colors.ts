/** Colours and the dark theme. */
import { notifyUi } from './ui-state';

const DARK_THEME = 'dark-theme';

/** The current value of a theme colour, by its name, such as "app-color". */
export function themeColorValue(name: string, fallback = ''): string {
  return getComputedStyle(document.documentElement).getPropertyValue(`--${name}`).trim() || fallback;
}

/** "#f00" at 50 percent becomes "rgba(255,0,0,0.5)"; undefined without a colour. */
export function hexToRgba(color: string | null | undefined, opacity: number): string | undefined {
  return color ? `rgba(${hexChannels(color).join(',')},${opacity / 100})` : undefined;
}

/** The name of a theme colour for text that can be read on the given colour ("#rrggbb" or "rgb(…)"). */
export function contrastColorName(color: string | null | undefined): 'dark-to-light' | 'dark' | 'light' {
  if (!color) return 'dark-to-light';
  const [red, green, blue] = color.startsWith('rgb') ? (color.match(/[\d.]+/g) ?? []).map(Number) : hexChannels(color);
  return Math.round((299 * red + 587 * green + 114 * blue) / 1000) >= 210 ? 'dark' : 'light';
}

function hexChannels(color: string): number[] {
  const digits = color.replace('#', '');
  const full = digits.length < 6 ? [...digits].map((digit) => digit + digit).join('') : digits;
  return [0, 2, 4].map((start) => parseInt(full.slice(start, start + 2), 16));
}

export const isDarkTheme = (): boolean => document.documentElement.classList.contains(DARK_THEME);

/** Switches the dark theme, and remembers it as "dark-theme" for the next start. */
export function setDarkTheme(on: boolean): void {
  document.documentElement.classList.toggle(DARK_THEME, on);
  if (on) localStorage.setItem('darkTheme', 'true');
  else localStorage.removeItem('darkTheme');
  localStorage.setItem(DARK_THEME, JSON.stringify(on));
  const event = new CustomEvent('darkThemeChanged', { detail: on, bubbles: true, composed: true, cancelable: true });
  document.body.dispatchEvent(event);
  notifyUi('theme');
}
