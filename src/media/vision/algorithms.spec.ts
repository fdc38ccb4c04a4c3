/*
 * Runs processQueue against a fake backend whose channel, connection and stored records are driven
 * by hand. The cases cover each way an answer can arrive: as a message, as the id of a record, or
 * from the record after a reconnection. The last test covers a reported failure and silence.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { RequestService } from '@core/data/request.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { Subject, defer, of, throwError } from 'rxjs';
import { AlgorithmsService } from './algorithms.service';

describe('The analysis of photos', () => {
  // A Subject keeps nothing for late listeners, so a message sent before the service has joined
  // would be lost.
  const messages = new Subject<unknown>();
  const connected$ = new Subject<void>();
  // The rows that a search for the channel finds; none unless a case queues some.
  const stored = vi.fn((): unknown[] => []);
  /** The backend answers only those who listen already. */
  const post = () => defer(() => (messages.observed ? of({}) : throwError(() => new Error('Nobody listens'))));
  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        { provide: RealtimeService, useValue: { join: () => messages, connected$ } },
        { provide: RequestService, useValue: { post } },
        {
          provide: BrokerService,
          useValue: { getAll: () => of(stored()), getById: (_: string, id: string) => of({ results: { id } }) },
        },
        { provide: SessionService, useValue: {} },
      ],
    });
  });

  const ask = () => TestBed.inject(AlgorithmsService).processQueue('shelf.jpg', { _id: 'shelf' }, undefined, 'aisle');

  // In the third case the first reconnection finds no row, which must not end the wait; the second
  // finds the result.
  it.each<[string, () => unknown, object]>([
    [
      'the message',
      () => messages.next({ results: { gaps: 2, price_results: { a: 1 } } }),
      { results: { gaps: 2 }, price_results: { a: 1 } },
    ],
    ['the record that it names', () => messages.next('r1'), { results: { id: 'r1' }, price_results: {} }],
    [
      'the record of what was said while the connection was down',
      () => (
        stored.mockReturnValueOnce([]).mockReturnValueOnce([{ results: { gaps: 3 } }]),
        connected$.next(),
        connected$.next()
      ),
      { results: { gaps: 3 }, price_results: {} },
    ],
  ])('takes its result from %s', async (_, answer, expected) => {
    const result = ask();
    // Can follow without an await, because processQueue subscribes to the channel before it first
    // pauses.
    answer();
    expect(await result).toEqual(expected);
    // The channel must be left once the answer is there.
    expect(messages.observed).toBe(false);
  });

  it('fails with what the backend says, and when nobody answers', async () => {
    // Has to come before the call, so that the service's timer runs on the fake clock.
    vi.useFakeTimers();
    const refused = ask();
    messages.next({ error: 'blurred' });
    await expect(refused).rejects.toThrow('blurred');
    // The expectation is attached before the clock moves, so the rejection is already handled when
    // it comes.
    const forgotten = expect(ask()).rejects.toThrow('too long');
    // As long as the service's own limit. The search then finds no row, and the default error is
    // thrown.
    await vi.advanceTimersByTimeAsync(600_000);
    await forgotten;
    vi.useRealTimers();
  });
});
