/** The page of an outside service that answers questions about the company, in a frame. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { TranslatePipe } from '@core/services/translate.pipe';
import { SessionService } from '@core/session/session.service';
import { safeAddress } from '@helpers/open-link';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-failure';

/**
 * The template shows one of three states: the failure, the frame once address is set, or else the
 * loader. A failure wins over an address, so show resets both before it tries again.
 */
@Component({
  selector: 'app-outside-knowledge',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (hasFailed()) {
      <zux-failure text="KNOWLEDGENOTREACHED" [isFinal]="!url" (retry)="show()" />
    } @else {
      @if (address(); as shown) {
        <iframe
          [src]="shown"
          [title]="'YEXT' | translate"
          sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
          referrerpolicy="no-referrer"
        ></iframe>
      } @else {
        <zux-loader size="large" class="absolute" />
      }
    }
  `,
  styles: `
    :host {
      flex: 1;
      display: grid;
      position: relative;
      min-height: 0;
    }
    iframe {
      width: 100%;
      height: 100%;
      border: 0;
      background: var(--surface);
    }
  `,
})
export class OutsideKnowledgeComponent {
  /** Only secure addresses (https) are accepted. */
  protected readonly url = secure(inject(SessionService).tenant?.['yextUrl']);
  protected readonly address = signal<SafeResourceUrl | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  private readonly sanitizer = inject(DomSanitizer);

  constructor() {
    void this.show();
  }

  /** A frame does not report that its page cannot be loaded, so this is tried before. */
  async show(): Promise<void> {
    const { url } = this;
    // Without an address this fails at once. The url is read only once, so a retry could not help,
    // and the template marks the failure as final.
    this.hasFailed.set(!url);
    this.address.set(undefined);
    if (!url) return;
    try {
      // With no-cors the answer cannot be read, not even its status. An error page therefore
      // counts as reached; only a failed connection or the timeout leads to the catch.
      await fetch(url, { mode: 'no-cors', credentials: 'omit', signal: AbortSignal.timeout(PATIENCE) });
      // Angular refuses a plain string as the source of a frame. The bypass skips its check, so
      // url has to keep coming from secure.
      this.address.set(this.sanitizer.bypassSecurityTrustResourceUrl(url));
    } catch {
      this.hasFailed.set(true);
    }
  }
}

/**
 * In milliseconds, so 10 seconds.
 */
const PATIENCE = 10_000;

/**
 * The setting is untyped: anything but a string gives undefined, and so does an address with http.
 */
function secure(address: unknown): string | undefined {
  const url = typeof address === 'string' ? safeAddress(address) : undefined;
  return url?.startsWith('https:') ? url : undefined;
}
