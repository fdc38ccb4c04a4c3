/** Lets the user edit the public page of a store or aisle, and shows the QR code that leads to it. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { MissionPapersService } from '@core/services/missions/mission-papers.service';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@helpers/escape-markup';
import { translateStoredText } from '@helpers/text';
import type { FormPage } from '@forms/engine/form-options';
import type { Mission } from '@models/mission.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * `locationRef` matters for an aisle, where it names the store. For a store, `_id` is used
 * instead.
 */
type Place = { _id: string; title?: string; locationRef?: string };
/**
 * Callers may pass the singular or the plural. The methods test only how the word starts, so both
 * forms lead to the same result.
 */
export type PlaceType = 'location' | 'locations' | 'aisle' | 'aisles';

/**
 * Used both to choose the fields of the form and to build the patch, so what the user sees and
 * what is stored stay the same set.
 */
const WORDS = ['externalInfo', 'externalInfoAfter', 'externalAllowDetail'];

@Injectable({ providedIn: 'root' })
export class HistoryLinkFlows {
  private readonly utils = inject(UtilsService);
  private readonly papers = inject(MissionPapersService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly formThenSave = inject(FormThenSave);

  /** Returns nothing if no campaign is open to visitors. */
  async sendEntityExternalLinkRaw({ _id, locationRef }: Place, type: PlaceType): Promise<string | undefined> {
    const isAisle = type.startsWith('aisle');
    const campaignIds = await firstValueFrom(this.papers.getExternalMissionDescriptionIds());
    // The last argument is the store: an aisle passes its `locationRef`, while a store passes its
    // own `_id` a second time.
    return this.papers.getExternalHistoryLink(
      isAisle ? 'aisle' : 'location',
      _id,
      campaignIds,
      isAisle ? (locationRef ?? '') : _id,
    );
  }

  /**
   * The loader covers only the making of the link and is over before the code or the alert
   * appears. Without a link the user is told that no campaign is open.
   */
  async showHistoryCode(place: Place, type: PlaceType): Promise<void> {
    return this.utils.attempt(async () => {
      const link = await this.utils.whileLoading(() => this.sendEntityExternalLinkRaw(place, type));
      if (link) await this.utils.showQRCode(link, escapeMarkup(place.title ?? ''));
      else await this.dialog.alert('CODEFORVISITORS', 'NOOPENCAMPAIGN', 'warning', 'energized');
    });
  }

  /** Shows a link with which people without an account can read a mission. With `editable` they can fill it in, once. */
  async showMissionLink({ _id, title = '' }: Pick<Mission, '_id' | 'title'>, editable = false): Promise<void> {
    return this.utils.attempt(async () => {
      const link = await this.utils.whileLoading(() => this.papers.getExternalLink(_id, editable));
      // Unlike `showHistoryCode`, this shows nothing if there is no link. The stored title is
      // translated first and escaped after that.
      if (link) await this.utils.showQRCode(link, escapeMarkup(translateStoredText(title)), true);
    });
  }

  /** Stores only the texts, so that changes by others are kept. True if they were stored. */
  async editHistoryWords({ _id }: Place, type: PlaceType): Promise<boolean> {
    const isAisle = type.startsWith('aisle');
    // The broker wants the name of the collection in the plural, while the form options below want
    // `Aisle` or `Location`. The two must not be mixed up.
    const collectionName = isAisle ? 'aisles' : 'locations';
    try {
      // Loads the current record, because the caller's `place` may lack the texts. Only its `_id`
      // is used here.
      const data = await firstValueFrom(this.broker.getById<EntityBase>(collectionName, _id));
      if (!data) return false;
      // Turns all pages of the form into one. It keeps the settings of the first page, empties its
      // title and collects the wanted fields from every page, so a text on page 1 and a switch on
      // page 3 end up side by side.
      const wordsOnly = (pages: FormPage[]): FormPage[] => [
        { ...pages[0], title: '', items: pages.flatMap(({ items }) => items).filter(({ name }) => WORDS.includes(name)) },
      ];
      const options = {
        collectionName: isAisle ? 'Aisle' : 'Location',
        title: 'WORDSFORVISITORS',
        noTenant: true,
        slidesTransform: wordsOnly,
      };
      const saved = await this.formThenSave.open({ data, options }, async (entered) => {
        // A field without a value is sent as null, which clears it. As `undefined` it would vanish
        // from a JSON body, and the old text could stay. `false` is kept, because `??` replaces
        // only null and undefined.
        const words = Object.fromEntries(WORDS.map((name) => [name, entered[name] ?? null]));
        await firstValueFrom(this.broker.patch(collectionName, { _id, ...words }));
        return true;
      });
      // The callback gives true only after the patch has succeeded. Any other result, such as that
      // of a form closed without saving, becomes false.
      return saved === true;
    } catch (error) {
      await this.utils.showGenericError(error);
      return false;
    }
  }
}
