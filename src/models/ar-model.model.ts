import { FormFieldType } from '@helpers/field-types';
import type { ARExperience } from './ar-experience.model';
import { Field, Model } from './decorators';
import type { Product } from './product.model';
import { Entity, type StoredFile } from './shared/entity';
import { videoFilters, videoMimeTypes } from './shared/mime-types';

const { autocomplete, multiphotos, photo, catalog, textarea } = FormFieldType;
/** Objects are recognised from all sides, pictures only from the front. */
const isObject = 'experience.mode == "object"';

/** A product that the augmented-reality view recognises, and what the view shows then. */
@Model({
  className: 'ARModel',
  collectionName: 'armodel',
  icon: 'shipment-smartphone-arrive',
  fields: ['*'],
  include: ['product', 'experience', 'document'],
})
export class ARModel extends Entity {
  @Field({
    type: autocomplete,
    title: 'AREXPERIENCE',
    collectionName: 'arexperience',
    required: true,
    columnDefinition: { name: 'name' },
  })
  experience?: ARExperience;
  experienceRef?: string;

  @Field({
    type: multiphotos,
    required: true,
    condition: isObject,
    multiple: true,
    allowLibrary: true,
    minPhotos: 2,
    maxPhotos: 30,
  })
  photos?: string[];

  @Field({ type: photo, required: true, condition: `not (${isObject})`, allowLibrary: true })
  photo?: string;

  @Field({ type: catalog, filterName: 'productRef', required: true, check: true, filterable: true, icon: 'product' })
  product?: Product;
  productRef?: string;

  @Field({ type: textarea, language: 'html' })
  info?: string;

  @Field({
    type: autocomplete,
    collectionName: 'files',
    filters: videoFilters,
    hiddenFields: 'mimeType',
    accept: videoMimeTypes.join(', '),
    filterable: false,
    sortable: false,
    columnDefinition: { name: '_downloadURL' },
  })
  document?: StoredFile;
  documentRef?: string;
}
