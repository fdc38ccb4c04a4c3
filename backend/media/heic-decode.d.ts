/**
 * Types `all` of `heic-decode`: it lists a file's pictures, whose pixels come from `decode`.
 */
declare module 'heic-decode' {
  interface HeicPicture {
    width: number;
    height: number;
    decode(): Promise<{ width: number; height: number; data: Uint8ClampedArray }>;
  }
  const decoder: { all(file: { buffer: Uint8Array }): Promise<HeicPicture[]> };
  export default decoder;
}
