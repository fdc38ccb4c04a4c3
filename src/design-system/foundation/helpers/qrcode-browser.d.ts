/** The part of the package that needs nothing but a canvas; its own entry also writes files. */
declare module 'qrcode/lib/browser' {
  import { toCanvas } from 'qrcode';
  export { toCanvas };
  /** Builds that join parts of the client keep only this. */
  const kit: { toCanvas: typeof toCanvas };
  export default kit;
}
