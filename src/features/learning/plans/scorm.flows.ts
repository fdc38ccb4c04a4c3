/** What the field that plays a learning package needs from the client. */
import { Injectable, inject } from '@angular/core';
import type { ScormRegistration } from '@contract/learning.procedures';
import { ScormCloudService } from '@core/services/learning/scorm-cloud.service';
import type { Scorm } from '@models/scorm.model';
import { firstValueFrom } from 'rxjs';

interface Asked {
  scorm: Scorm;
  registrationId: string;
}

@Injectable({ providedIn: 'root' })
export class ScormFlows {
  private readonly scormCloud = inject(ScormCloudService);

  findScormAttempts = ({ courseId, learnerId }: { courseId: string; learnerId: string }) =>
    firstValueFrom(this.scormCloud.getAllScormRegistrations(courseId, learnerId));
  beginScorm = ({ scorm }: Asked) => firstValueFrom(this.scormCloud.registerScorm(scorm));
  resumeScorm = ({ registrationId }: Asked) => firstValueFrom(this.scormCloud.getScormLaunchLink(registrationId));
  previewScorm = ({ scorm }: Asked) => firstValueFrom(this.scormCloud.getScormPreviewLink(scorm));
  readScormAttempt = ({ registrationId }: Asked) => firstValueFrom(this.scormCloud.getScormRegistration(registrationId));
  readScormAnswers = ({ registration, since, until }: { registration: ScormRegistration; since: string; until: string }) =>
    firstValueFrom(this.scormCloud.extractAndTransformScormRuntimeInteractions(registration, since, until));
}
