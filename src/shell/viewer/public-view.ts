/** What a public link opens. Features bring a view for each `mode` of links by their table `publicModes`. */
import type { Type } from '@angular/core';
import type { Observable } from 'rxjs';

/** The query of the link. */
export interface PublicLink {
  mode: string;
  /** Opens the one record. */
  token?: string;
  id?: string;
  tenantRef?: string;
  /** Of a customer in line: his own visit, and what opens it. */
  visit?: string;
  visitToken?: string;
  language?: string;
  /** "true" and "false", as the address has them. */
  editable?: string;
  noDetail?: string;
  external?: string;
  nophoto?: string;
  /** The server that made the link: its id or its host. */
  env?: string;
}

export interface PublicView {
  component: Type<object>;
  /** What the component is given. */
  inputs: Record<string, unknown>;
  /** Stands above it. */
  title?: string;
  /** It has a header and scrolls by itself. */
  isWholePage?: boolean;
  /** Tells when the link shows something else, such as what was just sent. */
  endsWith?: Observable<unknown>;
}

const KEPT = 'viewer.link';

/** The address loses its query, so that the token is not seen; the tab remembers it for a reload. */
export function keepLink(query: Record<string, string>): PublicLink | undefined {
  if (Object.keys(query).length) sessionStorage.setItem(KEPT, JSON.stringify(query));
  const link = JSON.parse(sessionStorage.getItem(KEPT) ?? '{}') as Partial<PublicLink>;
  return link.mode ? (link as PublicLink) : undefined;
}
