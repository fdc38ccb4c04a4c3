/*
 * Runs the real `WikitudeService` against a fake backend that answers by method and path, and
 * judges it by its results and by the names of the requests it made. Learning pauses on timers
 * between questions, so work goes through `done`, which moves the fake clock until the work has
 * settled.
 */
import { TestBed } from '@angular/core/testing';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { type Experience, type Model, WikitudeService } from './wikitude.service';

const COLLECTION = 'external/cloudrecognition/targetCollection';

describe('Keeping products and the service that learns them in step', () => {
  let backend: FakeBackend;
  let set: Experience;
  beforeEach(() => {
    vi.useFakeTimers();
    set = { _id: 'set', name: 'Jars', mode: 'image' };
    // Reading the set gives a copy, while PATCH writes into `set` itself. A saved `tcId` thus
    // shows up in the next read, but not in copies taken before.
    backend = new FakeBackend().start({
      'GET arexperience/set': () => ({ ...set }),
      'PATCH arexperience/set': ({ body }: Call) => Object.assign(set, body),
      'PATCH armodel/jam': ({ body }: Call) => body,
      'PATCH armodel/honey': ({ body }: Call) => body,
      [`POST ${COLLECTION}`]: { id: 'made' },
      [`POST ${COLLECTION}/made/targets`]: { generationId: 'work' },
      [`GET ${COLLECTION}/made/generation/targets/work`]: { status: 'COMPLETED', payload: [{ target: { id: 'target' } }] },
      [`DELETE ${COLLECTION}/made/target/target`]: {},
    });
  });
  afterEach(() => {
    vi.useRealTimers();
    backend.stop();
  });

  async function learn(...models: Model[]) {
    const wikitude = TestBed.inject(WikitudeService);
    return done(Promise.all(models.map((model) => wikitude.updateModel(model, { emit: () => undefined }))));
  }

  async function done<Answer>(work: Promise<Answer>): Promise<Answer> {
    let isDone = false;
    const ended = work.finally(() => (isDone = true));
    // Small steps, as the end isn't known beforehand; one pause of two seconds takes twenty of
    // them.
    while (!isDone) await vi.advanceTimersByTimeAsync(100);
    return ended;
  }

  it('has one collection for a set, whoever asks for it first', async () => {
    // The set as a list has read it, before its collection was made.
    const experience = { ...set };
    const both = await learn({ _id: 'jam', experience }, { _id: 'honey', experience });
    expect(both).toMatchObject([{ targetId: 'target' }, { targetId: 'target' }]);
    // By now nothing is being made that could be shared, and `experience` still lacks its `tcId`.
    // Only reading the set again prevents a second collection.
    await learn({ _id: 'jam', experience });
    expect(backend.names().filter((name) => name === `POST ${COLLECTION}`)).toHaveLength(1);
  });

  it('makes no file for phones before it has learned what the copy of a company brings', async () => {
    backend.answers['GET armodel'] = [{ _id: 'jam', experienceRef: 'set' }];
    const file = `POST ${COLLECTION}/made/generation/wtc`;
    // No answer is set up for the file, and only the order of the requests matters here, so a
    // failure of `generate` is ignored.
    await done(
      TestBed.inject(WikitudeService)
        .generate(set, { emit: () => undefined })
        .catch(() => undefined),
    );
    expect(backend.names().filter((name) => [file, 'PATCH armodel/jam'].includes(name))).toEqual(['PATCH armodel/jam', file]);
  });

  it('forgets a product that was deleted while it was being learned', async () => {
    // The setup has no PATCH for this product. `keepTarget` takes a 404 on saving as a deletion,
    // removes the new target and resolves with nothing.
    expect(await learn({ _id: 'gone', experience: set })).toEqual([undefined]);
    expect(backend.names()).toContain(`DELETE ${COLLECTION}/made/target/target`);
  });
});
