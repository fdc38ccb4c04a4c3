/** For specs and the workshop: makes a sound file with a falling tone of so many seconds. */
const RATE = 8000;

export function sampleSound(seconds: number): Blob {
  const samples = Uint8Array.from({ length: seconds * RATE }, (_, index) => 128 + 30 * Math.sin(index / (8 + index / RATE)));
  const head = new DataView(new ArrayBuffer(44));
  const write = (offset: number, text: string) =>
    [...text].forEach((sign, index) => head.setUint8(offset + index, sign.charCodeAt(0)));
  write(0, 'RIFF');
  head.setUint32(4, 36 + samples.length, true);
  write(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  head.setUint16(20, 1, true);
  head.setUint16(22, 1, true);
  head.setUint32(24, RATE, true);
  head.setUint32(28, RATE, true);
  head.setUint16(32, 1, true);
  head.setUint16(34, 8, true);
  write(36, 'data');
  head.setUint32(40, samples.length, true);
  return new Blob([head, samples], { type: 'audio/wav' });
}
