/**
 * Keeps `{ ...object }` in the built code. Angular's builder would replace it with helper functions, for older browsers that
 * were slow with it. Today's browsers are faster without the helpers, which cost a phone a twentieth of its start.
 */
const parts = require('../node_modules/@angular/build/src/tools/esbuild/utils.js');
const { getFeatureSupport } = parts;
if (!getFeatureSupport) throw new Error('The builder no longer decides here what browsers support.');
parts.getFeatureSupport = (...given) => ({ ...getFeatureSupport(...given), 'object-rest-spread': true });
