/** The part of the package that only needs a canvas; the package's own entry also writes files. */
declare module 'qrcode/lib/browser' {
  import { toCanvas } from 'qrcode';
  export { toCanvas };
  /** Builds that merge code into larger files keep only this default export. */
  const kit: { toCanvas: typeof toCanvas };
  export default kit;
}
