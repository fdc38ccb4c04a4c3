/** Opens the pages of the augmented-reality view, and answers their requests. */
import { Injectable, inject } from '@angular/core';
import { inTime } from '@core/platform/in-time';
import { nativeBridge } from '@core/platform/native-bridge';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { designSystemPipes } from '@helpers/format';
import { ignoreSecondClick } from '@helpers/second-click';
import { securedDocumentUrl } from '@helpers/secured-media';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import type { FormQuestion } from '@forms/engine/form-options';
import type { ARExperience } from '@models/ar-experience.model';
import { is } from '@models/filters';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import pageTexts from './pages/texts.en.json';
import type { ArModelRecord, ArPageFolder, ArPageMessage, ShareOfShelfCategory } from './protocol';

const FEATURES = ['2d_tracking', 'geo'];
/** In milliseconds: a page that takes longer will not load any more. */
const PATIENCE = 20_000;
/** In milliseconds: so soon a page reacts to the back button. */
const ANSWER_TIME = 1000;
const ICON = 'shipment-smartphone-arrive';
const CATEGORIES = ['COFFEE', 'TEA', 'CHOCOLATE'];

interface Visit {
  /** A dialog that the page has asked for is open over it. */
  isHidden: boolean;
  /** The page has loaded and answers calls. */
  isReady: boolean;
}

@Injectable({ providedIn: 'root' })
export class ArFlows {
  private readonly broker = inject(BrokerService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  /** The page that is open or loading. */
  private visit?: Visit;

  async showPriceActions(): Promise<void> {
    const entry = (text: string, handler: () => Promise<void>) => ({ text: this.translate.get(text), icon: ICON, handler });
    // These need the view of the native app.
    const measuring = [
      entry('SHAREOFSHELF', () => this.showAugmentedRealityShareOfShelf()),
      entry('STITCHING', () => this.showAugmentedReality('ar_stitching_camera')),
    ];
    await this.dialog.actionsheet({
      buttons: [
        entry('AUGMENTEDREALITY', () => this.showAugmentedRealityProductDetection()),
        ...(nativeBridge().arView.isAvailable ? measuring : []),
      ],
    });
  }

  /** Recognises the products of a set that the user chooses. Without the view, the information about the first product opens. */
  async showAugmentedRealityProductDetection(): Promise<void> {
    if (!(await this.checkLocation())) return;
    const picked = await this.utils.showEntityGrid({
      collectionName: 'arexperience',
      title: 'AREXPERIENCE',
      saveText: this.translate.get('ZUVEXAGO'),
      multiple: false,
      readonly: true,
      keepSelection: true,
      required: true,
      filters: [[is('wtoUrl', 'exists', true)]],
    });
    const experience = picked?.data as ARExperience | null | undefined;
    if (!experience?.wtoUrl) return;
    const models = await this.readModels(experience);
    if (!models) return;
    if (!nativeBridge().arView.isAvailable) return models[0] && this.showARModelInfo(models[0]);
    const page = experience.mode === 'object' ? 'experience_object_reco' : 'experience_image_reco';
    if (await this.open(page)) nativeBridge().arView.call('World.loadTargets', securedDocumentUrl(experience.wtoUrl), models);
  }

  async showAugmentedRealityShareOfShelf(): Promise<void> {
    if (!(await this.checkLocation()) || !(await this.open('share_of_shelf'))) return;
    const categories = CATEGORIES.map((key): ShareOfShelfCategory => ({ name: this.translate.get(key), size: 0 }));
    nativeBridge().arView.call('World.loadCategoriesAndMode', categories, true);
  }

  async showAugmentedReality(page: ArPageFolder): Promise<void> {
    if (await this.checkLocation()) await this.open(page);
  }

  /** Shows what is known about a product; resolves when that is closed. */
  async showARModelInfo(model: ArModelRecord): Promise<void> {
    await this.utils.showFormDynamic({
      data: model,
      options: {
        collectionName: 'armodel',
        title: model.product?.title,
        readonly: true,
        hideSaveButton: true,
        slidesTransform: (pages) => pages.map((page) => ({ ...page, items: shownOf(page.items, model) })),
      },
    });
  }

  private readModels({ _id }: ARExperience): Promise<ArModelRecord[] | undefined> {
    return this.utils.loadOrTell(async () => {
      const filters = [[is('experienceRef', 'eq', _id)]];
      const { data } = await firstValueFrom(
        this.broker.getAll<ArModelRecord>({ collectionName: 'armodel', filters, skip: 0, limit: -1 }),
      );
      const { currency } = designSystemPipes;
      return data.map((model) => ({ ...model, shownPrice: currency.transform(model.product?.price, true) }));
    });
  }

  private async checkLocation(): Promise<boolean> {
    if (!this.coreConfig.isNativeMobile() || (await this.mayKnowLocation())) return true;
    await showConfirm('', [this.translate.get('ZUVEXAOK')], this.translate.get('NEEDGEOPERMISSION'));
    return false;
  }

  private mayKnowLocation(): Promise<boolean> {
    return nativeBridge()
      .position.allow()
      .catch(() => false);
  }

  /** Opens a page. True when it has loaded and can be called. */
  private async open(page: ArPageFolder): Promise<boolean> {
    const { arView } = nativeBridge();
    if (!arView.isAvailable || this.visit) return false;
    const visit: Visit = (this.visit = { isHidden: false, isReady: false });
    this.listenForWayOut(true);
    try {
      await arView.check(FEATURES);
      if (this.visit !== visit) return false;
      arView.onMessage((message) => void this.wikitudeJSONObjectReceivedCallback(message as ArPageMessage));
      const address = `${this.coreConfig.getWikitudeAssetsUrl()}${page}/index.html`;
      await inTime(arView.load(address, FEATURES, { camera_position: 'back' }), PATIENCE, 'ARPAGEMISSING');
    } catch (error) {
      // The user has left the page meanwhile, and need not hear of the error.
      if (this.visit !== visit) return false;
      this.close();
      await this.dialog.alert('ERROR', [this.translate.get((error as Error).message)]);
      return false;
    }
    if (this.visit !== visit) return false;
    visit.isReady = true;
    const texts = Object.fromEntries(Object.keys(pageTexts).map((key) => [key, this.translate.get(key)]));
    arView.call('translate.loadTranslations', texts, this.translate.getCurrentLanguage());
    return true;
  }

  /** Does what the open page asks for. */
  private async wikitudeJSONObjectReceivedCallback(message: ArPageMessage): Promise<void> {
    const { visit } = this;
    if (!visit || visit.isHidden) return;
    const { arView } = nativeBridge();
    if (message?.action === 'closeWikitudePlugin') return this.close();
    if (message?.action === 'showProductInfo' && message.model) {
      visit.isHidden = true;
      arView.hide();
      try {
        await this.showARModelInfo(message.model);
      } catch {
        // Its code cannot be loaded; a message below the view says so.
        this.close();
        document.dispatchEvent(new Event('codeMissing'));
        return;
      }
      visit.isHidden = false;
      if (this.visit === visit) arView.show();
    }
    if (message?.action === 'sendCategoriesResult') {
      this.close();
      const measured = this.translate.get('CATEGORIESMEASURED', { smart_count: message.categories?.length ?? 0 });
      await showConfirm('', [this.translate.get('ZUVEXAOK')], measured);
    }
  }

  private close(): void {
    this.visit = undefined;
    this.listenForWayOut(false);
    nativeBridge().arView.close();
    ignoreSecondClick();
  }

  /** Listens to the back button and Escape, so that users can also leave a page that never finishes loading. */
  private listenForWayOut(isOpen: boolean): void {
    const change = isOpen ? 'addEventListener' : 'removeEventListener';
    document[change]('backbutton', this.onWayOut, true);
    document[change]('keyup', this.onWayOut, true);
  }

  private readonly onWayOut = (event: Event): void => {
    if (this.visit?.isHidden || (event instanceof KeyboardEvent && event.key !== 'Escape')) return;
    event.stopImmediatePropagation();
    if (event.type !== 'backbutton' || !this.visit?.isReady) return this.close();
    // The page closes its own dialogs first. When it does not react, pressing again leaves it.
    const { visit } = this;
    visit.isReady = false;
    setTimeout(() => (visit.isReady = true), ANSWER_TIME);
    nativeBridge().arView.call('goBack');
  };
}

/** The form with what people want to know about a product in front of them; a film is played there. */
function shownOf(items: FormQuestion[], { document: film }: ArModelRecord): FormQuestion[] {
  return items.flatMap((item): FormQuestion[] => {
    if (item.name === 'document')
      return film ? [{ ...item, title: 'VIDEO', type: FormFieldType.videoplayer, videoData: film }] : [];
    return item.name === 'product' || item.name === 'info' ? [item] : [];
  });
}
