/** The logic of the login: how somebody gets a session, and which page opens afterwards. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  type ElementRef,
  type OnInit,
  type Type,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { CoreConfigService } from '@core/services/core-config.service';
import { LocalStorageService } from '@core/services/local-storage.service';
import { LogService } from '@core/services/log.service';
import { PlatformService } from '@core/services/platform.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { VersionService } from '@core/services/version.service';
import { AuthenticationService, type LoginError } from '@core/session/authentication.service';
import { isHelpDeskAddress } from '@core/session/help-desk';
import { SessionService } from '@core/session/session.service';
import '@design-system/foundation/components/zux-loader';
import { uiReadyHook } from '@helpers/ui-hooks';
import { delay, filter, firstValueFrom, tap } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { CompanySignOn } from './company-sign-on';
import { isAsking } from './is-asking';
import { lazyPrompts } from './lazy-prompts';
import { LoginChecks } from './login-checks';
import { lookOf } from './login-look';
import { LOGIN_PARAMETERS, addressParameter, forgetUsedParameters } from './page-address';
import './zux-login';
import type { LoginDetail, ZuxLogin } from './zux-login';

/** Milliseconds that a device needs before it can show what a link opens. */
const BEFORE_DEVICE_LOGIN = 2000;

@Component({
  selector: 'app-login',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './app-login.component.html',
  styles: `
    :host {
      position: relative;
      display: block;
      height: 100%;
    }
    /* Over the form, which stands beside the tenant's panel. */
    @media (min-width: 880px) {
      :host(.has-panel) zux-loader {
        inset-inline-start: calc(100% * 5 / 11);
      }
    }
  `,
  host: { '[class.has-panel]': 'isWeb && !hasToken()' },
})
export class AppLoginComponent implements OnInit {
  readonly webLoginFormTitle = input('');
  /** The path of the client's first page after the login. */
  readonly menuPath = input('menu');
  /** Loads the page for people who have forgotten their password. */
  readonly resetPasswordModal = input<() => Promise<Type<object>>>();

  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly localStorage = inject(LocalStorageService);
  private readonly prompts = lazyPrompts();
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly destroyed = inject(DestroyRef);
  private readonly view = inject(ChangeDetectorRef);
  private readonly checks = inject(LoginChecks);
  private readonly companySignOn = inject(CompanySignOn);
  private readonly platform = inject(PlatformService);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly loading = signal(true);
  protected readonly isAsking = isAsking;
  /**
   * Whether the login has to be shown. Somebody who is signed in goes on without it, unless there is a question or a message
   * for him.
   */
  protected readonly needsForm = signal(!this.authentication.isAdmitted());
  /** A text or its key. */
  protected readonly loginError = signal<string | undefined>(undefined);
  protected readonly hasToken = signal(false);
  protected readonly languages = [...this.translate.availablesLanguage].sort();
  protected readonly language = this.translate.language;
  protected readonly version = inject(VersionService).get(true);
  private readonly variant = this.coreConfig.getTenantConfig() ?? {};
  protected readonly ssoOnly = computed(() => this.variant.ssoOnly === true || this.hasToken());
  protected readonly hideAdvancedLogin = this.variant.sso === false || this.variant.ssoOnly === true;
  private readonly assetsRoot = signal<string | undefined>(undefined);
  private readonly screen = viewChild<ElementRef<ZuxLogin>>('screen');
  private hasFailedToOpen = false;
  protected readonly look = computed(() => {
    const root = this.assetsRoot();
    const given = { webLoginFormTitle: this.webLoginFormTitle() };
    return root && lookOf(this.variant, root, this.language(), this.coreConfig.getAppType(), given);
  });

  async ngOnInit(): Promise<void> {
    const error = addressParameter('error');
    // Only keys of texts. Otherwise, anybody could send a link with which the login says what he likes.
    this.loginError.set(error && (/^\w+$/.test(error) ? error : 'REQUESTERROR'));
    let token = addressParameter('accessToken') ?? addressParameter('token');
    this.assetsRoot.set(await this.utils.getAssetsRoot());
    this.route.params.pipe(takeUntilDestroyed(this.destroyed)).subscribe(({ accessToken }) => {
      token ??= accessToken as string | undefined;
      forgetUsedParameters();
      void this.start(token);
      token = undefined;
    });
    // On a device the token comes with the link that opened the app. Somebody who is signed in already stays.
    const fromLink = this.platform.branchData$.pipe(
      filter(({ token }) => Boolean(token) && !this.authentication.isAdmitted()),
      tap(() => this.loading.set(true)),
      delay(BEFORE_DEVICE_LOGIN),
      takeUntilDestroyed(this.destroyed),
    );
    fromLink.subscribe(({ token = '' }) => void this.onLoginAdvancedSuccessful(token));
  }

  protected async onLogin(typed: LoginDetail | null): Promise<void> {
    if (this.loading()) return;
    const { tenantName, ssoOnly } = this.variant;
    if (!typed || (tenantName && ssoOnly && !typed.hiddenSsoLogin)) return this.onAdvancedLoginRequested();
    this.begin();
    try {
      await firstValueFrom(this.authentication.login(typed.username, typed.password));
    } catch (failure) {
      const { message, text } = (failure ?? {}) as LoginError;
      return this.refuse(message ?? text ?? 'REQUESTERROR');
    }
    await this.onLoginSuccessfull();
  }

  protected async onAdvancedLoginRequested(): Promise<void> {
    if (this.loading()) return;
    this.begin();
    try {
      const company = this.companySignOn.company ?? (await this.companySignOn.ask());
      const answer = company ? await this.companySignOn.start(company) : {};
      if (answer?.token) return await this.onLoginAdvancedSuccessful(answer.token);
      if (answer?.error) return this.refuse(answer.error);
      // In a browser the loader stays, as the page is about to leave for the company's sign-on.
      if (answer || this.coreConfig.isNativeMobile()) this.loading.set(false);
    } catch (error) {
      this.log.error('The company sign-on does not start.', error);
      this.refuse('HTTPERRORRESPONSE');
    }
  }

  protected onPasswordResetModal(): Promise<void> {
    return this.askForMail();
  }

  protected onMagicLinkModal(): Promise<void> {
    return this.askForMail(true);
  }

  protected async onLanguageSelectedParent(language: string): Promise<void> {
    this.loginError.set(undefined);
    try {
      await this.translate.setLanguage(language);
    } catch (error) {
      this.log.error('The language stays as it is.', error);
      this.loginError.set('HTTPERRORRESPONSE');
    }
  }

  /** Begins with a token or with the form. Somebody who is signed in already stays, even if a link brings a token. */
  private async start(token?: string): Promise<void> {
    if (token) await this.authentication.giveWay();
    // The page that embeds the client may have a token.
    if (!token && !this.coreConfig.isNativeMobile()) postMessage('app-login-no-token-found', location.origin);
    if (this.authentication.isLoggedIn() && (!token || this.authentication.isAdmitted())) {
      const isForOther = Boolean(token) && this.session.decodeToken(token)._id !== this.session.userId;
      void this.onLoginSuccessfull().then(async () => (isForOther ? (await this.prompts()).tellWhoIsIn() : undefined));
    } else if (token) {
      void this.onLoginAdvancedSuccessful(token);
    } else {
      uiReadyHook();
      this.loading.set(false);
    }
  }

  private async onLoginAdvancedSuccessful(token: string): Promise<void> {
    this.loading.set(true);
    this.hasToken.set(true);
    if (await this.authentication.loginWithToken(token)) return this.onLoginSuccessfull();
    return this.refuse('TOKENREFUSED');
  }

  /** Called when there is a session. The client opens only if all checks allow it. */
  private async onLoginSuccessfull(): Promise<void> {
    this.loading.set(true);
    const refusal = (await this.checks.run()) ?? (await this.settleFirst());
    if (refusal) {
      this.authentication.refuse();
      if (refusal.startsWith('NoAccess') && this.authentication.isImpersonating()) return this.returnToOwnAccount(refusal);
      return this.refuse(refusal);
    }
    this.authentication.admit();
    this.syncPreAndPostLogInLanguage();
    const target = this.router.parseUrl(`/${this.findTarget()}`);
    const carriedOn = Object.entries(this.route.snapshot.queryParams).filter(([name]) => !LOGIN_PARAMETERS.includes(name));
    target.queryParams = Object.fromEntries(carriedOn);
    try {
      // Replaces the login in the history, so that the way back leads neither to it nor to its token.
      const isOpen = await this.router.navigateByUrl(target, { replaceUrl: true });
      // The user may not see the page that he had asked for, so his first page opens.
      if (!isOpen) await this.router.navigateByUrl(`/${this.menuPath()}/`, { replaceUrl: true });
      this.loading.set(false);
    } catch (error) {
      this.log.error('The client does not open.', error);
      // Browsers don't load code again that has failed before. So the second failure loads the page anew, which then opens the client.
      if (this.hasFailedToOpen) return this.coreConfig.reload();
      this.hasFailedToOpen = true;
      this.refuse('HTTPERRORRESPONSE');
    }
  }

  private async returnToOwnAccount(refusal: string): Promise<void> {
    uiReadyHook();
    try {
      const [prompts] = await Promise.all([this.prompts(), this.translate.loadRest()]);
      await prompts.returnToOwnAccount();
      // Without a network or his password he stays where he is, and somebody else may want to log in.
      if (this.authentication.isImpersonating()) this.refuse(refusal);
    } catch (error) {
      this.log.error('The way back to the own account does not load.', error);
      this.refuse(refusal);
    }
  }

  /** Lets the user accept new terms, and replace the password from his invitation. Answers the reason if he can't go on. */
  private async settleFirst(): Promise<string | undefined> {
    const hasOpenTerms = this.authentication.hasOpenTerms();
    const hasPassword = !this.authentication.isImpersonating() && this.session.tenant?.['ssoOnly'] !== true;
    const isInvited = this.session.user?.['invited'] === true && hasPassword;
    if (!hasOpenTerms && !isInvited) return undefined;
    uiReadyHook();
    this.needsForm.set(true);
    try {
      const [prompts] = await Promise.all([this.prompts(), this.translate.loadRest()]);
      if (hasOpenTerms && !(await prompts.acceptTerms())) return 'NotAccepted';
      if (isInvited) await prompts.setFirstPassword(await this.screen()?.nativeElement.getPassword());
      return undefined;
    } catch (error) {
      this.log.error('The questions before the start do not load.', error);
      return 'HTTPERRORRESPONSE';
    }
  }

  /**
   * Removes the last message first. The form has hidden it when the user typed, and Angular would not show the same message
   * again.
   */
  private begin(): void {
    this.loginError.set(undefined);
    this.loading.set(true);
    this.view.detectChanges();
  }

  private findTarget(): string {
    if (isHelpDeskAddress(this.localStorage.get('return_to'))) return 'zendeskLogin';
    const returnUrl = String(this.route.snapshot.queryParams['returnUrl'] ?? '').replace(/^\/+/, '');
    return returnUrl && !returnUrl.startsWith('login') ? returnUrl : `${this.menuPath()}/`;
  }

  private refuse(reason: string): void {
    uiReadyHook();
    this.needsForm.set(true);
    this.loginError.set(reason);
    this.hasToken.set(false);
    this.loading.set(false);
  }

  /** Changes to the user's own language; a user who has none gets that of the login. The start does not wait for it. */
  private syncPreAndPostLogInLanguage(): void {
    const { user, userId } = this.session;
    const shown = this.language();
    if (this.authentication.isImpersonating() || !user || !userId) return;
    // Remembered first: the former user may have had another language, and the texts may fail to load now.
    this.translate.rememberLanguage(user.language || shown);
    if (user.language === shown) return;
    const change = user.language ? this.translate.setLanguage(user.language) : this.keepLanguage(userId, shown);
    change.catch((error: unknown) => this.log.error('The languages differ.', error));
  }

  private async keepLanguage(_id: string, language: string): Promise<void> {
    const saved = await firstValueFrom(this.authentication.updateProfile({ _id, language }, true, ['_id', 'language']));
    if (this.session.user && saved?.language) this.session.user = { ...this.session.user, language: saved.language };
  }

  private async askForMail(isMagicLink?: boolean): Promise<void> {
    if (this.loading()) return;
    this.begin();
    try {
      const [page, prompts] = await Promise.all([this.resetPasswordModal()?.(), this.prompts(), this.translate.loadRest()]);
      this.loading.set(false);
      await prompts.askForMail(page, isMagicLink);
    } catch (error) {
      this.log.error('The page does not load.', error);
      this.refuse('PARTMISSINGONLINE');
    }
  }
}
