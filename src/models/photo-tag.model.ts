import { Field, Model } from './decorators';
import { tagPicker } from './shared/pickers';

/** Tags for all the photos chosen in a list. */
@Model({ className: 'PhotoTag' })
export class PhotoTag {
  @Field('PhotoTag', { ...tagPicker('photos'), title: 'ZUVEXATAGS' })
  tags?: string[];
}
