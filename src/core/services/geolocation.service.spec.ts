/*
 * Checks when the service reads the device anew, when it falls back on the default position, and
 * how it measures distances. The native read is replaced by a spy, so the number of reads shows
 * whether an answer came from the cache.
 */
import { TestBed } from '@angular/core/testing';
import { nativeBridge } from '@core/platform/native-bridge';
import { GeolocationService } from './geolocation.service';
import { Position } from './position';

describe('GeolocationService', () => {
  it('hands out the default position only to those who accept it', async () => {
    const read = vi.spyOn(nativeBridge().position, 'read');
    const geoloc = TestBed.inject(GeolocationService);
    read.mockResolvedValue({ latitude: 48, longitude: 2 });
    expect(await geoloc.getLocation()).toMatchObject({ latitude: 48 });
    expect(await geoloc.getLocation()).toMatchObject({ latitude: 48 });
    expect(read).toHaveBeenCalledTimes(1);
    read.mockRejectedValue(new Error('refused'));
    await expect(geoloc.getLocation(true, false)).rejects.toThrow('refused');
    // The failure before this has put the default position into the cache. A caller who refuses
    // the default can't use that entry, so the device is read a third time.
    await expect(geoloc.getLocation(false, false)).rejects.toThrow('refused');
    expect(read).toHaveBeenCalledTimes(3);
    // Here the cached default is good enough, and the count of reads stays at three.
    expect(await geoloc.getLocation()).toBe(geoloc.defaultPosition);
    expect(read).toHaveBeenCalledTimes(3);
  });

  it('goes on without the position while nobody answers whether it may be read', async () => {
    vi.useFakeTimers();
    // Kept outside the promise so that the test can answer the permission question after the
    // callers have given up.
    let allow!: (place: { latitude: number; longitude: number }) => void;
    vi.spyOn(nativeBridge().position, 'read').mockReturnValue(new Promise((resolve) => (allow = resolve)));
    const geoloc = TestBed.inject(GeolocationService);
    const late = vi.fn();
    geoloc.foundLate$.subscribe(late);
    const asked = geoloc.getLocation();
    // Well past the 10 seconds that a reading without `force` is given.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await asked).toBe(geoloc.defaultPosition);
    // This call joins the reading that is still open, whose time ran out 10 seconds ago, so it
    // fails almost at once. The expectation is attached before the clock moves, so the rejection
    // is already handled when it comes.
    const again = expect(geoloc.getLocation(false, false)).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(1);
    await again;
    allow({ latitude: 48, longitude: 2 });
    await vi.advanceTimersByTimeAsync(1);
    vi.useRealTimers();
    // Two callers gave up, but they shared one reading, so there is one event.
    expect(late).toHaveBeenCalledOnce();
    // The late position has replaced the default in the cache. Its time lies about 20 seconds
    // ahead of the real clock, which still counts as fresh because the age is taken as an absolute
    // difference.
    expect(await geoloc.getLocation()).toMatchObject({ latitude: 48 });
  });

  it('measures distances', () => {
    const { getDistance } = TestBed.inject(GeolocationService);
    const [paris, london] = [new Position('48.8566,2.3522'), new Position({ lat: 51.5074, lng: -0.1278 })];
    const between = (unit?: string): number => getDistance(...paris.toGeoLoc(), ...london.toGeoLoc(), unit);
    expect(between()).toBeCloseTo(343.6, 0);
    expect(between('N') / between('M')).toBeCloseTo(0.8684);
    // The same point twice must give 0 at each latitude tried, to within half a metre. A NaN
    // caused by rounding would fail here.
    for (let latitude = -89.9; latitude < 90; latitude += 0.7) expect(getDistance(latitude, 5, latitude, 5)).toBeCloseTo(0, 3);
  });
});
