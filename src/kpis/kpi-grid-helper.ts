/** The colours of states in charts and tables. */
interface StatusColour {
  name: string | boolean;
  value: string;
  /** The colour of text on this colour. */
  textValue: string;
  class: string;
  /** The place of the state in legends and stacks. */
  index: number;
}

/** The name, the colour and the place, then the colour of texts. The class is only given if it is not the name of the colour. */
type Row = [name: string | boolean, colour: string, index: number, text: string, className?: string];

// prettier-ignore
const STATES: Row[] = [
  ['finished', 'dark-to-light', 0, 'light-to-dark', 'black'],
  ['booked', 'warning', 1, 'dark'],
  ['available', 'accent', 2, 'dark'],
  ['archived', 'stable', 2, 'dark'],
  ['pausedmission', 'info', 2, 'dark'],
  ['paused', 'info', 2, 'dark'],
  ['visited', 'app-color', 3, 'light', 'visited'],
  ['notvisited', 'stable', 4, 'dark'],
  ['analyzed', 'app-color', 5, 'dark'],
  ['validated', 'success', 6, 'dark'],
  ['tobevalidated', 'stable', 7, 'light'],
  ['rejected', 'danger', 8, 'light'],
  ['progress', 'stable', 9, 'dark'],
  ['validationprogress', 'stable', 10, 'dark'],
  ['conformityprogress', 'stable', 11, 'dark'],
  ['conformityrelativeprogress', 'stable', 12, 'dark'],
  ['ontime', 'app-color', 13, 'app-color'],
  ['late', 'danger', 14, 'danger'],
  ['satisfactory', 'success', 15, 'success'],
  ['unsatisfactory', 'danger', 16, 'danger'],
  ['nonapplicable', 'dark-to-light', 17, 'light-to-dark', 'black'],
  ['treated', 'success', 18, 'success'],
  ['markdown', 'energized', 19, 'light'],
  ['withdrawal', 'danger', 20, 'light'],
  [true, 'success', 19, 'light'],
  [false, 'danger', 20, 'light'],
];

const colours: readonly StatusColour[] = STATES.map(([name, colour, index, text, className = colour]) => ({
  name,
  index,
  class: className,
  value: `var(--${colour})`,
  textValue: `var(--${text})`,
}));
const byName = new Map(colours.map((colour) => [colour.name, colour]));

export class KpiGridHelper {
  /** All colours are variables of the theme. */
  static readonly colors = colours;

  static getColor(state: unknown): StatusColour | undefined {
    return byName.get(state as string | boolean);
  }
}
