/*
 * Frames a page about one record together with its comments. The page hands itself in as an input,
 * which gives the template access to its public members, and in turn reaches the comments panel
 * through this component's query.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, inject, input, viewChild } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import '@design-system/foundation/components/zux-icon-button';
import { lateCode } from '../pages/late-code';
import type { CommentedPage } from './commented.page';
import { CommentsButtonComponent } from './comments-button.component';
import { AppCommentsPageComponent } from './comments.page';

/** The head of a page about one record, its content, and the comments beside it. */
@Component({
  selector: 'app-commented-frame',
  imports: [AppCommentsPageComponent, CommentsButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './commented-frame.component.html',
  styleUrl: './commented.page.css',
  styles: ':host { display: contents }',
  host: { '[class.web]': 'isWeb' },
})
export class CommentedFrameComponent {
  /**
   * The page's class is imported as a type only. It imports this component as a value, so a value
   * import here would make the two modules depend on each other at run time.
   */
  readonly page = input.required<CommentedPage>();
  /** The key of a text. */
  readonly heading = input.required<string>();
  readonly hasCommentsButton = input(true);
  /**
   * Undefined until the panel is drawn; until then toggleComments of the page does nothing.
   */
  readonly panel = viewChild<ElementRef<HTMLElement>>('panel');
  protected readonly hasCode = lateCode(() => import('./comments.page'));
  protected readonly isWeb = inject(CoreConfigService).isWeb();
}
