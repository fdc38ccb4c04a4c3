/** Sends a mail with a link, either to set a new password or to sign in at once, and sets the new password. */
import { Directive, signal } from '@angular/core';
import { startLoadingAhead } from '@helpers/load-ahead';
import { firstValueFrom } from 'rxjs';
import { failureText } from '../account/failure-text';
import { BasePage } from '../pages/base.page';

interface ResetRequest {
  email: string;
  isMagicLink: boolean;
}

@Directive()
export abstract class BaseResetPasswordPage extends BasePage {
  // Set by the login, which opens the page in a modal
  readonly heading = signal<string | undefined>(undefined);
  readonly subheading = signal<string | undefined>(undefined);
  readonly isMagicLink = signal(false);

  /** The token of the link in the mail. */
  readonly token = signal<string | undefined>(undefined);
  /** The server that the link names. */
  private env?: string;

  override ngOnInit(): void {
    super.ngOnInit();
    // Loads the code of dialogs now, so that the answer can be shown even if the network is lost.
    startLoadingAhead(0);
    this.addSubscription(this.route.params, ({ token, host }) => this.onLinkOpened(token as string, host as string));
  }

  protected async onPasswordResetRequestSubmitted({ email, isMagicLink }: ResetRequest): Promise<void> {
    const closing = this.closeModal();
    if (!email) return;
    const answer = firstValueFrom(this.authentication.passwordReset(email, isMagicLink)).then(
      () => undefined,
      (failure: unknown) => ({ failure }),
    );
    // Waits until the page has closed, as an alert would not open before that.
    const [refused] = await Promise.all([answer, closing]);
    if (refused) return this.showRefusal(refused.failure);
    const texts = isMagicLink ? ['MAGICLINKTITLE', 'MAGICLINKREQUESTED'] : ['RESETPASSWORD', 'EMAILSENTRESETPASSWORD'];
    await this.dialog.alert(...(texts as [string, string]));
  }

  protected async onPasswordResetSubmitted({ token, password }: { token: string; password: string }): Promise<void> {
    if (this.isLoading()) return;
    this.setLoading(true);
    let refusal: string | undefined;
    try {
      await firstValueFrom(this.authentication.passwordResetConfirm(token, password, this.env));
    } catch (failure) {
      refusal = failureText(failure, this.translate, 'UNKNOWN_ERROR');
    }
    this.setLoading(false);
    const [icon, color] = refusal ? ['rejected', 'danger'] : ['check', 'app-color'];
    await this.dialog.alert('RESETPASSWORD', refusal ?? 'RESETPASSWORDDONE', icon, color);
    if (refusal) return;
    // The new password may belong to another user than the one who is signed in.
    if (this.authentication.isLoggedIn()) await this.utils.logOut();
    await this.router.navigateByUrl('/');
  }

  /** Leads to the login. When the page was opened from the mail, there is no modal to close. */
  override async closeModal(data?: unknown, role?: string): Promise<void> {
    if (this.token()) await this.router.navigateByUrl('/');
    else await super.closeModal(data, role);
  }

  private onLinkOpened(token?: string, host?: string): void {
    if (!token || !host) return;
    this.env = host;
    this.heading.set('CREATENEWPASSWORD');
    this.subheading.set('CREATENEWPASSWORDINSTRUCTION');
    this.token.set(token);
  }

  private async showRefusal(failure: unknown): Promise<void> {
    const isUnknown = (failure as { status?: number } | null)?.status === 400;
    await this.dialog.toast({
      message: isUnknown ? 'USERDOESNTEXISTS' : failureText(failure, this.translate, 'HTTPERRORRESPONSE'),
      icon: isUnknown ? 'user' : 'warning',
      cssClass: 'danger',
      duration: isUnknown ? 2000 : 10_000,
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
  }
}
