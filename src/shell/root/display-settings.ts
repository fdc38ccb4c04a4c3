/** Applies the user's choice of dark theme, large texts and less motion: at the start, and when he changes it in another tab. */
import { isBigFonts, setBigFonts } from '@helpers/big-fonts';
import { isDarkTheme, setDarkTheme } from '@helpers/colors';
import { disableAnimations } from '@helpers/timelines';

const isOn = (key: string): boolean => localStorage.getItem(key) === 'true';

export function applyDisplaySettings(): void {
  setDarkTheme(isOn('dark-theme'));
  setBigFonts(isOn('big-fonts'));
  disableAnimations(isOn('low-power-mode'));
}

/** Calls `onThemeChange` after another tab switched the theme. */
export function followDisplaySettings(onThemeChange: (isDark: boolean) => void): void {
  addEventListener('storage', ({ key }) => {
    const wasDark = isDarkTheme();
    if (key === 'big-fonts' && isBigFonts() !== isOn(key)) setBigFonts(isOn(key));
    if (key !== 'dark-theme' || wasDark === isOn(key)) return;
    setDarkTheme(!wasDark);
    onThemeChange(!wasDark);
  });
}
