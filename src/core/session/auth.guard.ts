import { Injectable, inject } from '@angular/core';
import { type ActivatedRouteSnapshot, type Params, Router, type RouterStateSnapshot, type UrlTree } from '@angular/router';
import { RequestService } from '@core/data/request.service';
import { AuthenticationService } from './authentication.service';

/** The page that hands users over to the help centre; it sends them here with its own parameters. */
const HELP_CENTRE = 'zendeskLogin';

/** Opens a route to those who are signed in and have one of its `roles`, but none of its `excludedRoles`. */
@Injectable({ providedIn: 'root' })
export class AuthGuard {
  private readonly authentication = inject(AuthenticationService);
  private readonly router = inject(Router);

  canActivate({ data, queryParams }: ActivatedRouteSnapshot, { url }: Pick<RouterStateSnapshot, 'url'>): boolean | UrlTree {
    const isHelpCentre = String(data['state'] ?? '').includes(HELP_CENTRE);
    // The route has no parameters of its own yet, or only the message that the session has ended.
    const isBare = isHelpCentre && Object.keys(queryParams).every((name) => name === 'error');
    const params = isBare ? { ...paramsOfPage(location.href), ...queryParams } : queryParams;
    if (this.authentication.isLoggedIn()) {
      // The page itself reads the parameters of its route only.
      if (Object.keys(params).length > Object.keys(queryParams).length)
        return this.router.createUrlTree([HELP_CENTRE], { queryParams: params });
      // Somebody whose first page is one that he may not see would get an empty page, so he is led to his home page.
      return this.hasRights(data) || (!this.router.navigated && this.router.parseUrl('/'));
    }
    RequestService.unauthorizedEmitter.emit({
      error: 'not logged in',
      ...(isHelpCentre && { returnUrl: data['state'] as string, queryParams: params }),
    });
    return toLogin(this.router, url, params);
  }

  private hasRights({ roles, excludedRoles }: { roles?: string[]; excludedRoles?: string[] }): boolean {
    const { authentication } = this;
    if (authentication.isAdmin()) return true;
    return (!roles || authentication.hasRoles(roles)) && !(excludedRoles && authentication.hasRoles(excludedRoles));
  }
}

/** Lets only users pass who have gone through all checks of the login, and have accepted the present terms. */
@Injectable({ providedIn: 'root' })
export class AdmittedGuard {
  private readonly authentication = inject(AuthenticationService);
  private readonly router = inject(Router);

  canActivate({ queryParams }: ActivatedRouteSnapshot, { url }: Pick<RouterStateSnapshot, 'url'>): boolean | UrlTree {
    const { authentication } = this;
    const mayPass = authentication.isAdmitted() && !authentication.hasOpenTerms();
    return mayPass || toLogin(this.router, url, queryParams);
  }
}

/** Leads to the login, which afterwards opens `url` with its parameters. */
function toLogin(router: Router, url: string, queryParams: Params): UrlTree {
  const returnUrl = url.split('?')[0].replace(/^\//, '');
  return router.createUrlTree(['/login'], { queryParams: { ...queryParams, returnUrl } });
}

/** The help centre puts its parameters before the "#", where the router does not read them. */
function paramsOfPage(address: string): Params {
  const query = new RegExp(`^[^/]*//[^/]+/\\?(.*?)#/${HELP_CENTRE}`).exec(address)?.[1];
  try {
    return Object.fromEntries(
      (query ?? '')
        .split('&')
        .filter(Boolean)
        .map((pair) => {
          const [name, ...value] = pair.split('=');
          return [name, name === 'return_to' ? decodeURIComponent(value.join('=')) : value.join('=')];
        }),
    );
  } catch {
    return {};
  }
}
