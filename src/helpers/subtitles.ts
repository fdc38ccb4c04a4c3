/** Converts subtitles into the format that browsers play. */
import { textOfBytes } from '@contract/text-of-bytes';

const TIME = /\d+:\d+:\d+/;
const TIMING = /(\d+:\d+:\d+)(?:,(\d+))?\s*--?>\s*(\d+:\d+:\d+)(?:,(\d+))?/;

/** Converts one SubRip cue (number, times, text) into a WebVTT cue; an empty text when it has another form. */
export function srtCueToVtt(cue: string): string {
  const [first = '', second = '', ...text] = cue.split(/\r\n|\r|\n/);
  const timing = TIMING.exec(second);
  if (!timing) return '';
  const [, start, startFraction = '', end, endFraction = ''] = timing;
  const identifier = TIME.test(first) ? undefined : /\w+/.exec(first)?.[0];
  const times = `${start}.${startFraction.padEnd(3, '0')} --> ${end}.${endFraction.padEnd(3, '0')}\n`;
  return `${identifier ? `${identifier}\n` : ''}${times}${text.length ? `${text.join('\n')}\n\n` : ''}`;
}

/** Converts a SubRip file into a WebVTT file. Cues may lack their number; parts without times are left out. */
export function srtToVtt(text: string): string {
  const cues = text
    .replaceAll('\r', '')
    .trim()
    .split(/\n{2,}/);
  const converted = cues.map((cue) => srtCueToVtt(TIMING.test(cue.split('\n')[0]) ? `\n${cue}` : cue));
  // A cue without words would take the next one as its text, so it is left out.
  return `WEBVTT\n\n${converted.filter((cue) => cue.endsWith('\n\n')).join('')}`;
}

/** The words of a file that somebody has chosen. */
export const readSubtitles = async (file: Blob): Promise<string> => textOfBytes(new Uint8Array(await file.arrayBuffer()));
