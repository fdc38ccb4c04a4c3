import { Field, Model } from './decorators';
import { tagPicker } from './shared/pickers';

/** Sets tags for all photos that were chosen in a list. */
@Model({ className: 'PhotoTag' })
export class PhotoTag {
  @Field({ ...tagPicker('photos'), title: 'ZUVEXATAGS' })
  tags?: string[];
}
