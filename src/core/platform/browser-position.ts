/** Where the browser is, or where the played phone says that it is. */
import type { PositionFix } from './native-plugins';
import type { PlayedPhone } from './played-phone';
import { runtime } from './runtime';

const isPlayed = ({ state }: PlayedPhone): boolean => runtime.native && state.position !== undefined;

export const allow = async (phone: PlayedPhone): Promise<boolean> => isPlayed(phone) || askForPosition();

export const read = (phone: PlayedPhone, options: PositionOptions): Promise<PositionFix> =>
  isPlayed(phone) ? playedPosition(phone) : readPosition(options);

const playedPosition = ({ state }: PlayedPhone): Promise<PositionFix> =>
  state.position ? Promise.resolve(state.position) : Promise.reject(new Error('The phone finds no position.'));

const readPosition = (options: PositionOptions): Promise<PositionFix> =>
  new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(({ coords }) => resolve(coords), reject, options));

/**
 * The browser asks for permission when a position is read. This resolves with the user's choice, as the position itself may
 * never come.
 */
async function askForPosition(): Promise<boolean> {
  const permission = await navigator.permissions.query({ name: 'geolocation' });
  if (permission.state !== 'prompt') return permission.state === 'granted';
  return new Promise((resolve) => {
    permission.onchange = () => resolve(permission.state === 'granted');
    navigator.geolocation.getCurrentPosition(
      () => resolve(true),
      ({ code, PERMISSION_DENIED }) => resolve(code !== PERMISSION_DENIED),
    );
  });
}
