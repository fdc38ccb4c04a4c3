/** The same library without adaptive streaming; it comes without types of its own. */
declare module 'video.js/core.es.js' {
  export { default } from 'video.js';
}
