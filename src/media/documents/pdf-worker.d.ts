/** It starts by itself, and has nothing to give. */
declare module 'pdfjs-dist/build/pdf.worker.min.mjs';
