/** Subtitles in the form that browsers play. */
const TIME = /\d+:\d+:\d+/;
const TIMING = /(\d+:\d+:\d+)(?:,(\d+))?\s*--?>\s*(\d+:\d+:\d+)(?:,(\d+))?/;

/** One SubRip cue (number, times, text) as a WebVTT cue; nothing when it has another form. */
export function srtCueToVtt(cue: string): string {
  const [first = '', second = '', ...text] = cue.split(/\r\n|\r|\n/);
  const timing = TIMING.exec(second);
  if (!timing) return '';
  const [, start, startFraction = '', end, endFraction = ''] = timing;
  const identifier = TIME.test(first) ? undefined : /\w+/.exec(first)?.[0];
  const times = `${start}.${startFraction.padEnd(3, '0')} --> ${end}.${endFraction.padEnd(3, '0')}\n`;
  return `${identifier ? `${identifier}\n` : ''}${times}${text.length ? `${text.join('\n')}\n\n` : ''}`;
}
