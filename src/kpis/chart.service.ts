import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { ProceduresService } from '@core/data/procedures.service';
import type { Observable } from 'rxjs';
import { getChartConfig } from './display/chart';
import { palette0 } from './display/palettes';

/** Makes charts of counted rows. */
@Injectable({ providedIn: 'root' })
export class ChartService {
  readonly palette0 = palette0;
  readonly getChartConfig = getChartConfig;
  private readonly procedures = inject(ProceduresService);
  private readonly coreConfig = inject(CoreConfigService);

  /** Where the outside service shows the view, for the next minutes: on a page, or as a PDF. */
  getTableauUrl(path: string, asPdf = false): Observable<string> {
    return this.procedures.call('getTableauUrl', { path, asPdf, device: this.coreConfig.isWeb() ? 'desktop' : 'phone' });
  }
}
