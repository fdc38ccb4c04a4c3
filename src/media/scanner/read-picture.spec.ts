/*
 * Draws codes with two generator libraries, places them in a scene with other shapes, and has
 * `readPicture` read the pixels with the real WebAssembly reader. Each kind of code goes through
 * three looks in turn. The text has to come back as printed, without further codes.
 */
import drawBarcode from 'jsbarcode';
import { toCanvas } from 'qrcode/lib/browser';
import { readPicture } from './read-picture';

const READER = new URL('/assets/scanner/zxing_reader.wasm', location.href).href;

/** Draws a code as a camera would see it, with other things around it. */
async function photograph(text: string, format: string, look: string): Promise<ImageData> {
  const code = document.createElement('canvas');
  if (format === 'QR') await toCanvas(code, text, { scale: 6 });
  else drawBarcode(code, text, { format, width: 3, height: 140, margin: 30 });
  const canvas = new OffscreenCanvas(1280, 720);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.fillStyle = '#cbd0dc';
  context.fillRect(0, 0, 1280, 720);
  context.fillStyle = '#7577ff';
  for (let at = 0; at < 12; at++) context.fillRect(at * 110, 620, 70, 90);
  // Moves the origin to the middle of the code, so that the tilt of 0.2 radians, about 11 degrees,
  // turns it in place.
  context.translate(640, 300);
  if (look === 'tilted') context.rotate(0.2);
  if (look === 'blurred') context.filter = 'blur(1.5px)';
  context.drawImage(code, -code.width / 2, -code.height / 2);
  return context.getImageData(0, 0, 1280, 720);
}

it.each([
  ['EAN8', '96385074'],
  ['EAN13', '3760123000017'],
  ['UPC', '036000291452'],
  ['UPCE', '01234565'],
  ['CODE128', 'AISLE-4/b'],
  ['CODE39', 'SHELF 12'],
  ['CODE93', 'BOX93'],
  ['ITF', '12345678901231'],
  ['QR', 'https://shop.example/?mode=mission&id=42'],
])('a code of the kind %s is read as it is printed, straight, tilted and blurred', async (format, text) => {
  for (const look of ['straight', 'tilted', 'blurred']) {
    const found = await readPicture(await photograph(text, format, look), 10, READER);
    // Comparing the whole list also catches misread extra codes, as up to 10 are asked for.
    expect(
      found.map((code) => code.text),
      look,
    ).toEqual([text]);
  }
});
