/**
 * A function in a table or property whose caller knows the type of its arguments only roughly: each function may declare a
 * more exact type, which TypeScript allows only for methods.
 */
export type Taker<Given extends unknown[], Answer = unknown> = { take(...given: Given): Answer }['take'];
