import { Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { LIST_SCHEMAS, LIST_TEMPLATE } from '@shell/pages/tabbed-list.page';
import { DocumentsPage } from './documents.page';

@Component({
  selector: 'documents-page',
  imports: [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class DocumentsMobilePageComponent extends DocumentsPage {}
