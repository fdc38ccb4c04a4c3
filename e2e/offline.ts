/** A phone that runs the client's services without its pages, and whose network can fail at any moment. */
import type { EntityBase, Where } from '../src/contract/wire';
import type { BrowserContext, JSHandle, Page, Request, Route } from 'playwright/test';
import type { RunningBackend } from './backend';
import { startServices } from './services';
import type { Services } from './services.entry';

/**
 * What goes wrong with a request. "cut": it is not sent. "held": it waits for `release`. "late": its answer waits for
 * `release`. "lost": its answer gets lost. A number: it is answered with this status.
 */
type Mishap = 'cut' | 'held' | 'late' | 'lost' | number;

export class Phone {
  private readonly mishaps: { at: RegExp; what: Mishap; after: number }[] = [];
  private isCut = false;
  private isSilent = false;
  /** How many times something went wrong. */
  cuts = 0;
  /** The requests that were sent to the backend, such as `POST /api/notes/aggregate {"params": …}`. */
  readonly requests: string[] = [];
  /** Lets the request or answer go on that is being held back. */
  release = (): void => undefined;
  isHolding = false;
  private page!: Page;
  private services!: JSHandle<Services>;

  constructor(
    private readonly context: BrowserContext,
    private readonly backend: RunningBackend,
  ) {}

  async start(user?: string): Promise<void> {
    this.page = await this.context.newPage();
    await this.page.route('**/*', (route, request) => this.answer(route, request));
    await this.page.addInitScript(
      (network) => {
        sessionStorage.setItem('played-device', 'phone');
        sessionStorage.setItem('played-phone', JSON.stringify({ network }));
      },
      this.isCut ? 'none' : 'wifi',
    );
    await startServices(this.page, user && (await this.backend.signIn(user)));
    this.services = await this.page.evaluateHandle(() => window.services);
  }

  /** Restarts the client, as when the device closes the app: all work stops where it is. */
  async restart(): Promise<void> {
    this.cuts++;
    await this.page.close();
    await this.start();
  }

  async cut(): Promise<void> {
    this.isCut = true;
    this.cuts++;
    await this.page.evaluate(() => window.playedPhone.set({ network: 'none' }));
  }

  /**
   * From now on nothing is answered, though the phone has a network: of the requests, every other one gets lost, and the rest
   * arrive.
   */
  fallSilent(): void {
    this.isSilent = true;
    this.cuts++;
  }

  async connect(): Promise<void> {
    this.isCut = this.isSilent = false;
    await this.page.evaluate(() => window.playedPhone.set({ network: 'wifi' }));
  }

  /** Lets one of the next requests go wrong: the first that matches, or a later one, with `after` others before it. */
  fail(at: RegExp, what: Mishap, after = 0): void {
    this.mishaps.push({ at, what, after });
  }

  /** From now on no request goes wrong. */
  forgive(): void {
    this.mishaps.length = 0;
  }

  async signIn(user: string): Promise<void> {
    const token = await this.backend.signIn(user);
    await this.run((services, given) => services.signIn(given), token);
  }

  /** Ends the session, as the client does at the logout. */
  async signOut(): Promise<void> {
    await this.run(async ({ session, broker }) => {
      session.clear();
      await broker.clearDatabase();
    });
  }

  /** Chooses a file of the device in a new input of the page. */
  async pick(path: string): Promise<void> {
    await this.page.evaluate(() => document.body.append(Object.assign(document.createElement('input'), { type: 'file' })));
    await this.page.setInputFiles('input', path);
  }

  /** The records that the backend has, read as an administrator. */
  async onBackend(collection: string, where: Where): Promise<EntityBase[]> {
    const filter = encodeURIComponent(JSON.stringify({ where }));
    const headers = { Authorization: `Bearer ${await this.backend.signIn('admin@marigold.example')}` };
    const address = onThisMachine(this.backend.addressOf('tolvarin'));
    const answer = await fetch(`${address}/api/${collection}?filter=${filter}`, { headers });
    return (await answer.json()) as EntityBase[];
  }

  /** Runs code in the page with the client's services. */
  run<Result, Argument = undefined>(
    action: (services: Services, argument: Argument) => Result,
    argument?: Argument,
  ): Promise<Awaited<Result>> {
    return this.services.evaluate(action as never, argument) as Promise<Awaited<Result>>;
  }

  private async answer(route: Route, request: Request): Promise<void> {
    const { pathname } = new URL(request.url());
    if (request.resourceType() === 'document') return route.fulfill({ contentType: 'text/html', body: '' });
    const isJson = request.headers()['content-type']?.includes('json');
    const call = `${request.method()} ${pathname} ${(isJson && request.postData()) || ''}`;
    this.requests.push(call);
    if (this.isCut) return route.abort('internetdisconnected');
    if (this.isSilent) return void (this.requests.length % 2 && (await route.fetch({ url: onThisMachine(request.url()) })));
    const mishap = this.mishaps.find(({ at }) => at.test(call));
    if (!mishap || mishap.after-- > 0) return route.continue();
    this.mishaps.splice(this.mishaps.indexOf(mishap), 1);
    this.cuts++;
    if (typeof mishap.what === 'number') {
      const name = mishap.what === 401 ? 'LOGOUT' : 'Refused';
      return route.fulfill({ status: mishap.what, json: { error: { name, message: name } } });
    }
    if (mishap.what === 'held') {
      await this.hold();
      return route.continue();
    }
    if (mishap.what === 'cut') return route.abort('connectionreset');
    const response = await route.fetch({ url: onThisMachine(request.url()) });
    if (mishap.what === 'lost') return route.abort('connectionreset');
    await this.hold();
    return route.fulfill({ response });
  }

  private async hold(): Promise<void> {
    this.isHolding = true;
    await new Promise<void>((resolve) => (this.release = resolve));
    this.isHolding = false;
  }
}

/** The address of a backend for requests from Node, which cannot resolve host names below "localhost" as browsers do. */
export const onThisMachine = (address: string): string => address.replace(/\/\/\w+\.localhost/, '//localhost');

declare global {
  interface Window {
    /** Plays the device on which the client runs. */
    playedPhone: {
      set(state: { network?: string; update?: string }): void;
      pressBack(): void;
      pause(): void;
      resume(): void;
      scan(code: string): void;
    };
  }
}
