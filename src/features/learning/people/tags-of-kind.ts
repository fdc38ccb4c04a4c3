/** Tags such as "Store: Lyon Bellecour" say for which store, region or country a user is responsible. */
export const tagsOfKind = (tags: unknown, kind: 'store' | 'region' | 'country'): string[] =>
  Array.isArray(tags)
    ? tags.filter((tag): tag is string => typeof tag === 'string' && tag.toLowerCase().startsWith(`${kind}:`))
    : [];
