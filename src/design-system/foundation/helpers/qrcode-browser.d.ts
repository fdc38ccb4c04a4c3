/** The part of the package that needs nothing but a canvas; its own entry also writes files. */
declare module 'qrcode/lib/browser' {
  export { toCanvas } from 'qrcode';
}
