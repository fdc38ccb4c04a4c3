/** The entries of the menu on the left of the form creator. */
export enum CreatorMenuOption {
  /** Questions whose answers are computed from other answers. */
  formula = 'formula',
  blocks = 'fields',
  logic = 'logic',
  scoring = 'scoring',
  translate = 'translation',
  design = 'design',
  workflow = 'workflow',
}

const { formula, blocks, logic, scoring } = CreatorMenuOption;
export const defaultCreatorOptions: readonly CreatorMenuOption[] = [formula, blocks, logic, scoring];
