/** Cameras and microphones to choose from. */

export type Device = Pick<MediaDeviceInfo, 'deviceId' | 'groupId' | 'label'>;

/** What belongs together is one device; those that do not tell their name are counted. */
export function deviceEntries(devices: readonly Device[], isAudio: boolean): { text: string; device: Device }[] {
  const isFirst = ({ groupId }: Device, at: number): boolean =>
    !groupId || devices.findIndex((other) => other.groupId === groupId) === at;
  return devices.filter(isFirst).map((device, at) => ({ text: device.label || `${isAudio ? 'MIC' : 'WEBCAM'} ${at}`, device }));
}

/** From the front of a phone to its back and the other way round, else the next one; nothing with a single camera. */
export function nextCamera<Camera extends Device>(cameras: readonly Camera[], current = ''): Camera | undefined {
  if (cameras.length < 2) return undefined;
  const says = (label: string, word: string): boolean => label.toLowerCase().includes(word);
  const other = says(current, 'front') ? 'back' : says(current, 'back') ? 'front' : undefined;
  const opposite = other && cameras.find(({ label }) => says(label, other));
  return opposite ?? cameras[(cameras.findIndex(({ label }) => label === current) + 1) % cameras.length];
}
