/** Charts as pictures that leave the page: always in the light theme, with their title. */
import { toDataUrl } from '@core/platform/data-url';
import { once } from '@helpers/async';
import { themeColorValue } from '@helpers/colors';
import { escapeMarkup } from '@helpers/markup';
import { lightTokens } from '../foundation/theme/tokens';
import { type ECharts, drawAway } from './chart-library';
import { type ChartOptions } from './chart-options';
import { toECharts, typeOf } from './to-echarts';

/** The height of the title. */
const HEAD = 50;
/** Milliseconds in which the cloud places at least one more word. */
const WORD_PAUSE = 150;

/** The chart as the text of an SVG. */
export async function chartPicture(
  options: ChartOptions,
  title: string,
  width: number,
  height: number,
  frame = '#ccc',
): Promise<string> {
  const isCloud = typeOf(options) === 'wordcloud';
  if (isCloud) await import('./word-cloud');
  const place = { width, height: Math.max(height - HEAD, 1) };
  const chart = drawAway(place.width, place.height);
  chart.setOption(toECharts(options, place));
  const drawing = isCloud ? await allWords(chart) : chart.renderToSVGString();
  chart.dispose();
  const titleAt = ['pie', 'doughnut'].includes(typeOf(options)) ? HEAD : 20;
  const text = `font-family="Lato, sans-serif" font-size="13px" text-anchor="middle" fill="#000"`;
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    `<rect width="${width}" height="${height}" fill="#FFFFFF" stroke="${frame}"/>`,
    `<g transform="translate(0,${HEAD})">${withLightColours(drawing)}</g>`,
    `<text x="${width / 2}" y="${titleAt}" ${text}>${escapeMarkup(title)}</text></svg>`,
  ].join('');
}

/** A cloud places its words one after the other, and leaves some out: it is complete once it stops changing. */
async function allWords(chart: ECharts): Promise<string> {
  let [drawing, last] = ['', ' '];
  while (drawing !== last) {
    last = drawing;
    await new Promise((resolve) => setTimeout(resolve, WORD_PAUSE));
    drawing = chart.renderToSVGString();
  }
  return drawing;
}

/** Files know no theme variables: the light theme's colours take their place. */
export function withLightColours(svg: string): string {
  const own = themeColorValue('app-color', lightTokens['app-color']);
  const valueOf = (name: string): string => (name === 'app-color' ? own : (lightTokens[name] ?? 'currentColor'));
  let text = svg;
  // The value of a theme variable may be another variable.
  for (let depth = 0; depth < 4 && text.includes('var(--'); depth++) {
    text = text.replace(/var\(--([\w-]+)(?:,[^()]*)?\)/g, (_, name: string) => valueOf(name));
  }
  return text;
}

/** The page's fonts as part of a picture, which could not use them otherwise. Charts have measured their texts with them. */
const fonts = once(async (): Promise<string> => {
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
  const faces = rules
    .filter((rule) => rule instanceof CSSFontFaceRule)
    .map(async ({ cssText, parentStyleSheet }) => {
      const [, address = ''] = /url\("(.+?)"\)/.exec(cssText) ?? [];
      const file = await fetch(new URL(address, parentStyleSheet?.href ?? document.baseURI));
      return cssText.replace(/src:[^;]+/, `src: url("${await toDataUrl(await file.blob())}")`);
    });
  return `<style>${(await Promise.all(faces)).join('')}</style>`;
});

export async function asPng(svg: string, width: number, height: number, scale = 2): Promise<Blob> {
  const own = await fonts().catch(() => '');
  const address = URL.createObjectURL(new Blob([svg.replace('>', `>${own}`)], { type: 'image/svg+xml' }));
  try {
    const image = new Image(width, height);
    image.src = address;
    await image.decode();
    const canvas = new OffscreenCanvas(width * scale, height * scale);
    canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await canvas.convertToBlob({ type: 'image/png' });
  } finally {
    URL.revokeObjectURL(address);
  }
}
