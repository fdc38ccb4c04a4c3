/** Loads scripts of outside services and reads parameters of addresses. */
import { Injectable } from '@angular/core';
import { loadScript } from '@core/platform/load-script';

@Injectable({ providedIn: 'root' })
export class ScriptService {
  readonly loadScript = loadScript;

  /** The value of a parameter; null when it is missing, "" when it has no value. */
  getUrlParameterByName(name: string, url = location.href): string | null {
    const literal = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
    const found = new RegExp(`[?&]${literal}(?:=([^&#]*)|&|#|$)`).exec(url);
    return found && decode(found[1] ?? '');
  }

  removeParameterFromUrl(name: string, url: string): string {
    const [, path, query, hash = ''] = /^([^?]*)\?([^#]*)(#.*)?$/.exec(url) ?? [];
    if (query === undefined) return url;
    const kept = query.split('&').filter((pair) => !pair.startsWith(`${name}=`));
    return `${path}?${kept.join('&')}${hash}`;
  }
}

function decode(text: string): string {
  const spaced = text.replace(/\+/g, ' ');
  try {
    return decodeURIComponent(spaced);
  } catch {
    return spaced;
  }
}
