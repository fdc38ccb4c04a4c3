/**
 * The pages of a form are counted in two ways. A page's number counts all of them from 0, as the definition does. Its
 * position is how people meet it: the recap comes first, where there is one, and hidden pages are left out.
 */
interface CountedPage {
  hidden?: boolean;
}

/** Stands for the recap where a number of a page is asked for. */
export const RECAP = -1;

/** -1 while the page is hidden. */
export function positionOfPage(number: number, pages: readonly CountedPage[], hasRecap: boolean): number {
  if (number === RECAP) return hasRecap ? 0 : -1;
  if (!pages[number] || pages[number].hidden) return -1;
  return pages.slice(0, number).filter(({ hidden }) => !hidden).length + Number(hasRecap);
}

/** Undefined where no page stands. */
export function pageAtPosition(position: number, pages: readonly CountedPage[], hasRecap: boolean): number | undefined {
  if (hasRecap && position === 0) return RECAP;
  const shown = [...pages.keys()].filter((number) => !pages[number]?.hidden);
  return shown[position - Number(hasRecap)];
}
