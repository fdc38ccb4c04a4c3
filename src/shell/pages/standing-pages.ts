/** Why the content of a page may be outdated. */
export interface Back {
  /** The page was not seen for some minutes, or its content has changed meanwhile. */
  isOld: boolean;
  isOtherDay: boolean;
  /** Collections to which this client has written while another page was open. */
  written: ReadonlySet<string>;
}

export interface StandingPage {
  readonly element: HTMLElement;
  /** When the page was made, or its address last changed. It has read its content itself then. */
  readAt: number;
  /** The content has changed while the page was not seen. */
  isBehind: boolean;
  /** The page has to be asked before it is left. */
  isGuarded?: boolean;
  onBack(back: Back): unknown;
}

/** All pages that exist, including those that are kept while another one is open. */
export const standingPages = new Set<StandingPage>();
