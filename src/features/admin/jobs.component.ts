import { Component, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { ProceduresService } from '@core/data/procedures.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AskCallTell } from './ask-call-tell';

/** The backend's long work, as its own page shows it. The address holds for a few minutes. */
@Component({
  selector: 'app-jobs',
  imports: [TranslatePipe],
  template: `
    @if (address(); as url) {
      <iframe [src]="url" [title]="'JOBS' | translate" sandbox=""></iframe>
    }
  `,
  styles: `
    :host,
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }
  `,
})
export class JobsComponent {
  protected readonly address = signal<SafeResourceUrl | undefined>(undefined);
  private readonly procedures = inject(ProceduresService);
  private readonly sanitizer = inject(DomSanitizer);

  constructor() {
    void this.open(inject(AskCallTell));
  }

  private async open(act: AskCallTell): Promise<void> {
    const url = await act.call(() => this.procedures.call('getJobDashboardUrl', {}));
    if (url && /^https?:\/\//.test(url)) this.address.set(this.sanitizer.bypassSecurityTrustResourceUrl(url));
  }
}
