/*
 * Plays the part of a second tab to check that its choices reach the theme, the text size and the
 * callback.
 */
import { isBigFonts } from '@helpers/big-fonts';
import { isDarkTheme } from '@helpers/colors';
import { applyDisplaySettings, followDisplaySettings } from './display-settings';

it('takes over the theme and the text size that another tab chose', () => {
  const themes: boolean[] = [];
  applyDisplaySettings();
  followDisplaySettings((isDark) => themes.push(isDark));
  const chooseElsewhere = (key: string, value: string): void => {
    localStorage.setItem(key, value);
    // Browsers don't send `storage` to the tab that wrote the value, so the event is dispatched by
    // hand, after the write that its listener reads.
    dispatchEvent(new StorageEvent('storage', { key }));
  };

  chooseElsewhere('dark-theme', 'true');
  chooseElsewhere('big-fonts', 'true');
  expect([isDarkTheme(), isBigFonts()]).toEqual([true, true]);
  chooseElsewhere('dark-theme', 'false');
  chooseElsewhere('big-fonts', 'false');
  expect([isDarkTheme(), isBigFonts(), themes]).toEqual([false, false, [true, false]]);
});
