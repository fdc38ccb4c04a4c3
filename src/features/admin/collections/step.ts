/** How many people at a time get a role or join a group. After each step the progress bar moves. */
export const STEP = 20;
