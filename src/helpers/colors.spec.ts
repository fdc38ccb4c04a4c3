/*
 * Checks the colour helpers against fixed samples, and the theme switch by what it leaves on the
 * root element, in the local storage and with listeners.
 */
import { contrastColorName, hexToRgba, isDarkTheme, setDarkTheme } from './colors';

describe('colours', () => {
  it.each([
    ['#ffffff', 'dark', 'rgba(255,255,255,0.5)'],
    ['fff', 'dark', 'rgba(255,255,255,0.5)'],
    ['#1a73e8', 'light', 'rgba(26,115,232,0.5)'],
    ['#000', 'light', 'rgba(0,0,0,0.5)'],
  ])('reads %s', (color, contrast, rgba) => {
    // For #1a73e8 the weighted brightness is 101727 / 1000, rounded to 102, and below 210 the text
    // has to be light.
    expect([contrastColorName(color), hexToRgba(color, 50)]).toEqual([contrast, rgba]);
  });

  it('finds what can be read on an rgb colour', () => {
    expect(['rgba(255,255,255,1)', 'rgb(0, 0, 0)', ''].map(contrastColorName)).toEqual(['dark', 'light', 'dark-to-light']);
  });

  it('switches the dark theme, remembers it and tells it', () => {
    const told: boolean[] = [];
    const listener = (event: Event) => told.push((event as CustomEvent<boolean>).detail);
    // The event is dispatched on the body, so it gets here only by bubbling.
    document.addEventListener('darkThemeChanged', listener);
    setDarkTheme(true);
    expect([isDarkTheme(), localStorage.getItem('darkTheme'), localStorage.getItem('dark-theme')]).toEqual([
      true,
      'true',
      'true',
    ]);
    // Switching off removes one key but stores "false" under the other.
    setDarkTheme(false);
    expect([isDarkTheme(), localStorage.getItem('darkTheme'), localStorage.getItem('dark-theme')]).toEqual([
      false,
      null,
      'false',
    ]);
    expect(told).toEqual([true, false]);
    document.removeEventListener('darkThemeChanged', listener);
  });
});
