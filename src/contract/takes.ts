/**
 * Says what a procedure takes and answers. The backend checks each call by this before its handler runs, and the compiler
 * reads the types of the parameters from it.
 */
import type { EntityBase } from './wire';

/** The kinds of values that come from outside; `http/shapes.ts` of the backend has their checks. */
export interface Kinds {
  text: string;
  /** A short text: one that is remembered, searched for or checked by a pattern. */
  name: string;
  /** Moments in the text of a request have already become dates. */
  date: string | Date;
  /** Each text counts once, however often it is named. */
  texts: string[];
  number: number;
  flag: boolean;
  record: Record<string, unknown>;
  records: EntityBase[];
  list: unknown[];
  /** The address of a file, or what is known of it. */
  file: unknown;
  /** The handler checks it, or only stores it. */
  any: unknown;
}
export type Kind = keyof Kinds;
/** The kinds of fields by their names; with "?" a field may be missing. */
export type Shape = Record<string, Kind | `${Kind}?`>;

type Optional<S extends Shape> = { [F in keyof S]: S[F] extends `${string}?` ? F : never }[keyof S];
type KindOf<K> = K extends `${infer Plain}?` ? Plain : K;
type ValueOf<K> = Kinds[KindOf<K> & Kind];
type Params<S extends Shape> = { [F in Exclude<keyof S, Optional<S>>]: ValueOf<S[F]> } & {
  [F in Optional<S>]?: ValueOf<S[F]>;
};

/** What a closer type of a field may be: it has to pass the check of the field's kind. */
type Fitting<K> =
  | (KindOf<K> extends 'record' ? object : KindOf<K> extends 'records' ? object[] : ValueOf<K>)
  | (K extends `${string}?` ? null | undefined : never);

export interface Procedure<P, Data> {
  /** Missing where the handler itself checks a list. */
  shape?: Shape;
  /** Carries the types for the compiler; it is never set. */
  readonly types?: { params: P; data: Data };
}

interface Taking<S extends Shape, P> {
  /** Names closer types of some fields, such as `{ query?: Where }` for a "record?". */
  with<Closer extends { [F in keyof Closer]: F extends keyof S ? Fitting<S[F]> : never }>(): Taking<
    S,
    Omit<P, keyof Closer> & Closer
  >;
  answers<Data>(): Procedure<P, Data>;
}

export function takes<const S extends Shape>(shape: S): Taking<S, Params<S>> {
  const taking = { with: () => taking, answers: () => ({ shape }) } as Taking<S, Params<S>>;
  return taking;
}

/** For the one procedure whose body is a list: its handler checks the members. */
export const takesList = <Member>() => ({ answers: <Data>(): Procedure<Member[], Data> => ({}) });
