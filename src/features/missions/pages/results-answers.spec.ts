/*
 * Checks that the results of a mission combine what was answered with what has become of it since:
 * tasks with their to-dos, photos with their current tags, and audit answers with how they counted
 * at the time. Each test builds its own data, so they can run in any order.
 */
import { TestBed } from '@angular/core/testing';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import type { FormData, FormQuestion } from '@forms/engine/form-options';
import type { Mission } from '@models/mission.model';
import type { Photo } from '@models/photo.model';
import { auditGroupsOf, withTheirTags, withTodos } from './results-answers';

it('shows each task as its own person has left it, and keeps all of them', () => {
  const task = (text: string, todoRef?: string) => ({ text: { value: text }, todoRef, finished: { value: null } });
  const given = [task('Paint', 'ann'), task('Dust', 'bob'), task('Sweep')];
  const answers = { list: { fieldType: 'task', value: given }, photo: { value: 'a.jpg', tasks: given } } as unknown as FormData;
  // The same text occurs in both fields, so each to-do holds two copies that only
  // `originalFieldName` tells apart.
  const todo = (_id: string, text: string, value: boolean | null, originalId?: string) => {
    const values = ['list', 'photo'].map((originalFieldName) => ({ ...task(text), originalFieldName, finished: { value } }));
    return { _id, originalId, originalFieldName: ['list', 'photo'], todo: { values } } as unknown as Mission;
  };
  // Ann's to-do was rejected, and she has done it again.
  const todos = [todo('ann', 'Paint', false), todo('bob', 'Dust', null), todo('again', 'Paint', true, 'ann')];
  const { list, photo } = withTodos(answers, todos) as unknown as { list: { value: object[] }; photo: { tasks: object[] } };
  // Paint follows the reference `ann` to the to-do `again`, which continues it, and so ends as
  // true instead of the rejected false.
  const shown = [{ ...given[0], finished: { value: true } }, given[1], given[2]];
  expect([list.value, photo.tasks]).toEqual([shown, shown]);
});

it('shows photos with the tags that they have by now, also one of several', () => {
  const photo = (name: string, tags: string[], multiIndex?: number) => ({ name, multiIndex, tags }) as Photo;
  const answered = [photo('shelf', ['before'], 0), photo('shelf', ['after'], 1), photo('door', ['open'])];
  // The rows are in another order and lack the first shelf photo. Matching must therefore go by
  // name and index, and that photo keeps its tag `before`.
  const rows = [photo('door', ['shut']), photo('shelf', ['after', 'dusty'], 1)];
  const shown = withTheirTags(answered, rows).map(({ tags }) => tags);
  expect(shown).toEqual([['before'], ['after', 'dusty'], ['shut']]);
});

it('counts the answers of an audit as they counted when they were given, whatever has become of the options since', () => {
  // The key of the option stands for its spelling, which is corrected after the answer was given.
  const field = (key: string, value: string) => ({ name: 'floor', valuesType: [{ key, value }] }) as unknown as FormQuestion;
  // Two separate objects with equal content, so that changing one leaves the other as a basis for
  // comparison.
  const [given, stored] = [{ floor: { value: 'Drity' } }, { floor: { value: 'Drity' } }] as FormData[];
  const datas = TestBed.inject(MissiondatasService);
  // Has to run while the old option is still known, because it notes in the answer how that option
  // counts.
  datas.updateDataFieldType(given, [field('Drity', 'unsatisfactory')]);
  // No option matches the old spelling any more, so the group can come only from what was noted.
  expect(auditGroupsOf([field('Dirty', 'unsatisfactory')], given).unsatisfactory).toHaveLength(1);
  // The note itself must not pass for a change of the answer.
  expect(datas.changedAnswers(given, stored)).toEqual({});
});
