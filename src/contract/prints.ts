import type { Route } from './routes';

export interface PdfRequest {
  filename: string;
  /** One after the other in one document. */
  files: PdfPage[];
}

export interface PdfPage {
  /** A page of this client: the viewer of public links in its mode "pdf". Its token is made when it is printed. */
  url: string;
  waitUntil?: string;
  timezone?: string;
  /** "LANDSCAPE", else upright. */
  orientation?: string;
}

export interface DrawingsRequest {
  filename: string;
  /** Each is a page: the text of an SVG, without scripts and files. */
  svg: string[];
}

export const printRoutes = {
  drawings: { method: 'POST', path: 'chart-export', access: 'session' } as Route<DrawingsRequest, { publicUrl: string }>,
  pdf: { method: 'POST', path: 'pdf-export', access: 'session' } as Route<PdfRequest, { publicUrl: string }>,
} as const;
