/** Larger texts for people who want them. "big-fonts" in the local storage tells the next start. */
const BIG_FONTS = 'big-fonts';
/** How many pixels are added to the size of each text. */
export const ADDED = 4;

export const isBigFonts = (): boolean => document.documentElement.classList.contains(BIG_FONTS);

export function setBigFonts(on: boolean): void {
  document.documentElement.classList.toggle(BIG_FONTS, on);
  localStorage.setItem(BIG_FONTS, JSON.stringify(on));
}

/** For texts that no style sheet reaches: `size` is the number of pixels in a browser with its usual settings. */
export const textSize = (size: number): number =>
  (size / 16) * parseFloat(getComputedStyle(document.documentElement).fontSize) + (isBigFonts() ? ADDED : 0);
