/** What is written for one language reaches everybody who reads it. */

/** The languages of posts and polls that somebody gets: American and Canadian English have menus of their own, and read English. */
export const readLanguages = (code: string): [string, ...string[]] => [
  'all',
  code,
  ...(['us', 'ca'].includes(code) ? ['en'] : []),
];
