/*
 * The home widget for contacts: it only names the kind, from which the base class builds the list
 * and the create action.
 */
import { Component } from '@angular/core';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { StoreRecordsWidget } from './store-records-widget';

@Component({ selector: 'app-contacts-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class ContactsGridComponent extends StoreRecordsWidget {
  protected readonly kind = this.kinds.contacts;
}
