/*
 * Checks some small services through Angular's injector, against one fake backend that is started
 * before each test and stopped after it. A test sets answers by method and path, or replaces a
 * member of an injected service, and then calls the service under test. Within a test TestBed
 * hands out the same instance again, so a replaced member also reaches the services that depend on
 * it.
 */
import { TestBed } from '@angular/core/testing';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { firstValueFrom } from 'rxjs';
import { BackupService } from './backup.service';
import { ConfigService } from './config.service';
import { CoreConfigService } from './core-config.service';
import { DemoService } from './demo.service';
import { ErrorHandlerService } from './error-handler.service';
import { LogService } from './log.service';
import { VersionService } from './version.service';

const backend = new FakeBackend();
beforeEach(() => void backend.start());
afterEach(() => backend.stop());

describe('VersionService', () => {
  const versions = (own = '3.10.1'): VersionService => {
    TestBed.inject(CoreConfigService).getAppVersion = () => own;
    return TestBed.inject(VersionService);
  };

  it.each<[unknown, boolean]>([
    ['3.9.9', true],
    ['3.10.1', true],
    ['3.11', false],
    ['3.10.1.1', false],
    ['3.10', true],
    [null, true],
    [{}, true],
  ])('takes 3.10.1 for as new as %j: %s', (other, isHigher) => {
    expect(versions().isCurrentVersionHigherThan(other)).toBe(isHigher);
  });

  it('names the server that is not for production, and never fails to answer', async () => {
    vi.spyOn(TestBed.inject(ConfigService), 'serverName', 'get').mockReturnValue('Sandbox');
    expect([versions().get(), versions().get(true)]).toEqual(['3.10.1', '3.10.1 - SANDBOX']);
    backend.answers = { 'GET businesslogic/getLatestVersion': refusal(500) };
    // firstValueFrom would reject if the stream failed, so the refusal has to come out as a value.
    expect(await firstValueFrom(versions().getLatestVersion())).toMatchObject({ status: 500 });
  });
});

describe('ErrorHandlerService', () => {
  it.each([
    ['Loading chunk 17 failed', false],
    ["Cannot read properties of null (reading 'disconnect')", false],
    ['Uncaught (in promise): OK', false],
    ['The shelf is empty', true],
  ])('listens to "%s": %s', (message, isHeard) => {
    const error = vi.fn();
    TestBed.inject(LogService).error = error;
    // The cause has the same text in each case, so only the outer message can decide whether it is
    // logged.
    const cause = new Error('Deep inside');
    TestBed.inject(ErrorHandlerService).handleError(Object.assign(new Error(message), { originalError: { error: cause } }));
    expect(error.mock.calls).toEqual(isHeard ? [[cause]] : []);
  });
});

describe('administration', () => {
  it('lists backups by the time in their names, the latest first', async () => {
    // The older backup comes first here, so the order has to be turned.
    backend.answers = {
      'POST AdminDashboard/listBackup': ['a_my_shop_2026-03-01T093000.000Z.tgz', 'a_my_shop_2026-03-02T093000.000Z.tgz'],
    };
    const items = await firstValueFrom(TestBed.inject(BackupService).getAll());
    expect(items.map(({ _id }) => _id)).toEqual(['a_my_shop_2026-03-02T093000.000Z.tgz', 'a_my_shop_2026-03-01T093000.000Z.tgz']);
    expect(items[0]).toMatchObject({ company: 'my_shop', badge: expect.stringMatching(/2026/) });
  });

  it('follows the work on a demo tenant to its end, through questions that fail', async () => {
    vi.useFakeTimers();
    // Each question takes the next answer: 0.5 is emitted as 50, the refusal emits nothing, and 1
    // ends the work with 100.
    const answers = [{ progress: 0.5 }, refusal(500), { progress: 1, data: { output: { data: 'done', errors: [] } } }];
    backend.answers = {
      'POST demoManagement/deleteTenant': { _id: 'job' },
      'GET public/jobs/job': () => answers.shift(),
    };
    const emit = vi.fn();
    const result = TestBed.inject(DemoService).clearData('tenant', { emit });
    await vi.advanceTimersByTimeAsync(3000);
    vi.useRealTimers();
    expect(await result).toEqual({ data: 'done', errors: [] });
    expect(emit.mock.calls).toEqual([[50], [100]]);
  });
});
