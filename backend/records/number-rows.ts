/** Some numbers of each of many records, found by its id. Half a million records take 20 MB. */
import { stableId } from '../database/ids';

const FEWEST = 1024;

/** The numbers of some rows, each kind of them in a list. */
export interface Columns {
  ids: Float64Array;
  kinds: Uint32Array;
  people: Uint32Array;
  moments: Float64Array;
  amounts: Float64Array;
}

export class NumberRows implements Columns {
  length = 0;
  ids: Float64Array;
  kinds: Uint32Array;
  people: Uint32Array;
  moments: Float64Array;
  amounts: Float64Array;
  /** Where the row of an id is: at the place that its number says, or at one of the next. 0 stands for none. */
  private places: Uint32Array;

  /** Begins with a quarter more rows than `expected`, because the lists are copied when they grow, and others wait for that. */
  constructor(expected = 0) {
    const size = Math.max(FEWEST, Math.ceil(expected * 1.25));
    [this.kinds, this.people] = [new Uint32Array(size), new Uint32Array(size)];
    [this.moments, this.amounts, this.ids] = [new Float64Array(size), new Float64Array(size), new Float64Array(size)];
    this.places = placesFor(size);
  }

  /** The row of a record. One that was not there before is added at the end. */
  rowOf(id: string): number {
    // 52 bits: among millions of records no two are the same.
    return this.rowWith(Number.parseInt(stableId(id).slice(0, 13), 16));
  }

  /** The same by the number that stands in `ids`. */
  rowWith(number: number): number {
    const place = this.placeOf(number);
    const known = this.places[place]!;
    if (known) return known - 1;
    const row = this.length++;
    this.ids[row] = number;
    this.places[place] = this.length;
    if (this.length === this.ids.length) this.grow();
    return row;
  }

  /** Some rows as they are now. */
  copy(from: number, to: number): Columns {
    const { ids, kinds, people, moments, amounts } = this;
    const some = <List extends Uint32Array | Float64Array>(list: List) => list.slice(from, Math.min(to, this.length)) as List;
    return { ids: some(ids), kinds: some(kinds), people: some(people), moments: some(moments), amounts: some(amounts) };
  }

  private placeOf(number: number): number {
    const last = this.places.length - 1;
    let place = number & last;
    while (this.places[place] && this.ids[this.places[place]! - 1] !== number) place = (place + 1) & last;
    return place;
  }

  private grow(): void {
    const longer = <List extends Uint32Array | Float64Array>(list: List): List => {
      const twice = new (list.constructor as new (length: number) => List)(2 * list.length);
      twice.set(list);
      return twice;
    };
    this.kinds = longer(this.kinds);
    this.people = longer(this.people);
    this.moments = longer(this.moments);
    this.amounts = longer(this.amounts);
    this.ids = longer(this.ids);
    this.places = placesFor(this.ids.length);
    for (let row = 0; row < this.length; row++) this.places[this.placeOf(this.ids[row]!)] = row + 1;
  }
}

/** At least twice as many as rows, and a power of two. */
const placesFor = (rows: number): Uint32Array => new Uint32Array(2 ** Math.ceil(Math.log2(2 * rows)));
