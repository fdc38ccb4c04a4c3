/**
 * Shows what a public link opens, for people without an account and for printing. The identity of the link is used by this
 * page only: somebody who is signed in stays so.
 */
import { NgComponentOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnDestroy, type OnInit, Injector, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NoConnection, reasonOf } from '@core/data/failures';
import { isForGuests } from '@core/platform/runtime';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-failure';
import { type Subscription, firstValueFrom, skip } from 'rxjs';
import { ALL_FEATURES, FEATURES, rowsOf } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';
import { type PublicLink, type PublicView, keepLink } from './public-view';

@Component({
  selector: 'app-viewer',
  imports: [NgComponentOutlet],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { '[class.ion-page]': 'view()?.isWholePage' },
  template: `
    @if (view(); as view) {
      @if (view.title) {
        <h1>{{ view.title }}</h1>
      }
      <ng-container *ngComponentOutlet="view.component; inputs: view.inputs" />
    } @else if (failure(); as text) {
      <zux-failure [text]="text" [isFinal]="text !== 'ERROR'" (retry)="reload()" />
    } @else {
      <zux-loader size="large" class="fixed backdrop" />
    }
  `,
  styles: `
    :host:not(.ion-page) {
      display: block;
      max-width: var(--col-max-width-extra-large);
      margin: auto;
    }
    /* The document is as high as its content, so this page does the scrolling. */
    :host(.ion-page) {
      position: fixed;
    }
    h1 {
      margin: 0;
      padding: var(--spacing-16);
      font-size: var(--font-size-18);
      text-align: center;
    }
    zux-failure {
      margin-top: 20vh;
    }
  `,
})
export class ViewerPageComponent implements OnInit, OnDestroy {
  protected readonly view = signal<PublicView | undefined>(undefined);
  /** The reason why there is nothing to show; empty otherwise. */
  protected readonly failure = signal('');

  private readonly route = inject(ActivatedRoute);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);
  private readonly features = inject(FEATURES);
  private readonly loadAll = inject(ALL_FEATURES);
  private readonly injector = inject(Injector);
  private following?: Subscription;

  ngOnInit(): void {
    const { queryParams } = this.route.snapshot;
    if (!isForGuests) {
      // This page knows the session. After a reload at exactly this address, it does not.
      history.replaceState(null, '', `#/missionviewer?${new URLSearchParams(queryParams)}`);
      return void this.authentication.keepWork().then(() => this.coreConfig.reload());
    }
    // Another link in the same tab starts the page anew.
    this.following = this.route.queryParams.pipe(skip(1)).subscribe(() => void this.coreConfig.reload());
    void this.open(keepLink(queryParams));
  }

  /** Loads the page anew when it is left, as it has the identity of the link. */
  ngOnDestroy(): void {
    this.following?.unsubscribe();
    void this.coreConfig.reload();
  }

  private async open(link?: PublicLink): Promise<void> {
    if (!this.coreConfig.isLocalhost()) this.coreConfig.clearUrlParams();
    // Printed pages have no background.
    if (link?.mode === 'pdf') document.body.style.background = 'none';
    try {
      if (!link) return this.failure.set('NOTFOUNDDESCRIPTION');
      const quick = rowsOf(this.features, 'quickModes')[link.mode];
      if (quick) {
        await this.visit(link);
        return this.show(await quick(this.injector, link));
      }
      await this.loadAll();
      const mode = rowsOf(this.features, 'publicModes')[link.mode];
      if (!mode) return this.failure.set('NOTFOUNDDESCRIPTION');
      await this.visit(link);
      await this.prepare(link);
      let view = await mode(this.utils, link);
      while (view?.endsWith) {
        this.show(view);
        await firstValueFrom(view.endsWith);
        view = await mode(this.utils, link);
      }
      this.show(view);
    } catch (error) {
      this.log.error('A public link does not open.', error);
      this.failure.set(textOf(error));
    } finally {
      // The printer waits until the page is ready, or until it says that there is nothing to print.
      if (this.failure()) Object.assign(window, { isPdfReady: true });
    }
  }

  private show(view?: PublicView): void {
    // Documents have the height of their content; a view that fills the page scrolls itself.
    document.body.classList.toggle('scroll', !view?.isWholePage);
    this.view.set(view);
    if (!view) this.failure.set('NOTFOUNDDESCRIPTION');
  }

  protected reload(): void {
    void this.coreConfig.reload();
  }

  /** From here on requests use the identity of the link, and texts its language. */
  private async visit({ token, external, language, env }: PublicLink): Promise<void> {
    const isExternal = external !== 'false';
    const server = await this.authentication.serverNamed(env);
    if (!server) throw Object.assign(new Error(`"${env}" is no server of the client.`), { status: 404 });
    this.config.visitServer(server);
    this.session.visit(token, isExternal);
    const wanted = language ?? (isExternal ? navigator.language || 'en' : undefined);
    if (wanted) await this.translate.setLanguage(wanted, false).catch((error: unknown) => this.log.error('No texts', error));
  }

  private async prepare({ external, tenantRef }: PublicLink): Promise<void> {
    const isExternal = external !== 'false';
    // This also gives access to secured pictures.
    if (!(await firstValueFrom(this.authentication.readSession()))) throw new NoConnection('the session');
    this.utils.applyCustomUI();
    await this.utils
      .registerModelsForClient(tenantRef, isExternal)
      .catch((error: unknown) => this.log.error('No datasets', error));
    await this.utils.syncTranslations(true, tenantRef).catch((error: unknown) => this.log.error('No texts of the tenant', error));
  }
}

/** All but these may pass: the network drops while the code loads, or the backend has too much to do. */
const FINAL: Record<number, string> = {
  401: 'PUBLICLINKEXPIRED',
  403: 'NOTFOUNDDESCRIPTION',
  404: 'NOTFOUNDDESCRIPTION',
};

const textOf = (error: unknown): string => FINAL[(reasonOf(error) as { status?: number } | null)?.status ?? 0] ?? 'ERROR';
