/*
 * Runs the app store on a stub broker that has only the methods each test needs, so nothing goes
 * over the network. Both tests check what remains after something went wrong: a failed upload that
 * is tried again, and a clean-up asked for an app that is stored after all. The stubs record their
 * calls in arrays, which the expectations compare in order.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { CustomApp } from '@models/custom-app.model';
import { UtilsService } from '@shell/utils/utils.service';
import { of } from 'rxjs';
import { AppStore, NotSent } from './app-store';

const provide = (service: object, useValue: object) => ({ provide: service, useValue });

function storeWith(broker: object): AppStore {
  TestBed.configureTestingModule({
    providers: [provide(BrokerService, broker), provide(AuthenticationService, {}), provide(UtilsService, {})],
  });
  return TestBed.inject(AppStore);
}

it('names the tiles whose pictures did not arrive, and sends only these again', async () => {
  let isOffline = true;
  const sent: string[] = [];
  const uploadData = async (file: File): Promise<string> => {
    // Throws before the name is recorded, so `sent` lists successful uploads only.
    if (isOffline && file.name === 'b.png') throw new Error('no network');
    sent.push(file.name);
    return `https://files.example/${file.name}`;
  };
  const store = storeWith({ uploadData });
  const tile = (title: string, name: string) => ({ _id: title, type: 'page', title, photo: new File(['x'], name) });
  const app = { _id: 'app', pages: [{ _id: 'page', tiles: [tile('Goods', 'a.png'), tile('Window', 'b.png')] }] };
  const send = () => store.sendPictures(app as unknown as CustomApp);
  const failure = await send().catch((error: unknown) => error);
  expect(failure).toBeInstanceOf(NotSent);
  expect((failure as NotSent).titles).toEqual(['Window']);
  isOffline = false;
  await send();
  // The first picture stands here once although both runs got the same app: after the first run
  // its tile held an address instead of a file.
  expect(sent).toEqual(['a.png', 'b.png']);
  expect(app.pages[0].tiles[1].photo).toBe('https://files.example/b.png');
});

it('keeps the forms and datasets of an app that turns out to be stored', async () => {
  const deleted: unknown[] = [];
  // Only 'stored' is found, and only under 'customapps'. For 'never' both lookups of discard give
  // null, so the deletions follow.
  const store = storeWith({
    getById: (name: string, _id: string) => of(name === 'customapps' && _id === 'stored' ? { _id } : null),
    deleteAll: (name: string, { where }: { where: object }) => of(deleted.push([name, where])),
  });
  for (const _id of ['stored', 'never']) await store.discard({ _id } as CustomApp);
  const where = { customAppRef: 'never' };
  expect(deleted).toEqual([
    ['customforms', where],
    ['custommodels', where],
  ]);
});
