/*
 * Runs DatabaseFlows against a fake clock and a `Device` that plays dialog and broker, and reads
 * from its records what was said and which downloads began. `start` calls `syncDatabase` without
 * force, so the stored dates decide whether a download is offered.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ToastOptions } from '@design-system/foundation/overlays/overlay-options';
import { of } from 'rxjs';
import { DatabaseFlows } from './database.flows';
import { TranslationFlows } from './translation.flows';

const HOUR = 3_600_000;

/** Plays the user, who answers the question, and records what happens then. */
class Device {
  answer: 'SYNCNOW' | 'NOTNOW' = 'SYNCNOW';
  isBroken = false;
  hasFiles = true;
  readonly said: string[] = [];
  /** The time since which each download asked for changes; null for a whole download. */
  readonly downloads: (string | null)[] = [];

  readonly dialog = {
    // Declining means that no handler is called, which leaves the answer in the flow at its
    // initial false.
    toast: async ({ message = '', extraButtons = [] }: ToastOptions) => {
      this.said.push(message);
      const toast = { dismiss: () => Promise.resolve() } as never;
      if (this.answer === 'SYNCNOW') extraButtons[0]?.handler?.(undefined, toast);
      return null;
    },
    // Dismissed at once and without `data`, so the offer to try again after a failure is not taken
    // up.
    createToast: async ({ message = '' }: ToastOptions) => {
      this.said.push(message);
      return { dismiss: () => Promise.resolve(), onDidDismiss: () => Promise.resolve({}) };
    },
  };
  readonly broker = {
    getAll: () => of([]),
    keepSyncedFiles: () => Promise.resolve(this.hasFiles),
    // Records the start before it fails, so a broken download is listed while a declined one is
    // not.
    syncDatabase: async (since: string | null) => {
      this.downloads.push(since);
      if (this.isBroken) throw new Error('No network');
    },
  };
}

let device: Device;
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-01T08:00:00Z') });
  device = new Device();
  TestBed.configureTestingModule({
    providers: [
      { provide: DialogService, useValue: device.dialog },
      { provide: BrokerService, useValue: device.broker },
      { provide: TranslationFlows, useValue: { syncTranslations: () => Promise.resolve() } },
    ],
  });
  // The stored dates count for one user, so a new id keeps a test from inheriting those of the
  // test before.
  TestBed.inject(SessionService).userId = crypto.randomUUID();
  TestBed.inject(LogService).error = () => undefined;
});
afterEach(() => {
  vi.useRealTimers();
  TestBed.inject(SessionService).clear();
});

const start = () => TestBed.inject(DatabaseFlows).syncDatabase();

it('Offers a download at the first start, and again after ten days', async () => {
  const asked = [];
  // The ages at the four starts are 0, 1, 239 and 241 hours. The limit is 240, so the last one
  // asks again, for changes since the first download began.
  for (const hours of [0, 1, 238, 2]) {
    vi.advanceTimersByTime(hours * HOUR);
    await start();
    asked.push(device.downloads.length);
  }
  expect(asked).toEqual([1, 1, 1, 2]);
  expect(device.downloads).toEqual([null, '2026-03-01T08:00:00.000Z']);
});

// Declining renews `asked` but not `downloaded`, and a failure leaves `downloaded` alone, too. So
// the third and fourth starts both ask for changes since the first.
it('Loses no changes when a download was refused or broke off', async () => {
  await start();
  device.answer = 'NOTNOW';
  vi.advanceTimersByTime(241 * HOUR);
  await start();
  device.answer = 'SYNCNOW';
  device.isBroken = true;
  vi.advanceTimersByTime(241 * HOUR);
  await start();
  device.isBroken = false;
  vi.advanceTimersByTime(241 * HOUR);
  await start();
  const first = '2026-03-01T08:00:00.000Z';
  expect(device.downloads).toEqual([null, first, first]);
  expect(device.said).toContain('SYNCFAILED');
});

it('Says that all is here once the pictures are, too', async () => {
  device.hasFiles = false;
  await start();
  // `finish` runs one second after the download; as files are missing, it says nothing and the
  // copy stays unfinished.
  await vi.advanceTimersByTimeAsync(2000);
  expect(device.said).not.toContain('SYNCED');
  await start();
  device.hasFiles = true;
  for (let starts = 0; starts < 2; starts++) {
    await start();
    // `syncDatabase` does not wait for `finish`, so its pending promises are let through here. The
    // second round adds no message because the copy is then marked as finished.
    await vi.advanceTimersByTimeAsync(0);
    expect(device.said.filter((message) => message === 'SYNCED')).toHaveLength(1);
  }
});

it('Asks once at a time, and whoever comes next or works in another store now from the start', async () => {
  // The second call finds `isSyncingDatabase` set and returns without asking.
  await Promise.all([start(), start()]);
  expect(device.downloads).toHaveLength(1);
  const session = TestBed.inject(SessionService);
  session.userId = crypto.randomUUID();
  await start();
  // Groups are part of `reader`, as is the user id. When it changes, the known dates no longer
  // apply: a download is due at once and begins from null.
  session.groups = ['another store'];
  await start();
  expect(device.downloads).toEqual([null, null, null]);
});
