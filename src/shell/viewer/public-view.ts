/** The views that public links open. Features add one for each `mode` in their table `publicModes`. */
import type { Type } from '@angular/core';
import type { Observable } from 'rxjs';

/** The parameters of the link. */
export interface PublicLink {
  mode: string;
  /** The token that gives access to this record only. */
  token: string;
  id?: string;
  tenantRef?: string;
  /** For customers in a queue: their own visit, and the token for it. */
  visit?: string;
  visitToken?: string;
  language?: string;
  /** "true" or "false", as in the address. */
  editable?: string;
  noDetail?: string;
  external?: string;
  nophoto?: string;
  /** The server that has created the link, by its id or its host. */
  env?: string;
}

export interface PublicView {
  component: Type<object>;
  /** The inputs of the component. */
  inputs: Record<string, unknown>;
  /** The title above the component. */
  title?: string;
  /** The component has a header and scrolls itself. */
  isWholePage?: boolean;
  /** Emits when the link has something else to show, for example after a form was sent. */
  endsWith?: Observable<unknown>;
}

const KEPT = 'viewer.link';

/** Removes the parameters from the address, so that nobody sees the token. The tab remembers them for a reload. */
export function keepLink(query: Record<string, string>): PublicLink | undefined {
  if (Object.keys(query).length) sessionStorage.setItem(KEPT, JSON.stringify(query));
  const link = JSON.parse(sessionStorage.getItem(KEPT) ?? '{}') as Partial<PublicLink>;
  return link.mode && link.token ? (link as PublicLink) : undefined;
}
