/** The module exports nothing: importing it starts the worker. */
declare module 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
