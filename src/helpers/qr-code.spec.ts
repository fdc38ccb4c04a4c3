/*
 * Checks in a real canvas where the logo of a code ends up, and how drawing fails, by reading one
 * pixel back.
 */
import { renderQrCode } from './qr-code';

const square = (color: string) =>
  `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path fill="${color}" d="M0 0h9v9H0"/></svg>`;

describe('renderQrCode', () => {
  const canvas = document.createElement('canvas');
  // The logo covers 70 to 130 in the large size, so this pixel belongs to it.
  const middle = () => [...canvas.getContext('2d')!.getImageData(100, 100, 1, 1).data.slice(0, 3)];

  it('draws the logo over the code, but not over one that has no room for it', async () => {
    expect(await renderQrCode('https://a.example', canvas, 'large', square('red'))).toMatch(/^data:image\/png/);
    expect([canvas.width, middle()]).toEqual([200, [255, 0, 0]]);
    // 2000 letters exceed level H but fit level L, so no logo is drawn.
    await renderQrCode('a'.repeat(2000), canvas, 'large', square('red'));
    expect(middle()).not.toEqual([255, 0, 0]);
  });

  it('fails without a canvas and without its logo', async () => {
    await expect(renderQrCode('a', null, 'medium')).rejects.toThrow('no canvas found');
    await expect(renderQrCode('a', canvas, 'medium', 'data:image/png,none')).rejects.toBeDefined();
  });
});
