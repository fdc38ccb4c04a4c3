/** Finds where the apps that a company has built use something: a dataset, a form or a page. */

interface Page {
  _id?: string;
  /** Missing for buttons of the header that have only an icon. */
  text?: string;
  icon?: string;
  flow?: unknown;
  tiles?: { title?: string; type?: string }[] | null;
}

const LISTS = ['pages', 'topPages', 'modalPages'];

/** The names of all tiles and buttons that show `id` or use it in their steps. What a page says about itself does not count. */
export function usesInApp(app: { _id?: string; title?: unknown }, id: string): string[] {
  // Tiles name a page by its path, which ends in the page's id.
  const isUsing = (part: unknown): boolean => JSON.stringify(part ?? null).includes(`${id}"`);
  const pages = LISTS.flatMap((name) => (app as Record<string, Page[] | null | undefined>)[name] ?? []);
  return pages
    .filter(({ _id }) => _id !== id)
    .flatMap(({ text, icon, flow, tiles }) => {
      const place = text || `${String(app.title)} / ${icon}`;
      const users = (tiles ?? []).filter(isUsing).map(({ title, type }) => `${place} / ${title || type}`);
      return isUsing(flow) ? [place, ...users] : users;
    });
}
