/** Where the apps that a tenant has built name a part of theirs: a dataset, a form or a page. */

interface Page {
  _id?: string;
  /** Buttons of the header may have their icon only. */
  text?: string;
  icon?: string;
  flow?: unknown;
  tiles?: { title?: string; type?: string }[] | null;
}

const LISTS = ['pages', 'topPages', 'modalPages'];

/** Tiles, and buttons of the header: what they show and what their steps do. A page may name itself. */
export function usesInApp(app: { _id?: string; title?: unknown }, id: string): string[] {
  // Tiles name a page by its path.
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
