/*
 * Checks that saving an app in the creator carries a renamed dataset choice into the tile filters,
 * for a tile the backend already holds and for one just added. The dataset is registered twice:
 * before the page is created, so that the page remembers the old choice, and again once the app is
 * set, so that onSave finds a difference. The fake backend answers the read and lays the patch
 * over the stored app. The author's own edit of the page text has to survive the merge.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { CustomModelsService } from '@core/services/custom-models.service';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { DialogService } from '@core/ui/dialog.service';
import type { CustomApp } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { FEATURES } from '@shell/utils/feature';
import { AppStore } from './app-store';
import { AppCreatorPageComponent } from './creator.page';

/**
 * The dataset id "works" and the field name "state" have to match those in datasetWith, because
 * they link the filter to the choice that is renamed.
 */
const tile = (_id: string, choice: string) => ({
  _id,
  type: 'dataset',
  customModel: { _id: 'works' },
  filters: [{ fieldname: 'state', values: [choice] }],
});
const appWith = (text: string, ...tiles: object[]) =>
  ({
    _id: 'app',
    title: 'Shop',
    _lmt: '2030-01-01T00:00:00.000Z',
    pages: [{ _id: 'page', text, tiles }],
  }) as unknown as CustomApp;
const datasetWith = (choice: string) =>
  ({
    _id: 'works',
    name: 'works',
    slides: [{ items: [{ name: 'state', type: 'selectbuttons', values: [choice, 'Done'] }] }],
  }) as unknown as CustomModel;

it('Tiles get the new words of a choice that was renamed while their app was open, stored and new ones', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([]), { provide: FEATURES, useValue: [] }] });
  // With an empty template and no imports the class runs alone, without its child components.
  TestBed.overrideComponent(AppCreatorPageComponent, { set: { template: '', imports: [], styleUrl: undefined } });
  // The backend has renamed the choice in the stored tile, without a new date.
  const now = appWith('Goods', tile('stored', 'To do'));
  const backend = new FakeBackend().start({
    'GET customapps/app': now,
    'PATCH customapps/app': ({ body }: { body: object }) => ({ ...now, ...body }),
  });
  TestBed.inject(AppStore).announce = () => Promise.resolve();
  Object.assign(TestBed.inject(DialogService), { createToast: async () => undefined });
  const datasets = TestBed.inject(CustomModelsService);
  await datasets.registerModelForClient(datasetWith('Open'));
  const page = TestBed.createComponent(AppCreatorPageComponent).componentInstance as unknown as {
    app: { set(app: CustomApp): void; (): CustomApp };
    stored: CustomApp;
    onSave(): Promise<boolean>;
  };
  // The base of the merge still says "Open", while the backend already answers "To do" for the
  // same tile.
  page.stored = appWith('Goods', tile('stored', 'Open'));
  page.app.set(appWith('All goods', tile('stored', 'Open'), tile('new', 'Open')));
  await datasets.registerModelForClient(datasetWith('To do'));
  expect(await page.onSave()).toBe(true);
  expect(page.app()).toEqual(appWith('All goods', tile('stored', 'To do'), tile('new', 'To do')));
  backend.stop();
});
