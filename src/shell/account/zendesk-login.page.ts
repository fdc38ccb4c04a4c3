/*
 * Sends the visitor on to the help centre as soon as the page starts: it asks for an address,
 * checks it and leaves the app, or goes to the start page when a step fails.
 */
import { Component, Directive, inject } from '@angular/core';
import { LocalStorageService } from '@core/services/local-storage.service';
import { UsersService } from '@core/services/users.service';
import { isHelpDeskAddress } from '@core/session/help-desk';
import { firstValueFrom } from 'rxjs';
import { BasePage } from '../pages/base.page';

/** Signs the user in at the help centre and leads him there. The page itself shows nothing. */
@Directive()
export abstract class BaseZendeskLoginPage extends BasePage {
  private readonly users = inject(UsersService);
  private readonly localStorage = inject(LocalStorageService);

  override ngOnInit(): void {
    super.ngOnInit();
    void this.handOver();
  }

  private async handOver(): Promise<void> {
    const returnTo = this.localStorage.get('return_to');
    // Removed before the request, so that a return address serves one attempt only, even a failed
    // one.
    this.localStorage.remove('return_to');
    const params = returnTo ? { return_to: returnTo } : this.getQueryParams();
    try {
      const address = await firstValueFrom(this.users.getZendeskUrlFromParams(params));
      // Thrown inside the try, so a refused address ends like a failed request: logged, then back
      // to the start page.
      if (!isHelpDeskAddress(address)) throw new Error(`"${address}" is no address of the help centre.`);
      location.href = address;
    } catch (error) {
      this.log.error('The help centre does not open.', error);
      await this.router.navigateByUrl('/');
    }
  }
}

@Component({ selector: 'app-zendesk-login-page', template: '' })
export class ZendeskLoginPageComponent extends BaseZendeskLoginPage {}
