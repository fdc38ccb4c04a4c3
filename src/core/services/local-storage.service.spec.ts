/*
 * Checks that clearing the storage puts the chosen server back while other values read as false;
 * the server is removed at the end so that it does not outlast the test.
 */
import { TestBed } from '@angular/core/testing';
import { LocalStorageService } from './local-storage.service';

describe('LocalStorageService', () => {
  it('keeps the chosen server when it forgets everything', () => {
    const storage = TestBed.inject(LocalStorageService);
    storage.set('SERVER', 'https://shop.example/');
    storage.setObject('orders', [1]);
    expect(storage.getObject('orders')).toEqual([1]);
    storage.clear();
    expect([storage.get('SERVER'), storage.get('orders')]).toEqual(['https://shop.example/', false]);
    storage.remove('SERVER');
  });
});
