/*
 * Shows a page of the backend in a sandboxed frame below the console header. The same method runs
 * once on construction and again on each click on refresh: it asks the backend for an address and
 * puts it into a signal. The template draws the frame only when that signal has a value, so
 * without a usable first answer only the header is there.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { ProceduresService } from '@core/data/procedures.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { isDarkTheme } from '@helpers/colors';
import '@design-system/foundation/components/zux-icon-button';
import { AskCallTell } from './ask-call-tell';
import { ConsoleHeaderComponent } from './console-header.component';

/** The long works of the backend, in a frame with the backend's own page. The page's address is valid for a few minutes. */
@Component({
  selector: 'app-jobs',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  imports: [ConsoleHeaderComponent, TranslatePipe],
  template: `
    <app-console-header>
      <zux-icon-button slot="end" icon="refresh" text="REFRESH" (click)="open()" />
    </app-console-header>
    @if (address(); as url) {
      <iframe [src]="url" [title]="'JOBS' | translate" sandbox=""></iframe>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    iframe {
      flex: 1;
      border: 0;
    }
  `,
})
export class JobsComponent {
  protected readonly address = signal<SafeResourceUrl | undefined>(undefined);
  private readonly procedures = inject(ProceduresService);
  private readonly sanitizer = inject(DomSanitizer);

  private readonly act = inject(AskCallTell);

  constructor() {
    void this.open();
  }

  protected async open(): Promise<void> {
    const url = await this.act.call(() => this.procedures.call('getJobDashboardUrl', {}));
    // Angular refuses a plain string as the source of a frame, and the bypass switches its check
    // off. The pattern therefore has to come first: an address that starts with javascript: fails
    // it, and the signal keeps its former value. The theme is read at this moment, so a later
    // change of theme shows only after a refresh.
    if (url && /^https?:\/\//.test(url))
      this.address.set(this.sanitizer.bypassSecurityTrustResourceUrl(`${url}?theme=${isDarkTheme() ? 'dark' : 'light'}`));
  }
}
