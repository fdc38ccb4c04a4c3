/** Why a page may show what is no longer so. */
export interface Back {
  /** Somebody sees the page for the first time after some minutes, or what it shows has changed while nobody did. */
  isOld: boolean;
  isOtherDay: boolean;
  /** The collections in which this client has written while another page was open. */
  written: ReadonlySet<string>;
}

export interface StandingPage {
  readonly element: HTMLElement;
  /** When its address has last named something else, which it then reads by itself. */
  readAt: number;
  /** What it shows has changed while nobody sees it. */
  isBehind: boolean;
  onBack(back: Back): unknown;
}

/** Also those that are kept while another one is open. */
export const standingPages = new Set<StandingPage>();
