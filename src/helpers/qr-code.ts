/** Draws QR codes. */
import { themeColorValue } from './colors';

/** In pixels: the side of the code, and place and size of the logo and of the white square under it. */
const MEDIUM = { width: 100, square: [35, 30], logo: [40, 20] };
const LARGE = { width: 200, square: [65, 70], logo: [70, 60] };

/** Draws a text as a QR code with a logo in its middle; resolves with the picture as a data address. */
export async function renderQrCode(
  text: string,
  canvas: HTMLCanvasElement | null | undefined,
  size: string,
  logoUrl = '',
  noLogo = false,
): Promise<string> {
  if (!canvas) throw new Error('no canvas found');
  const { width, square, logo } = size === 'medium' ? MEDIUM : LARGE;
  const kit = await import('qrcode/lib/browser');
  const toCanvas = (kit.toCanvas as typeof kit.toCanvas | undefined) ?? kit.default.toCanvas;
  const dark = themeColorValue('dark', '#000');
  const draw = (errorCorrectionLevel: 'H' | 'M' | 'L') =>
    toCanvas(canvas, text, { margin: 2, width, errorCorrectionLevel, color: { dark } });
  // A code without a logo needs less correction, which makes its squares larger. A long text leaves no room for strong
  // correction, and therefore has no logo.
  const bearsLogo = await draw(noLogo ? 'M' : 'H').then(
    () => true,
    () => draw('L').then(() => false),
  );
  if (noLogo || !bearsLogo) return canvas.toDataURL();
  const image = new Image();
  image.crossOrigin = 'Anonymous';
  image.src = logoUrl;
  await image.decode();
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  context.fillStyle = '#fff';
  context.fillRect(square[0], square[0], square[1], square[1]);
  context.drawImage(image, logo[0], logo[0], logo[1], logo[1]);
  return canvas.toDataURL();
}
