interface Owned {
  creatorRef?: string | null;
  _acl?: { creator?: string | null };
}

/** Whether the signed-in user has made the record. A creator named in the record itself counts before the one in its access list. */
export function isEntityCreator(
  entity: Owned | null | undefined,
  session: { userId?: string | null } | null | undefined,
): boolean {
  const creator = entity?.creatorRef || entity?._acl?.creator;
  return Boolean(creator) && creator === session?.userId;
}
