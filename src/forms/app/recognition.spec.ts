/*
 * Runs `Recognition` with a stubbed upload and analysis and looks at the answer that it finally
 * writes into the form. The analysed photos are the same in both tests; what differs is the list
 * that the form holds once the results are there. This shows how results are matched to photos by
 * their former place, and when the figures for all photos together are kept.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { ErrorHandlerService } from '@core/services/error-handler.service';
import { DialogService } from '@core/ui/dialog.service';
import { AlgorithmsService } from '@media/vision/algorithms.service';
import { Recognition } from './recognition';

/**
 * The algorithm has no `offline`, so the photos take the way through upload and queue without a
 * dialog, and no `stitch`, so the markups are stored as `drawings`.
 */
const field = { name: 'shelf', type: 'multiphotos', imageRecognitionAlgorithm: { _id: 'shelf' } } as never;

/** Starts the recognition of three photos. `now` are the photos that the answer has when the results arrive. */
async function recognise(now: string[]) {
  const results = { count: 7, markup_image: ['on a', 'on b', 'on c'] };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: BrokerService,
        useValue: { prepareUpload: (file: string) => file, upload: async ({ file }: { file: string }) => `https://${file}` },
      },
      { provide: AlgorithmsService, useValue: { processQueue: async () => ({ results, price_results: { a: 1 } }) } },
      ...[DialogService, ErrorHandlerService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  const forceFieldUpdate = vi.fn();
  const form = {
    answers: { valueOf: () => now },
    forceFieldUpdate,
    onPhotoUploadingComplete: vi.fn(),
    onPhotoUploadingProgressUpdate: vi.fn(),
  };
  await TestBed.inject(Recognition).recognise(form as never, { field, value: ['a', 'b', 'c'] });
  // The second argument of the last update is the new answer.
  return forceFieldUpdate.mock.lastCall?.[1] as unknown;
}

it('Each photo gets what was found on it, and all together what was counted', async () => {
  expect(await recognise(['a', 'b', 'c'])).toMatchObject({
    value: ['https://a', 'https://b', 'https://c'],
    extraData: { 0: { drawings: 'on a' }, 1: { drawings: 'on b' }, 2: { drawings: 'on c' } },
    imageRecognitionResults: { count: 7 },
    priceRecognitionResults: { a: 1 },
  });
});

it('A photo that was deleted meanwhile stays away, and what was counted with it does not count', async () => {
  // The photos now have the former places 2, -1 and 1. The -1 makes the set incomplete although
  // there are still three photos, so `count` and the prices are dropped. The new photo keeps its
  // value and gets no entry in `extraData`, which is why key 1 is absent.
  expect(await recognise(['c', 'new', 'b'])).toEqual({
    value: ['https://c', 'new', 'https://b'],
    extraData: { 0: { drawings: 'on c', stitchMode: false }, 2: { drawings: 'on b', stitchMode: false } },
    imageRecognitionResults: { markup_image: ['on c', undefined, 'on b'] },
    priceRecognitionResults: null,
  });
});
