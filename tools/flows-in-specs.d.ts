/**
 * A spec compiles only what it imports and does not meet the features that tell the types of their flows. There any flow
 * may be called; `npm run types` and the build know them all.
 */
import '@shell/utils/flows';

declare module '@shell/utils/flows' {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  interface Flows extends Record<string, any> {}
}
