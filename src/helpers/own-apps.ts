/** Selects the parts of a company's own apps that are meant for a certain person. */

interface ForRoles {
  /** The ids of the roles that may see it. */
  aclRolesRef?: readonly string[] | null;
}

/** The kind of shared screen by which a phone shows an app while somebody builds it. */
export const LIVE_APP = 'appcreator';

/** A page or tile without roles is for everybody. */
export const isForRole = ({ aclRolesRef }: ForRoles, role: unknown): boolean =>
  !aclRolesRef?.length || (typeof role === 'string' && aclRolesRef.includes(role));

const LISTS = ['pages', 'topPages', 'modalPages'];

/** The apps in use, without the pages and tiles that are meant for other roles. */
export const ownApps = <App extends object>(apps: readonly App[], tenantId: unknown, role: unknown): App[] =>
  apps.flatMap((app) => {
    const { _tenantRef, isActive, ...members } = app as Record<string, unknown>;
    if (_tenantRef !== tenantId || isActive !== true) return [];
    const own = LISTS.filter((name) => Array.isArray(members[name])).map((name) => [
      name,
      ownPages(members[name] as Page[], role),
    ]);
    return [{ ...app, ...Object.fromEntries(own) }];
  });

type Page = ForRoles & { tiles?: ForRoles[] | null; [member: string]: unknown };

const ownPages = (pages: Page[], role: unknown): Page[] =>
  pages
    .filter((page) => isForRole(page, role))
    .map((page) => (page.tiles ? { ...page, tiles: page.tiles.filter((tile) => isForRole(tile, role)) } : page));

/** The part of an app that menus and colours need. */
export const outlineOf = <App extends object>(app: App): App => {
  const { modalPages: _, ...members } = app as Record<string, unknown>;
  const outline = ({ tiles: _tiles, flow: _flow, ...page }: Record<string, unknown>): object => page;
  const lists = LISTS.filter((name) => Array.isArray(members[name])).map((name) => [
    name,
    (members[name] as Page[]).map(outline),
  ]);
  return { ...members, ...Object.fromEntries(lists) } as App;
};
