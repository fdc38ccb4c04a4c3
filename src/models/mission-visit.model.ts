/*
 * Describes the form for entering a visit: the store, the day, the times, the type and a
 * description. Choosing a store or changing the start runs a hook that can adjust other values of
 * the form. The tenants that must give a visit type are read from the settings once, when the
 * class is defined.
 */
import { settings } from '@core/platform/settings';
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { endMovesWithStart } from './shared/form-hooks';
import { visitLocation } from './shared/location-form';
import { translationPicker } from './shared/pickers';

const { text, textarea, date, time, autocomplete } = FormFieldType;

/** A visit to a store. It is stored as a finished mission. */
@Model({ className: 'MissionVisit' })
export class MissionVisit {
  /**
   * Not visible in the form, but exported all the same through `forceExport`.
   */
  @Searchable()
  @Field({
    type: text,
    visible: false,
    forceExport: true,
    exportOrder: 22,
    filterable: true,
    filterableAdvanced: true,
  })
  _id?: string;

  @Field({ type: autocomplete, collectionName: 'locations', required: true, onChange: visitLocation })
  location?: Location;
  locationRef?: string;

  @Field({
    type: date,
    title: 'DATE',
    required: true,
    sortable: true,
    filterable: true,
    icon: 'calendar',
  })
  finishedDate?: string | Date;

  /**
   * The hook gets the name of the end field as a string, so renaming `endTime` means changing it
   * here too.
   */
  @Field({ type: time, onChange: endMovesWithStart('endTime', true) })
  startTime?: string;

  /** An end before the start is on the next day. */
  @Field({ type: time })
  endTime?: string;

  /** The text key of the type of visit. */
  @Field({
    ...translationPicker('isVisitType'),
    idOnly: true,
    idAttributeName: 'key',
    required: { type: 'tenant', operator: 'in', value: settings.visitTypeTenants },
    placeholder: 'SELECTVISITTYPE',
    clearable: true,
  })
  visitType?: string;

  @Searchable()
  @Field({ type: textarea, title: 'DESCRIPTION', icon: 'align-left' })
  visitDescription?: string;

  address?: string;
  /**
   * Longitude comes first, then latitude, as in the missions that visits are stored as.
   */
  _geoloc?: [number, number];
}
