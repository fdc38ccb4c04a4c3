/** Larger texts for those who want them; "big-fonts" is what the next start reads. */
const BIG_FONTS = 'big-fonts';

export const isBigFonts = (): boolean => document.documentElement.classList.contains(BIG_FONTS);

export function setBigFonts(on: boolean): void {
  document.documentElement.classList.toggle(BIG_FONTS, on);
  localStorage.setItem(BIG_FONTS, JSON.stringify(on));
}
