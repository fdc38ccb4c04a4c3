/*
 * Checks that `LatePartComponent` shows its failure notice while its code can't load, and draws
 * the component without a click once the network is there. One `zux-app` element carries the
 * `isOffline` flag that the fake loader obeys, so flipping it is the only step between the two
 * states.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import '@design-system/foundation/components/zux-app';
import { UtilsService } from '@shell/utils/utils.service';
import { LatePartComponent } from './late-part.component';

@Component({ selector: 'app-tea', template: 'Tea' })
class TeaComponent {}

it('A part whose code is missing says that it needs the network, and comes by itself with it', async () => {
  const app = Object.assign(document.createElement('zux-app'), { isOffline: true });
  document.body.append(app);
  const lazyLoadFromModule = async (): Promise<void> => {
    if (app.isOffline) throw new Error('offline');
    UtilsService.registerComponent('TeaComponent', TeaComponent);
  };
  // Only the injected instance is replaced. `registerComponent` and `getComponent` are static, so
  // the component still goes through the real register.
  TestBed.configureTestingModule({ providers: [{ provide: UtilsService, useValue: { lazyLoadFromModule } }] });
  const fixture = TestBed.createComponent(LatePartComponent);
  fixture.componentRef.setInput('module', '@app');
  fixture.componentRef.setInput('component', 'TeaComponent');
  const element = fixture.nativeElement as HTMLElement;
  await fixture.whenStable();
  // The notice keeps its text in a shadow root, which `element.textContent` leaves out.
  const failure = (): string | null | undefined => element.querySelector('zux-failure')?.shadowRoot?.textContent;
  await vi.waitFor(() => expect(failure()).toContain('LISTNEEDSNETWORK'));
  app.isOffline = false;
  await vi.waitFor(() => expect(element.textContent?.trim()).toBe('Tea'));
  app.remove();
});
