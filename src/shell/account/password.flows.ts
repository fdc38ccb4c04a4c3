/*
 * Runs the password dialog as a loop: the form is shown, the typed passwords go to the backend,
 * and after a failure the form opens again. The loop ends when the backend accepts, or when the
 * form comes back without a new password. A failed request is caught and told to the user here, so
 * the caller can't tell from the result whether the password was changed.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { failureText } from './failure-text';

/**
 * The keys are the `name` values in `FIELDS`, by which the form hands back its data; rename both
 * together.
 */
interface Passwords {
  oldpassword?: string;
  password?: string;
  confirmpassword?: string;
}

/**
 * The two new-password fields name each other, so the rule hangs on both, whichever is typed last.
 */
const equalTo = (externalFieldName: string) => [{ externalFieldName, rule: 'equal' as const }];
const passwordField = { type: FormFieldType.password, required: true };
const FIELDS = [
  { ...passwordField, name: 'oldpassword', title: 'OLDPASSWORD' },
  { ...passwordField, name: 'password', title: 'NEWPASSWORD', externalValidators: equalTo('confirmpassword') },
  { ...passwordField, name: 'confirmpassword', title: 'CONFIRMPASSWORD', externalValidators: equalTo('password') },
];

@Injectable({ providedIn: 'root' })
export class PasswordFlows {
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);

  /** Asks for a new password. When the backend refuses it, the same form opens again. */
  async changePassword(data?: Passwords | null, host?: HTMLElement | null): Promise<void> {
    const isWeb = this.coreConfig.isWeb();
    const options = {
      title: 'CHANGEPASSWORD',
      saveText: 'ZUVEXAOK',
      formDefinition: FIELDS,
      noTenant: true,
      width: 480,
      height: isWeb ? ('medium' as const) : ('large' as const),
    };
    // Holds the last answer, so the form opens again with what was typed. A closed form gives
    // undefined, which ends the loop.
    let typed = data;
    do {
      const topLeftIcon = isWeb ? 'close' : 'left';
      const answer = await this.utils.showFormDynamic({ data: typed, options, topLeftIcon, ...(host && { host }) });
      typed = answer?.data as Passwords | undefined;
    } while (typed?.password && !(await this.save(typed)));
  }

  /**
   * False means that the failure was already told and the form should open again.
   * `confirmpassword` serves the form only and isn't sent.
   */
  private async save({ oldpassword = '', password = '' }: Passwords): Promise<boolean> {
    try {
      await this.utils.whileLoading(() => firstValueFrom(this.authentication.passwordChange(oldpassword, password)));
      return true;
    } catch (error) {
      // A status of 0 or none means that no server answered, so the old password isn't blamed: 400
      // gives INCORRECTPASSWORD, 0 gives HTTPERRORRESPONSE.
      const isAnswered = Boolean((error as { status?: number } | null)?.status);
      const text = failureText(error, this.translate, isAnswered ? 'INCORRECTPASSWORD' : 'HTTPERRORRESPONSE');
      await this.dialog.alert('ERROR', text, 'rejected', 'danger');
      return false;
    }
  }
}
