/** Runs Angular's builder (`ng build`), which does two things otherwise for this client. */
import compiler from '../node_modules/@angular/build/src/tools/esbuild/angular/compiler-plugin.js';
import parts from '../node_modules/@angular/build/src/tools/esbuild/utils.js';
import { smallerStyles } from './smaller-styles.mjs';

const { createCompilerPlugin } = compiler;
const { getFeatureSupport } = parts;
if (!createCompilerPlugin || !getFeatureSupport) throw new Error('The builder no longer does here what is changed.');

/**
 * Keeps `{ ...object }` in the built code. The builder would replace it with helper functions, for older browsers that were
 * slow with it. Today's browsers are faster without the helpers, which cost a phone a twentieth of its start.
 */
parts.getFeatureSupport = (...given) => ({ ...getFeatureSupport(...given), 'object-rest-spread': true });

/** Makes the styles of elements smaller while their sources are read: only there is it known what is a style. */
compiler.createCompilerPlugin = (...given) => {
  const plugin = createCompilerPlugin(...given);
  const setup = (build) => {
    const onLoad = (filter, load) =>
      build.onLoad(filter, async (file) => {
        const loaded = await load(file);
        return loaded?.loader === 'ts' && loaded.contents ? { ...loaded, contents: smallerStyles(loaded.contents) } : loaded;
      });
    return plugin.setup({ ...build, onLoad });
  };
  return { ...plugin, setup };
};

await import('../node_modules/@angular/cli/bin/ng.js');
