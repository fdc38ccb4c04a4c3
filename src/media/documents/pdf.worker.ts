/** The part of the library that reads the files. */
import 'pdfjs-dist/build/pdf.worker.min.mjs';
