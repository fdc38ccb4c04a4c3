/** So many people at a time get a role or join a group, so that the bar moves. */
export const STEP = 20;
