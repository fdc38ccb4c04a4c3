/** What outside services answer through the backend: animated pictures, photos, places, and a company's social network. */

export interface GifAnswer {
  data?: OutsideGif[];
  pagination?: { total_count: number; count: number; offset: number };
}

export interface OutsideGif {
  id: string;
  title?: string;
  type: string;
  embed_url: string;
  images?: { downsized?: { url?: string }; fixed_width_small?: { url?: string } };
}

export interface OutsidePhoto {
  id: string;
  description?: string | null;
  alt_description?: string | null;
  urls: { raw: string; full: string; thumb: string };
}

export interface PhotoSearchAnswer {
  total: number;
  results: OutsidePhoto[];
}

/** A place as map services describe it. */
export interface OutsidePlace {
  place_id?: string;
  formatted_address: string;
  /** A position is "APPROXIMATE" where only the town is known, not the house. */
  geometry?: { location: { lat: number; lng: number }; location_type?: 'APPROXIMATE' };
  address_components?: { long_name: string; short_name: string; types: string[] }[];
  /** How the place was found: "geocoder" for an address, "place" for a town. */
  source?: string;
}

export interface SocialGroup {
  id: string;
  name: string;
  icon?: string;
  cover?: string;
  description?: string;
}

/** A measure or a dimension that charts can ask the analysis service for. */
export interface CubeAnnotation {
  name: string;
  title: string;
  shortTitle: string;
  type: string;
}
export interface CubeMeta {
  name: string;
  title: string;
  measures: CubeAnnotation[];
  dimensions: CubeAnnotation[];
  segments: never[];
}
export interface CubeAnswer {
  queryType: string;
  pivotQuery: Record<string, unknown>;
  results: CubeResult[];
}
export interface CubeResult {
  query: Record<string, unknown>;
  data: Record<string, unknown>[];
  annotation: Record<'measures' | 'dimensions' | 'segments' | 'timeDimensions', Record<string, CubeAnnotation>>;
}
