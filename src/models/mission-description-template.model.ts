import { ExtendModel, Model } from './decorators';
import { MissionDescription } from './mission-description.model';
import { person, query } from './shared/relations';

/** A template for campaigns. */
@ExtendModel({ extendedClass: 'MissionDescriptionTemplate', baseClass: 'MissionDescription' })
@Model({
  className: 'MissionDescriptionTemplate',
  collectionName: 'missiondescriptiontemplates',
  icon: 'campaign',
  ...query(person('creator')),
})
export class MissionDescriptionTemplate extends MissionDescription {}
