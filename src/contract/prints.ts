import type { Route } from './routes';

export interface PdfRequest {
  filename: string;
  /** The pages that make up the document, in this order. */
  files: PdfPage[];
}

export interface PdfPage {
  /**
   * The address of a page of this client, shown by the viewer of public links in its mode "pdf". The backend adds the token
   * when it prints.
   */
  url: string;
  waitUntil?: string;
  timezone?: string;
  /** "LANDSCAPE"; anything else prints upright. */
  orientation?: string;
}

export interface DrawingsRequest {
  filename: string;
  /** One SVG for each page, as text, without scripts and linked files. */
  svg: string[];
}

export const printRoutes = {
  drawings: { method: 'POST', path: 'chart-export', access: 'session' } as Route<DrawingsRequest, { publicUrl: string }>,
  pdf: { method: 'POST', path: 'pdf-export', access: 'session' } as Route<PdfRequest, { publicUrl: string }>,
} as const;
