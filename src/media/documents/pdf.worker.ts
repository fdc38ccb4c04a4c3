/** The worker in which the library reads PDFs. */
import 'pdfjs-dist/build/pdf.worker.min.mjs';
