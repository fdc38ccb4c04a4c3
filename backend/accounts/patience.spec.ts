/*
 * Plays whole crowds against `Patience` on a fake clock, so that seconds of waiting cost no real
 * time. Attempts go through `signsIn`, which turns each outcome into a word and counts the
 * passwords that were really compared. Tests about that count set it back to zero first, as it is
 * shared by all of them.
 */
import { Refusal } from '../http/errors';
import { networkOf } from '../http/network-of';
import { Patience } from './patience';

const SHOP = '203.0.113.7';

describe('patience with passwords', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  /** How many passwords were compared. */
  let checked = 0;
  /** Everybody's password is "right"; `people` says how many have the name. */
  const signsIn = (patience: Patience) => (username: string, password: string, address: string, people: number) => {
    // Runs only if `Patience` lets the attempt through to the comparison, so refused attempts
    // leave `checked` as it was.
    const check = () => {
      checked++;
      return Promise.resolve(people && password === 'right' ? username : undefined);
    };
    return patience.signIn({ username, address, people }, check).then(
      (found) => (found ? 'in' : 'wrong'),
      (error: Refusal) => error.name,
    );
  };
  /** Attempts at the same time. The last of them has its answer after five seconds. */
  const times = async (count: number, attempt: (at: number) => Promise<string>) => {
    // All attempts must have begun before the clock moves; awaiting them first would hang, as
    // their delays end only when it is advanced.
    const answers = Promise.all(Array.from({ length: count }, (_, at) => attempt(at)));
    await vi.advanceTimersByTimeAsync(5000);
    return answers;
  };
  const counted = (answers: string[], answer: string) => answers.filter((each) => each === answer).length;

  it('lets 3,000 people of one network in who begin on the same day, though some mistype once', async () => {
    const enter = signsIn(new Patience());
    const answers: string[] = [];
    // Each attempt is awaited while the clock stands still, so nobody here may be made to wait.
    // Every twentieth person mistypes first: 3000 / 20 gives the 150 wrong answers.
    for (let at = 0; at < 3000; at++) {
      if (at % 20 === 0) answers.push(await enter(`person${at}`, 'Right', SHOP, 1));
      answers.push(await enter(`person${at}`, 'right', SHOP, 1));
    }
    expect([counted(answers, 'in'), counted(answers, 'wrong')]).toEqual([3000, 150]);
  });

  it.each([
    ['names that nobody has', 0, 0],
    ['the names of colleagues', 1, 0],
  ])('slows down whoever tries %s, and nobody else in his network', async (_names, people) => {
    const enter = signsIn(new Patience());
    const attempts = await times(1000, (at) => enter(`guessed${at}`, `${at}`, SHOP, people));
    expect(counted(attempts, 'wrong')).toBeLessThan(100);
    // Ada comes from the same address right after the thousand guesses, and gets in without the
    // clock moving.
    expect(await enter('ada', 'right', SHOP, 1)).toBe('in');
    checked = 0;
    // All 20 are refused, and fewer than five of them reach a comparison.
    const again = await times(20, (at) => enter('guessed1', `${at}`, SHOP, people));
    expect(counted(again, 'TooManyRequests')).toBe(20);
    expect(checked).toBeLessThan(5);
  });

  it('remembers at whose password somebody has guessed, however many names he makes up meanwhile', async () => {
    const enter = signsIn(new Patience(100));
    const guess = () => times(20, (at) => enter('nina', `${at}`, SHOP, 1));
    await guess();
    // These 500 names come between two rounds of guessing at nina, and must not push out what is
    // remembered of her.
    await times(500, (at) => enter(`made-up ${at}`, 'x', SHOP, 0));
    checked = 0;
    await guess();
    expect(checked).toBeLessThan(2);
  });

  it('counts all addresses of an IPv6 network as one', async () => {
    const enter = signsIn(new Patience());
    // The addresses differ only in their last group, from `::0` to `::1387`, so they share one
    // /56.
    const attempts = await times(5000, (at) => enter(`guessed${at}`, `${at}`, `2001:db8:0:7::${at.toString(16)}`, 0));
    expect(counted(attempts, 'wrong')).toBeLessThan(100);
  });
});

// A /56 keeps the first 56 bits, so the 7 in the fourth group becomes 0. An IPv4 address mapped
// into IPv6 counts as the plain one, and a zone such as `%eth0` is dropped.
it.each([
  ['203.0.113.7', '203.0.113.7'],
  ['::ffff:203.0.113.7', '203.0.113.7'],
  ['2001:db8::1', '2001:db8:0:0::/56'],
  ['2001:0DB8:0:7:1:2:3:4', '2001:db8:0:0::/56'],
  ['fe80::1%eth0', 'fe80:0:0:0::/56'],
  ['::1', '0:0:0:0::/56'],
])('knows the network of %s', (address, network) => {
  expect(networkOf(address)).toBe(network);
});
