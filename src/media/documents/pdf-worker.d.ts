/** The module exports nothing: importing it starts the worker. */
declare module 'pdfjs-dist/build/pdf.worker.min.mjs';
