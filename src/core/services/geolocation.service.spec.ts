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
    await expect(geoloc.getLocation(false, false)).rejects.toThrow('refused');
    expect(read).toHaveBeenCalledTimes(3);
    expect(await geoloc.getLocation()).toBe(geoloc.defaultPosition);
    expect(read).toHaveBeenCalledTimes(3);
  });

  it('measures distances', () => {
    const { getDistance } = TestBed.inject(GeolocationService);
    const [paris, london] = [new Position('48.8566,2.3522'), new Position({ lat: 51.5074, lng: -0.1278 })];
    const between = (unit?: string): number => getDistance(...paris.toGeoLoc(), ...london.toGeoLoc(), unit);
    expect(between()).toBeCloseTo(343.6, 0);
    expect(between('N') / between('M')).toBeCloseTo(0.8684);
    for (let latitude = -89.9; latitude < 90; latitude += 0.7) expect(getDistance(latitude, 5, latitude, 5)).toBeCloseTo(0, 3);
  });
});
