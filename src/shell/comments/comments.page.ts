import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '../lists/app-grid.component';
import { PageHeaderComponent } from '../pages/page-header.component';
import { BaseCommentsPage } from './base-comments.page';
import { AppInputBarComponent } from './input-bar.component';

/** The comments on a record, in a dialog or in a panel beside the record. */
@Component({
  selector: 'app-comments-page',
  imports: [AppGridComponent, AppInputBarComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './comments.page.html',
  styleUrl: './comments.page.css',
})
export class AppCommentsPageComponent extends BaseCommentsPage {}
