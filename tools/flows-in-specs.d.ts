/**
 * Lets specs call any flow. A spec compiles only what it imports, and so misses the features, which declare the types of
 * their flows. `npm run types` and the build include all features and check them.
 */
import '@shell/utils/flows';

declare module '@shell/utils/flows' {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  interface Flows extends Record<string, any> {}
}
