/** The worker in which the library reads PDFs. */
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
