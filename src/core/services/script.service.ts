/** Scripts of outside services, and the parameters of addresses. */
import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class ScriptService {
  private readonly loading = new Map<string, Promise<true>>();

  /** Resolves once the script has run. A script is loaded once; after a failure the next call tries again. */
  loadScript(url: string): Promise<true> {
    const loading = this.loading.get(url) ?? this.addScript(url);
    this.loading.set(url, loading);
    return loading;
  }

  /** Null without the parameter, empty when it stands there without a value. */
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

  private addScript(url: string): Promise<true> {
    return new Promise((resolve, reject) => {
      const script = Object.assign(document.createElement('script'), { src: url, async: true });
      script.onload = () => resolve(true);
      script.onerror = () => {
        this.loading.delete(url);
        script.remove();
        reject(new Error(`The script ${url} does not load.`));
      };
      document.head.append(script);
    });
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
