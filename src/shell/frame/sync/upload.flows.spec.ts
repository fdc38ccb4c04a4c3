/*
 * Runs UploadFlows with a fake dialog, broker and features that write what happens, in order, into
 * one shared list, so a test can compare the whole course of an upload. Progress toasts are only
 * counted, as they must all be closed in the end. `start` resets this state and configures the
 * injector, so it has to come before a test replaces the `send` of a feature.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { changeLost$, goesOn, writtenLate$ } from '@core/data/offline/unsent-changes';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ToastOptions } from '@design-system/foundation/overlays/overlay-options';
import { take } from 'rxjs';
import { FEATURES } from '../../utils/feature';
import { UtilsService } from '../../utils/utils.service';
import type { UnsentWork } from '../frame-hooks';
import { UploadFlows } from './upload.flows';

let steps: string[];
let open: number;
/**
 * The last toast created. The upload changes this same object later, which lets a test see its
 * backdrop and buttons.
 */
let toast: Partial<ToastOptions>;

const work = (message: string, position: number, isForUser = true): { frame: { unsentWork: UnsentWork } } => ({
  frame: {
    unsentWork: {
      message,
      position,
      isForUser: () => isForUser,
      count: () => Promise.resolve(1),
      send: () => Promise.resolve(steps.push(message)),
    },
  },
});

function start({ waiting = 1, isBroken = false, answer = true }): UploadFlows {
  steps = [];
  open = 0;
  const dialog = {
    confirm: () => Promise.resolve(answer),
    createToast: ({ message = '', progressEvent }: ToastOptions) => {
      // Only progress toasts carry a `progressEvent`. Plain messages go into the steps, so their
      // place among the uploads is checked too.
      if (!progressEvent) steps.push(message);
      else open++;
      return Promise.resolve((toast = { dismiss: () => Promise.resolve(void open--) } as object));
    },
  };
  const broker = {
    uploadDatabaseOrGetCount: () => Promise.resolve(waiting),
    uploadDatabase: () => (isBroken ? Promise.reject(new Error('No network')) : Promise.resolve(steps.push('records'))),
  };
  // The features are listed against their positions, so courses before missions in the steps
  // proves the sorting. The one with position 0 would come first, but is not for this user and
  // must never appear.
  const features = waiting ? [work('missions', 2), work('courses', 1), work('others', 0, false)] : [];
  TestBed.configureTestingModule({
    providers: [
      { provide: DialogService, useValue: dialog },
      { provide: BrokerService, useValue: broker },
      { provide: EventTrackingService, useValue: { trackEvent: () => undefined, events: {} } },
      { provide: FEATURES, useValue: features },
    ],
  });
  TestBed.inject(LogService).error = () => undefined;
  TestBed.inject(UtilsService).databaseUploaded$.subscribe(() => steps.push('told'));
  return TestBed.inject(UploadFlows);
}

it('Sends the records, then what features keep, in their order', async () => {
  const flows = start({});
  // One from the broker and one from each of the two features for this user: 1 + 1 + 1.
  expect(await flows.getOfflineEntitiesCount()).toBe(3);
  // The second call gets the promise of the running upload, so each step appears once.
  await Promise.all([flows.uploadDatabase(), flows.uploadDatabase()]);
  expect(steps).toEqual(['records', 'courses', 'missions', 'told']);
  expect(open).toBe(0);
});

it.each([
  ['what was written on the device meanwhile', () => writtenLate$],
  ['what was written while the network was gone', () => TestBed.inject(NetworkService).connectionChange$],
])('Runs again for %s', async (_what, tellerOf) => {
  const flows = start({});
  // The signal comes while the first run still listens, which makes it start another at its end.
  // Without `take(1)` each run would cause the next, without end.
  TestBed.inject(UtilsService)
    .databaseUploaded$.pipe(take(1))
    .subscribe(() => tellerOf().next(undefined as never));
  await flows.uploadDatabase();
  const once = ['records', 'courses', 'missions', 'told'];
  // The awaited call covers the first run only. The second is started without being waited for.
  await vi.waitFor(() => expect(steps).toEqual([...once, ...once]));
});

it('Leaves nothing open after a failure, says so, and can be tried again', async () => {
  const flows = start({ isBroken: true });
  await flows.uploadDatabase();
  await flows.uploadDatabase();
  // The failing records do not keep the features from sending. As the upload has failed, 'told' is
  // missing, and the second call starts a new run because the first has cleared its promise.
  expect(steps).toEqual(['courses', 'missions', 'UPLOADFAILED', 'courses', 'missions', 'UPLOADFAILED']);
  expect(open).toBe(0);
});

it('Sends the rest when a feature is refused some of its work', async () => {
  const flows = start({});
  TestBed.inject(FEATURES)[1]!.frame!.unsentWork!.send = () => Promise.reject(new Error('Refused'));
  await flows.uploadDatabase();
  expect(steps).toEqual(['records', 'missions', 'UPLOADFAILED']);
  expect(open).toBe(0);
});

it('Sends what a broken connection has left until it arrives, without a word', async () => {
  vi.useFakeTimers();
  start({});
  // A later try is skipped unless somebody is signed in.
  TestBed.inject(SessionService).userId = 'ida';
  // The two failures are used up first, then it succeeds. The first try waits 1000 ms and the
  // pauses double to 2000 and 4000, so the sends come after about 1, 3 and 7 seconds, well within
  // the minute.
  const send = vi.fn().mockResolvedValue(undefined).mockRejectedValueOnce({ status: 0 }).mockRejectedValueOnce({ status: 503 });
  TestBed.inject(FEATURES)[1]!.frame!.unsentWork!.send = send;
  writtenLate$.next();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(send).toHaveBeenCalledTimes(3);
  expect(steps).not.toContain('UPLOADFAILED');
});

it('Says when work goes on that was too much at once, until it is sent', async () => {
  const flows = start({});
  // The `seconds` in the error make the upload keep the explanation in `goesOn`, and the toast
  // shows the same text. The next run without an error sets it back to empty.
  const cause = { status: 429, error: { error: { name: 'TooManyRequests', seconds: 1500 } } };
  const send = vi.fn().mockResolvedValue(undefined).mockRejectedValueOnce(new Error('upload error', { cause }));
  TestBed.inject(FEATURES)[1]!.frame!.unsentWork!.send = send;
  await flows.uploadDatabase();
  expect(goesOn()).toMatch(/GOESONAT|goes on from/);
  expect(steps).toEqual(['records', 'missions', goesOn()]);
  await flows.uploadDatabase();
  expect(goesOn()).toBe('');
});

it('Shows whoever asks that an upload runs already, and gives the page back when it takes long', async () => {
  vi.useFakeTimers();
  const flows = start({});
  let end = (): void => undefined;
  TestBed.inject(FEATURES)[1]!.frame!.unsentWork!.send = () => new Promise<void>((resolve) => (end = resolve));
  const leaving = flows.sendBeforeLeaving();
  await vi.advanceTimersByTimeAsync(100);
  expect(open).toBe(0);
  // The quiet upload has shown nothing so far. This call joins it instead of starting another, and
  // opens the one progress toast.
  const asked = flows.uploadDatabase();
  // This reaches the 5 seconds after which the toast gives the page back, but not the 10 seconds
  // that leaving waits at most.
  await vi.advanceTimersByTimeAsync(5000);
  expect([open, toast.showBackdrop, toast.extraButtons?.length]).toEqual([1, false, 1]);
  end();
  await vi.advanceTimersByTimeAsync(100);
  await Promise.all([leaving, asked]);
  vi.useRealTimers();
  expect(open).toBe(0);
});

it('Says that a change is lost when its record is', async () => {
  const flows = start({});
  // The signal comes in the middle of the upload but is only remembered. The message follows at
  // the end, after the others are told.
  TestBed.inject(FEATURES)[1]!.frame!.unsentWork!.send = () => Promise.resolve(changeLost$.next());
  await flows.uploadDatabase();
  expect(steps).toEqual(['records', 'missions', 'told', 'CHANGELOST']);
});

it('Says nothing when nothing waits, and sends nothing that the user keeps back', async () => {
  await start({ waiting: 0 }).uploadDatabase(true);
  expect(steps).toEqual([]);
  // `start` configures the injector again, which is not possible once services have been created
  // from it.
  TestBed.resetTestingModule();
  await start({ answer: false }).uploadDatabase(true);
  expect(steps).toEqual([]);
});
