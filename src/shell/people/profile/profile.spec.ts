/*
 * Checks how competencies are counted, and that late or failed answers do not spoil the activity
 * part of a profile. The second test replaces the service by one whose promises stay open until
 * the test settles them, so it can choose the order of the answers. A tab has to be shown before
 * it can be answered, because only the component's request puts the promise into the map.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { type UserKpis, UserKpisService, type WorkTab, competenciesOf } from '@core/services/learning/user-kpis.service';
import { LogService } from '@core/services/log.service';
import { ProfileActivityComponent } from './profile-activity.component';

type Courses = Parameters<typeof competenciesOf>[0];

describe('A profile', () => {
  it('knows how far somebody is in what courses teach: several about the same count together', () => {
    const course = (title: string | undefined, finished: number, ongoing: number) => ({
      plan: { competency: title && { title } },
      missiondescriptionsRef: { finished: Array(finished).fill('x'), ongoing: Array(ongoing).fill('x') },
    });
    // The two 'Selling' courses have 2 + 4 finished out of 8 missions, which gives 75. 'Safety'
    // has 0 out of 3, which gives 0. The course without a competency is left out.
    const courses = [course('Selling', 2, 2), course('Selling', 4, 0), course(undefined, 1, 0), course('Safety', 0, 3)];
    expect(competenciesOf(courses as Courses)).toEqual({ categories: ['Selling', 'Safety'], data: [75, 0] });
  });

  it('never shows the figures of one tab under another, and says when they do not come', async () => {
    const answers = new Map<WorkTab, { resolve(kpis: UserKpis): void; reject(error: Error): void }>();
    // A second request for the same tab replaces the first in the map, so the rejection further
    // down hits the newest one.
    const getKpis = (_: string, tab: WorkTab) =>
      new Promise<UserKpis>((resolve, reject) => answers.set(tab, { resolve, reject }));
    TestBed.configureTestingModule({
      providers: [provideRouter([]), { provide: UserKpisService, useValue: { getKpis } }],
    });
    // The rejection below is logged by the component; this keeps it out of the test's output.
    TestBed.inject(LogService).error = () => undefined;
    const page = TestBed.createComponent(ProfileActivityComponent);
    const element = page.nativeElement as HTMLElement;
    const figures = () => element.querySelector<HTMLElement & { kpiData: object }>('zux-kpi-card')?.kpiData;
    const show = (tab: WorkTab) => {
      page.componentRef.setInput('user', { _id: 'ana' });
      page.componentRef.setInput('tab', tab);
      page.detectChanges();
    };
    show('engage');
    show('operate');
    // Answered in the reverse order of the requests: the figures for 'engage' come last and must
    // not replace those for 'operate'.
    answers.get('operate')!.resolve({ kpis: { numberOfFinishedMissions: 4 } });
    answers.get('engage')!.resolve({ kpis: { numberOfPosts: 9 } });
    await vi.waitFor(() => expect(figures()).toEqual({ numberOfFinishedMissions: 4 }));
    show('engage');
    // Checked without waiting, since the old figures have to go as soon as the tab changes.
    expect(figures()).toBeUndefined();
    answers.get('engage')!.reject(new Error('No answer'));
    await vi.waitFor(() => expect(element.querySelector('zux-failure')).not.toBeNull());
    expect(figures()).toBeUndefined();
  });
});
