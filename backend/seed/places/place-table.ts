/** Title, street, postcode and town, longitude, latitude, and what is otherwise than at the other places. */
export type Place = readonly [title: string, street: string, town: string, longitude: number, latitude: number, more?: More];

interface More {
  /** The name for customers, where the title is a code. */
  name?: string;
  country?: string;
  timezone?: string;
  /** True where somebody has entered the address only. */
  isMadeByHand?: boolean;
}
/** The places by region. */
export type PlaceTable = Record<string, readonly Place[]>;
