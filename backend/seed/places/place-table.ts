/** Title, street, postcode and town, longitude, latitude. */
export type Place = readonly [title: string, street: string, town: string, longitude: number, latitude: number];
/** The places by region. */
export type PlaceTable = Record<string, readonly Place[]>;
