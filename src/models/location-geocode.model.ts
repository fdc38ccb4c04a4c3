/*
 * Extends the store record for imports that are kept in `locations_geocode`, apart from the stores
 * themselves. It adds the outcome of the address lookup and redeclares two inherited properties to
 * give them other field options.
 */
import { ExtendModel, Field, Model } from './decorators';
import { Location } from './location.model';
import { choice, picture } from './shared/pickers';
import { query } from './shared/relations';

/** How the position of an imported store was found. */
export const geocodeStatusValues = ['file', 'geocoder', 'place', 'prediction', 'error'];

/** An imported store whose address is being looked up. */
@ExtendModel({ extendedClass: 'LocationGeocode', baseClass: 'Location', collectionName: 'locations_geocode' })
@Model({ className: 'LocationGeocode', collectionName: 'locations_geocode', ...query() })
export class LocationGeocode extends Location {
  @Field({ ...picture, title: 'PHOTO', exportOrder: 16, columnDefinition: { hide: true } })
  override imageData?: string;

  /**
   * `choice()` gets no arguments because `values` follows it: 'file' gets the title 'FILE', but
   * 'error' gets 'NOTONMAP'.
   */
  @Field({
    ...choice(),
    values: geocodeStatusValues.map((value) => ({ value, title: value === 'error' ? 'NOTONMAP' : value.toUpperCase() })),
    readonly: true,
    clearable: false,
    filterableAdvanced: true,
    suppressExport: true,
  })
  status?: string;

  @Field({ forceExport: true, exportOrder: 4, filterable: false, sortable: false })
  override _geoloc?: [number, number];
}
