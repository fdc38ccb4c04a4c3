/** Larger texts for those who want them; "big-fonts" is what the next start reads. */
const BIG_FONTS = 'big-fonts';
/** So many pixels are added to each text. */
export const ADDED = 4;

export const isBigFonts = (): boolean => document.documentElement.classList.contains(BIG_FONTS);

export function setBigFonts(on: boolean): void {
  document.documentElement.classList.toggle(BIG_FONTS, on);
  localStorage.setItem(BIG_FONTS, JSON.stringify(on));
}

/** In pixels, for what is drawn without style sheets: `size` is that of usual texts in a browser with its usual setting. */
export const textSize = (size: number): number =>
  (size / 16) * parseFloat(getComputedStyle(document.documentElement).fontSize) + (isBigFonts() ? ADDED : 0);
