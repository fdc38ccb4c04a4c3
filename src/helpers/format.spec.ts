/*
 * Checks what users read: amounts, short numbers, clocks, initials, sizes, HTTPS addresses,
 * subtitles and course states. Most cases are tables of input and expected text, placed around the
 * limits where the result changes. The amounts also depend on a session, which the test supplies
 * through `getSession` on a `zux-app` element; removing that element after each test keeps it out
 * of the next.
 */
import { courseProgressState } from './availability';
import { CurrencyPipe, InitialsPipe, NumberAbbreviationPipe, TimerPipe, designSystemPipes } from './format';
import type { HostBridge } from './host-bridge';
import { srtCueToVtt } from './subtitles';
import { setTranslations } from './texts';

describe('formats', () => {
  const root = document.createElement('zux-app') as HTMLElement & HostBridge;
  afterEach(() => root.remove());

  it('writes amounts in the currency of the user', () => {
    const pipe = new CurrencyPipe();
    setTranslations({ CURRENCY: '€' });
    // Zero is an amount, but null gives no text. 1.005 is stored slightly below its value, so
    // plain rounding to two places would give 1.00.
    expect([pipe.transform(0), pipe.transform(null), pipe.transform(1.005, true), pipe.transform(3, false, 'usd')]).toEqual([
      '0 €',
      '',
      '1.01 €',
      '$3',
    ]);
    const currencies = [
      { _id: '1', currency: 'us', rate: 2, symbol: '$' },
      { _id: '2', currency: 'en', rate: 0.5, symbol: '£' },
    ];
    // The user's rate applies: 10 × 0.5 = 5. With the code CHF and the last argument set, the 10
    // stays unconverted.
    root.getSession = () => ({ currencies, user: { currency: { _id: '2' } } });
    document.body.append(root);
    expect([pipe.transform(10), pipe.transform(10, false, 'CHF', true)]).toEqual(['£ 5', '10 CHF']);
    // Amounts are stored in the company's currency.
    root.getSession = () => ({ currencies, user: { currency: { _id: '2' } }, tenant: { currency: '1' } });
    // Converted from the company's currency to the user's: 10 / 2 × 0.5 = 2.5.
    expect(pipe.transform(10)).toBe('£ 2.5');
    root.getSession = () => ({ currencies: [{ _id: '1', rate: 2, symbol: '$' }], tenant: { currency: '1' } });
    expect(pipe.transform(10)).toBe('10 $');
    // Without a rate for the company's currency nothing can be converted, so the amount keeps that
    // currency even if the user chose another.
    const withoutRate = [...currencies, { _id: 'PLN', symbol: 'zł' }];
    for (const user of [{}, { currency: { _id: '2' } }]) {
      root.getSession = () => ({ currencies: withoutRate, user, tenant: { currency: 'PLN' } });
      expect(pipe.transform(10)).toBe('10 zł');
    }
  });

  // Rounding can lift a number into the next unit: 999,499 is still 999.5 K, but 999,500 is 1 M
  // and not 1000 K.
  it.each([
    [949, '949'],
    [950, '1 K'],
    [-1500, '-1.5 K'],
    [999_499, '999.5 K'],
    [999_500, '1 M'],
    [999_995_000, '1 B'],
  ])('shortens %d', (value, expected) => {
    setTranslations({ ZUVEXAM: 'M' });
    expect(new NumberAbbreviationPipe().transform(value)).toBe(expected);
  });

  it('writes clocks, initials and sizes', () => {
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds.
    const clock = (format: 'timer' | 'seconds' | 'minutes' | 'hours') => new TimerPipe().transform(3725, format);
    expect([clock('seconds'), clock('timer'), clock('minutes'), clock('hours')]).toEqual(['01:02:05', '02:05', '01:02', '01']);
    // Hours go on past 24 and past two digits.
    expect(new TimerPipe().transform(360_000)).toBe('100:00:00');
    expect(new InitialsPipe().transform({ lastName: 'Lee', username: 'ann' })).toBe('an');
    expect([designSystemPipes.fileSize.transform(41_943_040), designSystemPipes.distance.transform(0.35)]).toEqual([
      '40 MB',
      '350 m',
    ]);
  });

  // Hosts in the local network keep HTTP: 172.16 to 172.31 are private, 172.15 and 172.32 are not,
  // and `10.example.com` is a name, not an address. Where `undefined` stands, the text must come
  // back unchanged.
  it.each([
    ['<a href="http://a.example/b">http://a.example.</a>', '<a href="https://a.example/b">https://a.example.</a>'],
    ['http://172.15.0.1/ http://172.32.0.1/', 'https://172.15.0.1/ https://172.32.0.1/'],
    ['http://10.example.com/', 'https://10.example.com/'],
    ['http://app.localhost:1 http://intranet:4200/a.b http://172.16.0.1 http://172.31.0.1:80/ http://192.168.1.20/', undefined],
    [`http://${location.host}/a.b`, undefined],
  ])('asks by HTTPS for what has it in %s', (text, expected = text) =>
    expect(designSystemPipes.https.transform(text)).toBe(expected),
  );

  // Missing milliseconds are filled with zeros. A cue without its number line or without times
  // gives an empty text.
  it.each([
    ['7\n00:00:01,500 --> 00:00:03\nA\nB', '7\n00:00:01.500 --> 00:00:03.000\nA\nB\n\n'],
    ['00:00:01,500 --> 00:00:03,000\nA', ''],
    ['7\nno time', ''],
  ])('turns the subtitle %j into %j', (cue, expected) => expect(srtCueToVtt(cue)).toBe(expected));

  // Two empty lists give a dash, but a missing list gives no state at all.
  it.each([
    [{ ongoing: [], finished: [] }, '-'],
    [{ ongoing: [1], finished: [] }, 'notstarted'],
    [{ ongoing: [], finished: [1] }, 'completed'],
    [{ ongoing: [1], finished: [1] }, 'ongoing'],
    [{ ongoing: [1] }, ''],
  ])('tells the state of a course with %o', (stats, state) => expect(courseProgressState(stats)).toBe(state));
});
