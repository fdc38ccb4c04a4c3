/*
 * Follows the notes on one photo as store and office change them in turn, and reads them back
 * after each change as a viewer would. The steps build on each other through `answers`:
 * `storeExtraData` writes into that object, while `withPhotoNotes` returns the answers to go on
 * with. Their order therefore matters.
 */
import { TestBed } from '@angular/core/testing';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { FormFieldType } from '@helpers/field-types';
import type { FormData } from '@forms/engine/form-options';
import { getExtraData, storeExtraData } from '@forms/engine/photo-answers';
import { withPhotoNotes } from '@forms/rules/photo-notes';
import { notesOf, type SlideMediaItem } from '@media/slides/slide-item';
import type { FormField } from '@models/form-field';

const field = (type: FormFieldType) => ({ name: 'shelf', type }) as FormField;
const notes = (author: string) => ({ drawings: `${author}.png`, annotations: [{ type: 'dot' as const, text: author }] });
type Extra = Record<string, unknown>;
/**
 * What is sent to wipe a photo: no drawing and an empty list of annotations.
 */
const NONE = { drawings: null, annotations: [] };

// In the second case the photo is the second of two, so its notes lie under the key 1.
it.each([
  [FormFieldType.photo, 'a.jpg', (made: Extra): Extra => made],
  [FormFieldType.multiphotos, ['b.jpg', 'a.jpg'], (made: Extra): Extra => ({ 1: made })],
])('What stands on a photo of "%s" is there for whoever opens it next', (type, value, place) => {
  const form = field(type);
  let answers: FormData = { shelf: { value } };
  const seen = () => {
    const photos = TestBed.inject(MissiondatasService).extractPhotos([form], answers);
    return notesOf(photos.find((photo) => photo.value === 'a.jpg') as object as SlideMediaItem);
  };
  // The index 1 is passed for the single photo too, where it must make no difference.
  const head = (made: object) => withPhotoNotes(answers, { name: 'shelf', multiIndex: 1, ...made });

  storeExtraData(form, place(notes('store')), answers, '.value');
  expect(seen()).toEqual(notes('store'));
  answers = head(notes('office'));
  expect(seen()).toEqual(notes('office'));
  // The store opens the form again, and draws something new.
  expect(getExtraData(form, answers, answers)).toMatchObject(place(notes('office')));
  storeExtraData(form, place(notes('again')), answers, '.value');
  expect(seen()).toEqual(notes('again'));
  answers = head(NONE);
  // Null and undefined both count as no drawing.
  expect(seen().drawings ?? null).toBeNull();
  expect(seen().annotations).toEqual([]);
});
