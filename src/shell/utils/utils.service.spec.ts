/*
 * Checks `UtilsService` through small feature tables provided as `FEATURES`: flows that load with
 * a call, lookups in tables that grow later, and named states. `GreetingFlows` comes from the same
 * injector as the service, so what it emits reaches the test's subscriber. Each test calls `start`
 * first, because the test module must be configured before anything is injected from it.
 */
import { Injectable, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FEATURES, type Feature } from './feature';
import { flowsOf } from './flows';
import { AskToReload } from './ask-to-reload';
import { UtilsService } from './utils.service';

@Injectable({ providedIn: 'root' })
class GreetingFlows {
  private readonly utils = inject(UtilsService);

  greet(name: string): string {
    this.utils.loading$.emit(true);
    return `Hello ${name}`;
  }
}

/**
 * Types only, so that `utils.greet` compiles; `defineFlows` puts the method itself on the service.
 */
declare module './flows' {
  interface Flows {
    greet(name: string): Promise<string>;
  }
}

describe('UtilsService', () => {
  // The rest parameter gives each test its own array, which `addFeatures` extends in place.
  const start = (...features: Feature[]) => {
    TestBed.configureTestingModule({ providers: [{ provide: FEATURES, useValue: features }] });
    return TestBed.inject(UtilsService);
  };

  it('loads the class of a flow with its first call, and again when that failed', async () => {
    const offline = new Error('offline');
    // The first failure goes to the call through `unasked`, the second to the call on the service
    // itself. The third call gets the class, as the service does not remember a failed load.
    const load = vi.fn().mockRejectedValueOnce(offline).mockRejectedValueOnce(offline).mockResolvedValue(GreetingFlows);
    const utils = start({ flows: flowsOf<GreetingFlows, 'greet'>(load, 'greet') });
    const tell = vi.spyOn(TestBed.inject(AskToReload), 'ask').mockResolvedValue();
    const loading: boolean[] = [];
    utils.loading$.subscribe((isLoading) => loading.push(isLoading));
    expect(load).not.toHaveBeenCalled();
    await expect(utils.unasked.greet('Ida')).rejects.toThrow('offline');
    expect(tell).not.toHaveBeenCalled();
    await expect(utils.greet('Ida')).rejects.toThrow('offline');
    expect(tell).toHaveBeenCalledOnce();
    expect(await utils.greet('Ida')).toBe('Hello Ida');
    // One entry, as the two failed calls did not get as far as `greet`.
    expect(loading).toEqual([true]);
  });

  it('answers elements and opens records by the tables of the features, also of those that come later', async () => {
    const utils = start({ hostRequests: { twice: (_, { number }: { number: number }) => 2 * number } });
    const opened = vi.fn((_: UtilsService, id: string) => `detail of ${id}`);
    expect(await utils.showEntityDetailById('Missions', 'm1')).toBeUndefined();
    utils.addFeatures([{ recordOpeners: { missions: { openById: opened } } }]);
    expect(await utils.showEntityDetailById('Missions', 'm1')).toBe('detail of m1');
    // This opener has `openById` but no `open`, so nothing is called.
    expect(await utils.showEntityDetail('missions', { _id: 'm1' })).toBeUndefined();
    expect(await utils.getAsyncExtraData({ type: 'twice', params: { number: 4 } })).toBe(8);
    expect(await utils.getAsyncExtraData({ type: 'unknown' })).toBeUndefined();
  });

  it('keeps named states that change by their functions only', async () => {
    const utils = start();
    const add = (state: { sum?: number }, number: number) => ({ sum: (state.sum ?? 0) + number });
    const { notifier } = utils.registerState('count', 'add', add);
    const seen: unknown[] = [];
    notifier.subscribe((state) => seen.push(state));
    await utils.updateState('count', { name: 'add', params: 2 });
    // The name is known already, so the function joins the same record: the sum stays 2, the
    // subscriber stays, and adding 3 gives 5.
    utils.registerState('count', 'reset', () => ({ sum: 0 }));
    expect(await utils.updateState('count', { name: 'add', params: 3 })).toEqual({ sum: 5 });
    await utils.updateState('count', { name: 'reset' });
    expect(seen).toEqual([{ sum: 2 }, { sum: 5 }, { sum: 0 }]);

    await expect(utils.updateState('count', { name: 'remove' })).rejects.toThrow('state fn for remove not found');
    utils.cleanState();
    expect(await utils.getState('count')).toBeUndefined();
    // The whole record is gone, so the error names the state and not the function.
    await expect(utils.updateState('count', { name: 'add' })).rejects.toThrow('state name [count] not found');
  });
});
