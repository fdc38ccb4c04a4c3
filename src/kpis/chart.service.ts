import { Injectable } from '@angular/core';
import { getChartConfig } from './display/chart';
import { palette0 } from './display/palettes';

/** Makes charts of counted rows. */
@Injectable({ providedIn: 'root' })
export class ChartService {
  readonly palette0 = palette0;
  readonly getChartConfig = getChartConfig;
}
