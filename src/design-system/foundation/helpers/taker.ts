/**
 * A function of a table or a property whose caller knows only roughly what it hands over: each may name more exactly what it
 * takes, as methods may.
 */
export type Taker<Given extends unknown[], Answer = unknown> = { take(...given: Given): Answer }['take'];
