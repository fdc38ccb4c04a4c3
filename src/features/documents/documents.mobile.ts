/*
 * Joins the shared list template to the lists of the documents page, adding no behaviour of its
 * own.
 */
import { Component } from '@angular/core';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE } from '@shell/pages/tabbed-list.page';
import { DocumentsPage } from './documents.page';

@Component({
  selector: 'documents-page',
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class DocumentsMobilePageComponent extends DocumentsPage {}
