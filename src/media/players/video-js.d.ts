/** The library without adaptive streaming. This build has no types of its own. */
declare module 'video.js/core.es.js' {
  export { default } from 'video.js';
}
