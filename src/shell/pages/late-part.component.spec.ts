import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NetworkService } from '@core/services/network.service';
import { UtilsService } from '@shell/utils/utils.service';
import { Subject } from 'rxjs';
import { LatePartComponent } from './late-part.component';

@Component({ selector: 'app-tea', template: 'Tea' })
class TeaComponent {}

it('A part whose code is missing says that it needs the network, and comes by itself with it', async () => {
  const connectionChange$ = new Subject<boolean>();
  let isOffline = true;
  const lazyLoadFromModule = async (): Promise<void> => {
    if (isOffline) throw new Error('offline');
    UtilsService.registerComponent('TeaComponent', TeaComponent);
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: NetworkService, useValue: { connectionChange$, isOffline: () => isOffline } },
      { provide: UtilsService, useValue: { lazyLoadFromModule } },
    ],
  });
  const fixture = TestBed.createComponent(LatePartComponent);
  fixture.componentRef.setInput('module', '@app');
  fixture.componentRef.setInput('component', 'TeaComponent');
  const text = (): string => (fixture.nativeElement as HTMLElement).textContent ?? '';
  await fixture.whenStable();
  await vi.waitFor(() => expect(text()).toContain('LISTNEEDSNETWORK'));
  isOffline = false;
  connectionChange$.next(false);
  await vi.waitFor(() => expect(text().trim()).toBe('Tea'));
});
