/** Questions that the login asks when user name and password are not enough. */
import { Injectable, type Type, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { userDisplayName } from '@helpers/text';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import type { FormQuestion } from '@forms/engine/form-options';
import { ImpersonationFlows } from '../account/impersonation.flows';
import { PasswordFlows } from '../account/password.flows';
import type { FormDialogOptions } from '../dialogs/form-dialog-options';
import { UtilsService } from '../utils/utils.service';
import { isAsking } from './is-asking';
import { setIosStatusBarColor } from './status-bar';

type Answers = Record<string, string | undefined>;

const LOOK = { width: 480, height: 'medium', showSaveAsFooter: true, noTenant: true, disableCloseAlert: true } as const;

@Injectable({ providedIn: 'root' })
export class LoginPrompts {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly passwords = inject(PasswordFlows);
  private readonly impersonation = inject(ImpersonationFlows);

  /** Opens the page on which people ask for a mail, with which they choose a new password or log in at once. */
  async askForMail(component?: Type<object>, isMagicLink = false): Promise<void> {
    const [heading, subheading, animation] = isMagicLink
      ? ['MAGICLINKTITLE', 'MAGICLINKINSTRUCTION', 'slideY']
      : ['RESETPASSWORD', 'RESETPASSWORDINSTRUCTION', 'fade'];
    setIosStatusBarColor(false);
    await this.dialog.modal({
      component,
      data: { height: 'medium', heading, subheading, isMagicLink },
      cssClass: isMagicLink ? undefined : 'no-fade-in',
      enterAnimation: `${animation}EnterAnimation`,
      leaveAnimation: `${animation}LeaveAnimation`,
    });
    setIosStatusBarColor(true);
  }

  /** Asks for the name of the user's company. */
  async askCompany(): Promise<string | undefined> {
    const why = { name: 'why', type: FormFieldType.information, value: 'SSOINSTRUCTION', hideLabel: true };
    const company = { name: 'tenant', title: 'SSOCOMPANY', type: FormFieldType.text, icon: 'company', required: true };
    const send = (data: Answers, form: Element) => data['tenant']?.trim() && dismissTopModal(data, form);
    const formDefinition: FormQuestion[] = [why, { ...company, enterPressed: send }];
    const answers = await this.ask({ title: 'SSO', saveText: 'LOGIN', formDefinition });
    return answers?.['tenant']?.trim() || undefined;
  }

  /** Lets the user choose one of several ways to sign in at his company. */
  async chooseMethod(methods: string[]): Promise<string | undefined> {
    const method = {
      name: 'method',
      title: 'SSOMETHOD',
      type: FormFieldType.select,
      required: true,
      values: methods,
      translate: true,
    };
    return (await this.ask({ title: 'SSO', saveText: 'CONTINUE', formDefinition: [method] }))?.['method'];
  }

  async acceptTerms(): Promise<boolean> {
    const { tenant } = this.session;
    const value = tenant?.['termsOfAcceptance'];
    const text = { name: 'text', type: FormFieldType.information, hideLabel: true, value };
    const answers = await this.ask({ title: 'TERMSOFACCEPTANCE', saveText: 'ACCEPT', formDefinition: [text], width: 640 });
    // On a device whose clock is slow, he would have accepted them before they were written.
    const written = Number(new Date(tenant?.['termsOfAcceptanceLastEditDate'] as string)) || 0;
    // Saved later, with the user's profile, by the frame.
    if (answers) this.session.termsOfAcceptanceDate = new Date(Math.max(Date.now(), written));
    return Boolean(answers);
  }

  /** Lets an invited user replace the password that he was given. He may also keep it, and is asked only once. */
  async setFirstPassword(oldpassword?: string): Promise<void> {
    isAsking.set(true);
    const isWanted = await this.dialog.confirm({ header: 'PASSWORD', message: 'PASSWORDCHANGEQUESTIONCONFIRM' });
    if (isWanted) await this.passwords.changePassword(oldpassword ? { oldpassword } : null);
    isAsking.set(false);
    if (this.session.user) this.session.user = { ...this.session.user, invited: false };
  }

  /** Tells the user that a login link is for somebody else. He can stay signed in or log out. */
  async tellWhoIsIn(): Promise<void> {
    const message = [this.translate.get('LINKOFSOMEBODYELSE', { name: userDisplayName(this.session.user) })];
    const stays = await this.dialog.confirm({ header: 'LOGIN', message, acceptText: 'CONTINUE', cancelText: 'LOGOUT' });
    if (stays === false) await this.utils.logOut();
  }

  /** An administrator acts as a user who may not use this app. Tells him and returns him to his own account. */
  async returnToOwnAccount(): Promise<void> {
    await this.dialog.alert('IMPERSONATE', 'NoAccessAsUser', 'rejected', 'danger');
    await this.impersonation.impersonateEnd();
  }

  private async ask(options: FormDialogOptions): Promise<Answers | undefined> {
    setIosStatusBarColor(false);
    isAsking.set(true);
    try {
      const answer = await this.utils.showFormDynamic({ options: { ...LOOK, ...options }, modalCssClass: 'app-color' });
      return (answer?.data ?? undefined) as Answers | undefined;
    } finally {
      isAsking.set(false);
      setIosStatusBarColor(true);
    }
  }
}
