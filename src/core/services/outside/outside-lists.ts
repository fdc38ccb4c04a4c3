/** Lists of outside services. Pickers and grids read them like collections, by the names given here. */
import type { Injector } from '@angular/core';
import type { GetAllOptions, PagedResult, TagList } from '@core/data/broker-options';
import { addOutsideCollection } from '@core/data/outside-collections';
import { plainText } from '@helpers/plain-text';
import type { FilterField } from '@models';
import { catchError, firstValueFrom, from, map, of, timeout } from 'rxjs';

/** Milliseconds after which a service that has not answered counts as failed. */
const PATIENCE = 15_000;

type Page = PagedResult<object>;
interface Asked {
  search?: string | null;
  skip: number;
  limit: number;
  extraParams?: GetAllOptions['extraParams'];
  tags?: string[];
}

/** One page of a list that the service answers as a whole. */
const pageOf = (rows: object[], { skip, limit }: Asked): Page => ({ count: rows.length, data: rows.slice(skip, skip + limit) });

async function addresses(asked: Asked, injector: Injector): Promise<Page> {
  const maps = injector.get((await import('./googlemaps.service')).GooglemapsService);
  const { search } = asked;
  if (!search) return pageOf(await maps.getCurrentAddresses(), asked);
  const places = await firstValueFrom(maps.placePredictionsFromSync({ input: search }));
  return pageOf(
    places.flatMap((place) => maps.mapGoogleMapResult(place) ?? []),
    asked,
  );
}

async function socialGroups(asked: Asked, injector: Injector): Promise<Page> {
  const workplace = injector.get((await import('./workplace.service')).WorkplaceService);
  const { data } = await firstValueFrom(workplace.getAllGroups());
  const wanted = plainText(asked.search ?? '');
  return pageOf(
    data.filter(({ name }) => plainText(name).includes(wanted)),
    asked,
  );
}

async function photos({ search, skip, limit }: Asked, injector: Injector): Promise<Page> {
  const unsplash = injector.get((await import('./unsplash.service')).UnsplashService);
  return firstValueFrom(unsplash.getAll(search, skip, limit));
}

async function gifs({ search, skip, limit, extraParams }: Asked, injector: Injector): Promise<Page> {
  const giphy = injector.get((await import('./giphy.service')).GiphyService);
  return firstValueFrom(giphy.getAll(search, skip, limit, extraParams?.giphyType));
}

/** The products that can be sold in calls. */
async function products({ search, skip, limit, tags }: Asked, injector: Injector): Promise<Page> {
  return (await violetOf(injector)).call('getProducts', { search, skip, limit, tags });
}

async function productTags(injector: Injector): Promise<TagList> {
  const data = await (await violetOf(injector)).call('getProductTags', {});
  return { count: data.length, data };
}

const violetOf = async (injector: Injector) => injector.get((await import('../commerce/violet.service')).VioletService);

const tagsOf = (filters: GetAllOptions['filters']): string[] | undefined =>
  ([filters ?? []].flat(3) as FilterField[]).find(({ field }) => field === 'tags')?.value as string[] | undefined;

/**
 * Makes a list known to the broker. When the service fails, the list is empty and names the problem: pickers and grids then
 * say that it did not come, and go on.
 */
function add(
  name: string | RegExp,
  list: (asked: Asked, injector: Injector) => Promise<Page>,
  tags?: (injector: Injector) => Promise<TagList>,
): void {
  addOutsideCollection({
    name,
    ...(tags && { getAllTags: (_, injector) => tags(injector) }),
    getAll: ({ search, skip, limit, extraParams, noCount, filters }, injector) => {
      const range = { skip: skip ?? 0, limit: limit && limit > 0 ? limit : 20 };
      const asked = { search: search?.trim(), ...range, extraParams, tags: tagsOf(filters) };
      return from(list(asked, injector)).pipe(
        timeout(PATIENCE),
        catchError(() => of<Page>({ count: 0, data: [], problem: 'OUTSIDELISTPROBLEM' })),
        map((page) => (noCount ? page.data : page)),
      );
    },
  });
}

add('googlemaps', addresses);
add(/workplace_/, socialGroups);
add('unsplash', photos);
add('giphy', gifs);
add('violetproducts', products, productTags);
