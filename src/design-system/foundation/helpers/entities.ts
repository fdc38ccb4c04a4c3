interface Owned {
  creatorRef?: string | null;
  _acl?: { creator?: string | null };
}

/** True when the signed-in user made the record; a creator named outright counts before the one of the access list. */
export function isEntityCreator(
  entity: Owned | null | undefined,
  session: { userId?: string | null } | null | undefined,
): boolean {
  const creator = entity?.creatorRef || entity?._acl?.creator;
  return Boolean(creator) && creator === session?.userId;
}
