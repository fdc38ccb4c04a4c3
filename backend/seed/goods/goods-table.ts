export type Good = readonly [title: string, drawing: string, colour: string, price: number, line: string];
/** The goods by catalogue and kind. */
export type GoodsTable = Record<string, Record<string, readonly Good[]>>;
