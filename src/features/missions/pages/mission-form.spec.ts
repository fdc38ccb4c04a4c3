/*
 * Mounts the mission form page for one or two missions and reads the questions, a computed text
 * and a photo's distance back from the form element inside it. The open helper builds a mission at
 * a store and waits until its form is rendered; seen reduces that form to a triple that can be
 * compared. One test checks that two forms open together stay independent when either is
 * destroyed, the other which answers a refused mission shows. The backend's answers are a stub,
 * while kept answers go through MissionKeeper itself.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import type { HostBridge } from '@helpers/host-bridge';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import type { Mission } from '@models/mission.model';
import { of } from 'rxjs';
import { MissionSubmissions } from '../submission/mission-submissions.service';
import { MissionFormPageComponent } from './mission-form.page';

const { text, photo } = FormFieldType;
const LYON = { _id: 'lyon', title: 'Lyon', tags: ['large'], _geoloc: [4.8, 45.7] };
const NICE = { _id: 'nice', title: 'Nice', tags: ['small'], _geoloc: [7.2, 43.7] };
/**
 * The store's tags decide whether such a question appears, so the name of the first question tells
 * whose conditions were applied: 'large' for Lyon, 'small' for Nice.
 */
const onlyIn = (tag: string) => ({ name: tag, type: text, condition: [{ type: 'tags', tags: [tag], operator: 'in' }] });
const where = { name: 'where', type: text, isComputed: true, computationType: 'advanced' };
const items = [
  onlyIn('large'),
  onlyIn('small'),
  { ...where, computationValue: '#sessionLocationTitle#' },
  { name: 'p', type: photo },
];

describe('Open missions', () => {
  const app = document.createElement('zux-app') as HTMLElement & HostBridge;
  afterEach(() => app.remove());

  beforeEach(() => {
    registerElements({
      'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area'),
      'zux-form-capture': () => import('@media/capture/zux-form-capture'),
    });
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter([])] });
    // Looked up at each call, because every test has an injector of its own.
    app.getSession = () => TestBed.inject(SessionService);
    document.body.append(app);
    Object.assign(TestBed.inject(MissionSubmissions), { openForm: async () => () => undefined });
    // Taken at Lyon's coordinates for both stores, so the distance is 0 in Lyon's form and not in
    // Nice's.
    const taken = { value: '1.jpg', extraData: { _geoloc: LYON._geoloc } };
    Object.assign(TestBed.inject(MissionsService), { getData: () => of({ p: taken }) });
  });

  async function open(location: typeof LYON, more: Partial<Mission> = {}) {
    const fixture = TestBed.createComponent(MissionFormPageComponent);
    const mission = {
      _id: `m-${location._id}`,
      status: 'booked',
      location,
      description: { _id: 'd', slides: [{ items }] },
      ...more,
    };
    fixture.componentInstance.mission = mission as Mission;
    const form = () => (fixture.nativeElement as HTMLElement).querySelector<ZuxFormDynamic>('zux-form-dynamic');
    // Three of the four items: one of the two tag questions is hidden, and the text and the photo
    // remain.
    await vi.waitFor(() => expect(form()?.inputElements).toHaveLength(3));
    return { fixture, form: form() as ZuxFormDynamic };
  }

  async function seen(form: ZuxFormDynamic) {
    // Emptied first, so that the text compared below comes from the refresh and is not left over
    // from an earlier calculation.
    await form.setFieldInputValue('where', '');
    await form.refresh();
    const { extraData } = form.getFieldByCode('p') as HTMLElement & { extraData?: { distance?: number } };
    const questions = form.inputElements.map(({ name }) => name);
    return [questions[0], form.answers.valueOf({ name: 'where' }), extraData?.distance === 0];
  }

  it.each(['first', 'second'])(
    'of two stores keep their own conditions, texts and photos when the %s is closed',
    async (closed) => {
      const pages = [await open(LYON), await open(NICE)];
      const expected = [
        ['large', 'Lyon', true],
        ['small', 'Nice', false],
      ];
      for (const [at, { form }] of pages.entries()) expect(await seen(form)).toEqual(expected[at]);
      // The index of the page that stays: closing the first destroys pages[0] and leaves 1.
      const left = closed === 'first' ? 1 : 0;
      pages[1 - left]?.fixture.destroy();
      expect(await seen(pages[left]?.form as ZuxFormDynamic)).toEqual(expected[left]);
    },
  );

  it('that the backend did not take have all their answers, and none of a colleague', async () => {
    const [_id, keeper] = [`offline_${'a'.repeat(24)}`, TestBed.inject(MissionKeeper)];
    const opened = { large: { value: 'Stored' } };
    await keeper.keepOpenedAnswers(_id, opened);
    await keeper.addMissionDataToCache({ _id }, { ...opened, where: { value: 'Here' } } as object);
    const { form } = await open(LYON, { _id, refusal: 'MISSIONALREADYBOOKED' });
    const answerOf = (name: string): unknown => form.answers.valueOf({ name });
    // The stubbed backend offers a photo for 'p', so undefined shows that its answers were not
    // mixed in.
    expect(['large', 'p'].map(answerOf)).toEqual(['Stored', undefined]);
  });
});
