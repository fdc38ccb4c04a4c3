/** The login screen. It only reports what the user does; the component around it decides what happens. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { isAndroidDevice, isMobileHost, isNativeShell, isTablet } from '@helpers/device';
import { observeResize } from '@helpers/observers';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { coveringSelect } from '@design-system/foundation/theme/covering-select';
import { type Raising, ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-banner';
import { renderBackground } from './login-background';
import { type LoginInput, loginInputStyles, renderLoginInput } from './login-inputs';
import { renderLanguages } from './login-languages';
import { loginStyles } from './zux-login.styles';

export interface LoginDetail {
  username: string;
  password: string;
  /** The user has signed in with the form that is hidden on screens for single sign-on. */
  hiddenSsoLogin: boolean;
}

/** The width in pixels from which the tenant's panel stands beside the form. */
const TWO_PANELS = 880;
/** Milliseconds that a press has to last to show the hidden form. */
const LONG_PRESS = 3000;
/**
 * Milliseconds before a phone shows again what it hides while the user types. Otherwise the tap that ends typing would hit
 * something else.
 */
const AFTER_TYPING = 250;

@customElement('zux-login')
export class ZuxLogin extends ZuxElement {
  static override styles = [baseStyles, iconButtonStyles, coveringSelect, loginInputStyles, loginStyles];
  static override watchers: Watchers<ZuxLogin> = { ssoOnly: (login) => login.onSsoOnlySet() };

  // Texts or their keys
  /** The first one is the largest. */
  @property({ attribute: false }) webSubtitleText: readonly string[] = [];
  @property() webLoginFormTitle = '';
  @property() webLoginFormSubtitle = 'LOGINSUBTITLE';
  @property() leftPanelFooterText = 'POWEREDBY';
  @property() forgotPasswordText = 'ZUVEXAHELP';
  @property() emailLabel = 'USERNAME';
  @property() passwordLabel = 'PASSWORD';
  @property() magicLinkButtonText = 'MAGICLINK';
  @property() resetPasswordButtonText = 'RESETPASSWORD';
  @property() loginButtonText = 'LOGIN';
  @property() rememberMeText?: string;

  // The tenant's look
  @property() backgroundColor?: string;
  @property() backgroundSrc?: string;
  @property() videoBackgroundUrl?: string;
  @property() leftPanelWebHeaderIcon?: string;
  @property() leftPanelMobileHeaderIcon?: string;
  @property() videoHeaderIcon?: string;
  @property({ attribute: false }) webLogoBig?: unknown;

  /** Codes of the client's languages. */
  @property({ attribute: false }) languages?: readonly string[];
  @property() currentLanguage?: string;
  /** Translated already. */
  @property() error?: string;
  @property({ type: Boolean }) hideAdvancedLogin = false;
  /** People sign in at their company only. */
  @property({ type: Boolean }) ssoOnly = false;
  /** The user is being signed in with a token, so nothing is shown. */
  @property({ type: Boolean }) hasToken = false;
  @property() version?: string;

  @state() private hasRoomForTwo = true;
  @state() private hideLoginForm = false;
  @state() private inputFocused = false;
  @state() private showsHelp = false;
  @state() private isPasswordShown = false;
  /** The inputs that were empty when the user tried to log in. */
  @state() private missing: readonly LoginInput[] = [];

  private hasTakenFocus = false;
  /** True while this element sets the focus itself, so that the error message stays. */
  private isReturning = false;
  private press?: ReturnType<typeof setTimeout>;
  private leaving?: ReturnType<typeof setTimeout>;
  private resizing?: ResizeObserver;

  /** The password in the form. */
  async getPassword(): Promise<string> {
    await this.updateComplete;
    return this.typed('password');
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.resizing = observeResize(this, (_, width) => (this.hasRoomForTwo = width >= TWO_PANELS));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.resizing?.disconnect();
    clearTimeout(this.press);
    clearTimeout(this.leaving);
  }

  protected override componentWillLoad(): void {
    this.onSsoOnlySet();
  }

  protected onSsoOnlySet(): void {
    this.hideLoginForm = this.ssoOnly;
  }

  protected override hostClasses() {
    return {
      'two-panels': this.showLeftPanel,
      typing: this.inputFocused && isMobileHost(this),
      // The keyboard of a phone leaves room for the form only.
      'typing-on-device': this.inputFocused && isNativeShell() && !isTablet(),
    };
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.takeFocus();
    if (changed.has('error') && this.error) this.returnToPassword();
    // On small phones the help entries open below the visible part of the screen.
    const show = (): void => this.renderRoot.querySelector('.help')?.scrollIntoView({ block: 'nearest' });
    if (changed.has('showsHelp') && this.showsHelp) requestAnimationFrame(show);
  }

  protected override render() {
    if (this.ssoOnly && this.hasToken) return nothing;
    return [this.showLeftPanel ? this.renderLeftPanel() : nothing, this.renderRightPanel()];
  }

  private get showLeftPanel(): boolean {
    return this.hasRoomForTwo && !isMobileHost(this);
  }

  /** On phones the tenant's background is shown behind the form. */
  private get hasOwnBackground(): boolean {
    return isMobileHost(this) && Boolean(this.videoBackgroundUrl || this.backgroundSrc || this.backgroundColor);
  }

  private renderLeftPanel() {
    return html`
      <aside>
        ${renderBackground(this)} ${logo(this.leftPanelWebHeaderIcon, this.webLogoBig ? 'logo big' : 'logo')}
        <div class="claim">
          ${this.webSubtitleText.map(
            (text) => html`
              <p>${translateKey(text)}</p>
            `,
          )}
        </div>
        ${this.renderPoweredBy('white')}
      </aside>
    `;
  }

  private renderRightPanel() {
    const isMobile = isMobileHost(this);
    return html`
      <main class=${this.hasOwnBackground ? 'own-background' : ''}>
        ${isMobile ? renderBackground(this) : nothing}
        <header>
          ${isMobile || this.showLeftPanel ? nothing : logo(this.leftPanelMobileHeaderIcon, 'small-logo', 'ZUVEXA Logo')}
          ${renderLanguages(this.languages ?? [], this.currentLanguage ?? '', (code) => this.emit('languageSelectedParent', code))}
        </header>
        <div class="content">
          ${isMobile ? this.renderGreeting() : nothing} ${this.renderForm()} ${isMobile ? nothing : this.renderAdvancedLogin()}
          ${this.hideLoginForm ? nothing : this.renderHelp()}
        </div>
        <footer>
          ${isMobile ? this.renderAdvancedLogin() : nothing}
          ${isMobile || this.showLeftPanel ? nothing : this.renderPoweredBy('grey')}
        </footer>
      </main>
    `;
  }

  private renderError(error: string) {
    const isMobile = isMobileHost(this);
    return html`
      <zux-banner
        id="error-alert"
        class="top danger embedded centered header ${isAndroidDevice() ? 'android' : ''}"
        animation="sticky_up"
        footerBtnColor="danger"
        .text=${error}
        .footerBtnText=${isMobile ? undefined : 'NEEDHELP'}
        ?closeable=${!isMobile}
        @alertClosed=${() => (this.error = undefined)}
        @bannerButtonClicked=${() => (this.showsHelp = true)}
      ></zux-banner>
    `;
  }

  private renderGreeting() {
    return html`
      <div class="greeting">
        ${logo(this.videoHeaderIcon)}
        ${
          this.error
            ? this.renderError(this.error)
            : html`
                <p>${translateKey('GLADTOSEEYOU')}</p>
              `
        }
      </div>
    `;
  }

  private renderForm() {
    return html`
      <form
        novalidate
        @submit=${this.onSubmit}
        @keydown=${this.onKeyDown}
        @input=${this.onInput}
        @focusin=${this.onFocus}
        @focusout=${this.onBlur}
      >
        ${this.error && !isMobileHost(this) ? this.renderError(this.error) : nothing}
        <h1>${translateKey(this.webLoginFormTitle)}</h1>
        <p class="subtitle">${translateKey(this.webLoginFormSubtitle)}</p>
        ${this.hideLoginForm ? nothing : this.renderInputs()}
        <zux-button class="full-width" type="submit" color="app-color" size="large" animated>
          ${translateKey(this.loginButtonText)}
        </zux-button>
      </form>
    `;
  }

  private renderInputs() {
    const isMissing = (name: LoginInput): boolean => this.missing.includes(name);
    return [
      renderLoginInput({ name: 'username', label: this.emailLabel, isMissing: isMissing('username') }),
      renderLoginInput({
        name: 'password',
        label: this.passwordLabel,
        isMissing: isMissing('password'),
        isShown: this.isPasswordShown,
        toggle: () => (this.isPasswordShown = !this.isPasswordShown),
      }),
    ];
  }

  private renderAdvancedLogin() {
    if (this.hideAdvancedLogin) return nothing;
    return html`
      <zux-button
        class="full-width"
        fill=${this.hasOwnBackground ? 'solid' : 'outline'}
        size="large"
        @click=${() => this.emit('advancedLoginRequested')}
      >
        <zux-icon slot="start" name="key" size="small"></zux-icon>
        ${translateKey('ADVANCEDLOGIN')}
      </zux-button>
    `;
  }

  private renderHelp() {
    const { showsHelp } = this;
    return html`
      <div class="help">
        <button type="button" aria-expanded=${showsHelp} @click=${() => (this.showsHelp = !showsHelp)}>
          ${translateKey(this.forgotPasswordText)}
        </button>
        ${
          showsHelp
            ? html`
                <zux-button @click=${() => this.emit('passwordResetModalRequested')}>
                  ${translateKey(this.resetPasswordButtonText)}
                </zux-button>
                <zux-button @click=${() => this.emit('magicLinkModalRequested')}>
                  ${translateKey(this.magicLinkButtonText)}
                </zux-button>
              `
            : nothing
        }
        ${
          this.rememberMeText
            ? html`
                <p>${translateKey(this.rememberMeText)}</p>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderPoweredBy(tone: 'grey' | 'white') {
    const { onPress } = this;
    return html`
      <div
        class="powered-by"
        @touchstart=${onPress}
        @touchmove=${onPress}
        @touchend=${onPress}
        @mousedown=${onPress}
        @mouseleave=${onPress}
        @mouseup=${onPress}
      >
        ${translateKey(this.leftPanelFooterText)}
        <img src="assets/logo/zuvexa_${tone}.svg" height="12.8" alt="" />
        ZUVEXA
        ${
          this.version && !animationsDisabled()
            ? html`
                <span>v${this.version}</span>
              `
            : nothing
        }
      </div>
    `;
  }

  private onSubmit(event: Event): void {
    event.preventDefault();
    this.onLogin();
  }

  private onLogin(): void {
    if (this.hideLoginForm) return void this.emit('doLogin');
    // Password managers fill in the inputs without an event, so they are read here.
    const [username, password] = [this.typed('username').trim(), this.typed('password')];
    if (!username || !password) return this.showWhatIsMissing({ username, password });
    for (const input of this.renderRoot.querySelectorAll('input')) input.blur();
    this.emit<LoginDetail>('doLogin', { username, password, hiddenSsoLogin: this.ssoOnly });
  }

  private showWhatIsMissing(typed: Record<LoginInput, string>): void {
    this.missing = (['username', 'password'] as const).filter((name) => !typed[name]);
    this.inputOf(this.missing[0])?.focus();
  }

  private inputOf(name: LoginInput): HTMLInputElement | null {
    return this.renderRoot.querySelector(`input[name=${name}]`);
  }

  private typed(name: LoginInput): string {
    return this.inputOf(name)?.value ?? '';
  }

  /**
   * Puts the focus into the first input, so that people with a keyboard can type at once. When there is an error to read, it
   * does not.
   */
  private takeFocus(): void {
    const input = this.hasTakenFocus || this.error || isMobileHost(this) ? null : this.inputOf('username');
    input?.focus();
    this.hasTakenFocus ||= Boolean(input);
  }

  /** Puts the focus into the password after a refusal, as that is usually mistyped. On phones the keyboard would cover the reason. */
  private returnToPassword(): void {
    const input = isMobileHost(this) ? null : this.inputOf('password');
    if (!input?.value) return;
    this.isReturning = true;
    input.focus();
    input.select();
    this.isReturning = false;
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    this.onLogin();
  }

  private onInput({ target }: InputEvent): void {
    const { name } = target as HTMLInputElement;
    this.missing = this.missing.filter((missing) => missing !== name);
    this.error = undefined;
  }

  private onFocus({ target }: FocusEvent): void {
    if (!(target instanceof HTMLInputElement)) return;
    clearTimeout(this.leaving);
    this.inputFocused = true;
    if (!this.isReturning) this.error = undefined;
  }

  private onBlur(): void {
    clearTimeout(this.leaving);
    this.leaving = setTimeout(() => (this.inputFocused = false), AFTER_TYPING);
  }

  /** A long press without moving shows the form that is hidden on screens for single sign-on. */
  private readonly onPress = {
    passive: true,
    handleEvent: (event: Event): void => {
      if (!this.ssoOnly) return;
      event.stopPropagation();
      clearTimeout(this.press);
      const isStart = event.type === (isNativeShell() ? 'touchstart' : 'mousedown');
      if (isStart) this.press = setTimeout(() => (this.hideLoginForm = false), LONG_PRESS);
    },
  };
}

const logo = (source: string | undefined, className = '', name = 'Logo') =>
  source
    ? html`
        <img class=${className} src=${source} alt=${name} />
      `
    : nothing;

declare global {
  interface HTMLElementTagNameMap {
    'zux-login': Raising<
      ZuxLogin,
      {
        doLogin: LoginDetail | null;
        languageSelectedParent: string;
      }
    >;
  }
}
