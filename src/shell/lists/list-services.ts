/*
 * Gathers injected services into one plain object, together with a few answers worked out from
 * them. `listServices` has to run in an injection context, such as a field initializer or a
 * constructor, because `inject` throws elsewhere. Two more services are fetched by a dynamic
 * import when their function is called.
 */
import { Injector, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { DataHelperService } from '@core/data/data-helper.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';
import { GroupsBelow } from './groups-below';

/** The services that the parts of a list use. They get them as an argument, so that each part can be tested alone. */
export function listServices() {
  const injector = inject(Injector);
  const authentication = inject(AuthenticationService);
  const dataHelper = inject(DataHelperService);
  const config = inject(CoreConfigService);
  return {
    broker: inject(BrokerService),
    dialog: inject(DialogService),
    forms: inject(FormThenSave),
    log: inject(LogService),
    network: inject(NetworkService),
    realtime: inject(RealtimeService),
    session: inject(SessionService),
    translate: inject(TranslateService),
    utils: inject(UtilsService),
    rules: { dataHelper, edition: config.getAppType(), groupsBelow: inject(GroupsBelow) },
    isWeb: config.isWeb(),
    // Asked anew at each call, unlike `isWeb` and `edition`, which keep the value from when the
    // object was made.
    isAdmin: () => authentication.isAdmin(),
    hasTags: (collectionName: string) => dataHelper.hasTags(collectionName),
    // After the `await` there is no injection context left, so the lookup goes through the
    // `injector` kept above. The record's own keys are passed as the field names.
    openTexts: async (record: object) =>
      injector.get((await import('@core/services/stored-texts')).StoredTexts).open(record, Object.keys(record)),
    print: async () => injector.get((await import('./print.service')).PrintService),
  };
}
