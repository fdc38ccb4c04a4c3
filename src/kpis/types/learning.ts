/** The progress of people in their courses, and their results in quizzes. The backend calculates these figures. */
import type { LearnerFigure } from '@contract/routes';
import { translateKey } from '@helpers/texts';
import type { ChartDefinition, KpiDataRow, KpiFormValues, KpiMapTransform } from '../kpi-type';
import { BaseKpi } from './base-kpi';

/** The columns, each with its upper limit. */
const COLUMNS: [upTo: number, title: string, color: string, textColor: string][] = [
  [0, '0%', 'danger', 'black'],
  [0.2, '0% - 20%', 'accent-20', 'light'],
  [0.4, '20% - 40%', 'accent-40', 'light'],
  [0.6, '40% - 60%', 'accent-60', 'light'],
  [0.8, '60% - 80%', 'accent-80', 'light'],
  [Infinity, '80% - 100%', 'app-color', 'light'],
];

abstract class QuelmKpi extends BaseKpi {
  static readonly isRemote = true;

  static getAggregate(): null {
    return null;
  }

  /** Columns without any people are shown as well. */
  static lineChartMapTransform(title: string): KpiMapTransform {
    return (answer) => {
      const serie = translateKey(title);
      const rows = COLUMNS.map(([, _id, color, textColor], order) => ({
        _id,
        serie,
        order,
        value: 0,
        keys: [] as string[],
        color: `var(--${color})`,
        textColor: `var(--${textColor})`,
      }));
      for (const { id, value } of answer as unknown as LearnerFigure[]) {
        const row = rows[COLUMNS.findIndex(([upTo]) => value <= upTo)];
        if (!row) continue;
        row.value++;
        if (!row.keys.includes(id)) row.keys.push(id);
      }
      return rows satisfies KpiDataRow[];
    };
  }
}

/** A chart with six columns, which shows how many people have reached which percentage. */
const spread = (title: string) =>
  class extends QuelmKpi {
    static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
      super.getChartDefinition(values, definition);
      definition.showAs = values.showAs ?? 'chart';
      Object.assign(definition, { type: 'column', collectionName: 'user', groupByDate: false });
    }

    static getMapTransform(): KpiMapTransform {
      return this.lineChartMapTransform(title);
    }
  };

/** A single percentage for all people together, with two decimals at most. */
class OneFigure extends QuelmKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.showAs = 'micro';
  }

  static getMapTransform(): KpiMapTransform {
    return (answer) => {
      const { value } = answer as { value?: number | null };
      return { value: `${Math.round(10_000 * (value ?? 0)) / 100} %` };
    };
  }
}

/** The names are those that definitions use. */
export const LEARNING_KPIS = {
  KPIQUELMUSERSCOURSESPROGRESS: OneFigure,
  KPIQUELMAVERAGEQUIZZESSUCCESS: OneFigure,
  KPIQUELMAVERAGEPROGRESSION_USERSREPARTITION: spread('KPIQUELMAVERAGEPROGRESSION_USERSREPARTITION'),
  KPIQUELMAVERAGEQUIZZESSUCCESS_USERSREPARTITION: spread('KPIQUELMAVERAGEQUIZZESSUCCESS_USERSREPARTITION'),
  KPIQUELMUSERSCOURSESREPARTITION: spread('KPIQUELMUSERSCOURSESREPARTITION'),
  KPIQUELMAVERAGEQUIZZESREPARTITION: spread('KPIQUELMAVERAGEQUIZZESREPARTITION'),
};
