/**
 * The pages of a form are counted in two ways. The number of a page counts all pages from 0, as in the form's definition.
 * Its position is where users see it: the recap comes first, if there is one, and hidden pages are left out.
 */
interface CountedPage {
  hidden?: boolean;
}

/** Stands for the recap in place of a page number. */
export const RECAP = -1;

/** The position of a page, or -1 while it is hidden. */
export function positionOfPage(number: number, pages: readonly CountedPage[], hasRecap: boolean): number {
  if (number === RECAP) return hasRecap ? 0 : -1;
  if (!pages[number] || pages[number].hidden) return -1;
  return pages.slice(0, number).filter(({ hidden }) => !hidden).length + Number(hasRecap);
}

/** The number of the page at a position, or undefined if there is no page. */
export function pageAtPosition(position: number, pages: readonly CountedPage[], hasRecap: boolean): number | undefined {
  if (hasRecap && position === 0) return RECAP;
  const shown = [...pages.keys()].filter((number) => !pages[number]?.hidden);
  return shown[position - Number(hasRecap)];
}
