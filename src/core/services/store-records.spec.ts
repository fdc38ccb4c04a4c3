/*
 * Checks what the services for contacts, notes, groups and custom models put into records and ask
 * of the server. A single FakeBackend is shared by the tests: it is started before each one and
 * stopped after it, and its answers are keyed by method and path. A test therefore sets the
 * answers first, then calls a service, then looks at the result or at the recorded calls. The
 * session's user matters throughout, as new records and registered models belong to him.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';
import { ContactsService } from './contacts.service';
import { CustomModelsService } from './custom-models.service';
import { GroupsService } from './groups.service';
import { NotesService } from './notes.service';

describe('records around a store', () => {
  const backend = new FakeBackend();
  const user = { _id: 'me', username: 'me' };

  beforeEach(() => {
    backend.start();
    TestBed.inject(SessionService).user = user;
  });
  afterEach(() => backend.stop());

  it('belong to the store that they are created in, and to who creates them', () => {
    const [contacts, notes] = [TestBed.inject(ContactsService), TestBed.inject(NotesService)];
    expect(contacts.getContactBeforeCreateFn('lyon')({})).toEqual({ locationRef: 'lyon', ownerRef: 'me' });
    // 'all' is EVERY_STORE, the choice of no particular store, so the contact gets an owner but no
    // locationRef.
    expect(contacts.getContactBeforeCreateFn('all')({})).toEqual({ ownerRef: 'me' });
    const note = notes.getNoteBeforeCreateFn('lyon')({});
    expect(note).toEqual({ notableRef: 'lyon', notableType: 'locations', ownerRef: 'me', owner: user });
    expect([contacts.getContactFilters(null), notes.getNoteFilters('')]).toEqual([null, null]);
  });

  it('make up what somebody looks after, of which nothing is lost when a part changes', async () => {
    const groups = TestBed.inject(GroupsService);
    // The record names two stores in locationsRef but carries only 'a' in full. A service that
    // rebuilt the references from `locations` would lose 'b'.
    const known = { _id: 'f', userRef: 'ana', locations: [{ _id: 'a' }], locationsRef: ['a', 'b'] };
    const answers = { 'GET geofilters': [known], 'PATCH geofilters/f': ({ body }: { body: unknown }) => body };
    backend.answers = { ...answers, 'POST geofilters/query': [known], 'PUT geofilters': answers['PATCH geofilters/f'] };
    const sent = () => backend.calls.at(-1)?.body as Record<string, unknown>;
    const ana = { _id: 'ana' } as EntityBase;
    await firstValueFrom(groups.addGeofilterLocations(ana, [{ _id: 'c' } as EntityBase]));
    expect(sent()['locationsRef']).toEqual(['a', 'b', 'c']);
    // The backend answers with the same known record again, without the 'c' added above. Taking
    // 'a' from ['a', 'b'] thus leaves ['b'].
    await firstValueFrom(groups.removeGeofilterLocations(ana, [{ _id: 'a' } as EntityBase]));
    expect(sent()['locationsRef']).toEqual(['b']);
    // Ana already has a geofilter, so the new store is merged into it: 'd' comes first, then the
    // known 'a' and 'b'.
    await firstValueFrom(groups.addGeofilter({ userRef: 'ana', locations: [{ _id: 'd' }] }));
    expect(sent()['locationsRef']).toEqual(['d', 'a', 'b']);
    backend.answers = { 'GET geofilters': [], 'POST geofilters/query': [] };
    backend.calls.length = 0;
    // Without a geofilter there is nothing to remove from: the answer is null, and the single call
    // is the lookup, with no write after it.
    expect(await firstValueFrom(groups.removeGeofilterLocations(ana, []))).toBeNull();
    expect(backend.calls).toHaveLength(1);
  });

  it('may be of kinds that the tenant has defined, which are known without a network and forgotten with the user', async () => {
    const lease = {
      _id: 'd1',
      name: 'lease',
      title: 'Lease',
      isExtended: true,
      extends: 'Location',
      showAsExtraInformationTabs: true,
      slides: [{ title: 'Lease', items: [{ name: 'rent', type: 'number' }] }],
    };
    // A tenant's definition may carry a name such as 'user', but must not become the model of that
    // collection.
    const impostor = { _id: 'd2', name: 'user', slides: [] };
    const service = TestBed.inject(CustomModelsService);
    backend.answers = { 'GET custommodels': [lease, impostor], 'POST custommodels/query': [lease, impostor] };
    await service.registerModelsForClient();
    expect(service.getByExtended('Location').map(({ name }) => name)).toEqual(['lease']);
    expect(ModelRegistry.getModelByCollectionName('lease')?.formFields[0]).toMatchObject({ name: 'rent' });
    expect(ModelRegistry.getModelByCollectionName('user')?.isCustom).toBeFalsy();
    // Offline, the next user's kinds can't be fetched. Those of the former user must go all the
    // same.
    backend.offline();
    TestBed.inject(SessionService).userId = 'somebody else';
    await service.registerModelsForClient();
    expect([service.getAll(), ModelRegistry.getModelByCollectionName('lease')]).toEqual([[], undefined]);
  });

  it('of which those asked for ahead serve the user who asked, and nobody else', async () => {
    const service = TestBed.inject(CustomModelsService);
    backend.answers = { 'GET custommodels': [], 'POST custommodels/query': [] };
    const asked = () => backend.names().filter((name) => name.includes('custommodels')).length;
    const before = asked();
    service.registerModelsAhead();
    await service.registerModelsForClient();
    expect(asked() - before).toBe(1);
    // This request, the second, is made for 'me'. The user changes before it is used, so
    // registering asks a third time.
    service.registerModelsAhead();
    TestBed.inject(SessionService).userId = 'somebody else';
    await service.registerModelsForClient();
    expect(asked() - before).toBe(3);
  });
});
