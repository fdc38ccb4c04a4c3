/** What the menu at the left of the form creator offers. */
export enum CreatorMenuOption {
  /** Fields that are computed from others. */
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
