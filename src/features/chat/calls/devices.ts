/** The cameras and microphones from which the user can choose. */

export type Device = Pick<MediaDeviceInfo, 'deviceId' | 'groupId' | 'label'>;

/** The entries for a list of devices. Devices of one group appear once; those without a name get a number. */
export function deviceEntries(devices: readonly Device[], isAudio: boolean): { text: string; device: Device }[] {
  const isFirst = ({ groupId }: Device, at: number): boolean =>
    !groupId || devices.findIndex((other) => other.groupId === groupId) === at;
  return devices.filter(isFirst).map((device, at) => ({ text: device.label || `${isAudio ? 'MIC' : 'WEBCAM'} ${at}`, device }));
}

/** The next camera: on a phone, it changes between front and back. Nothing when there is only one. */
export function nextCamera<Camera extends Device>(cameras: readonly Camera[], current = ''): Camera | undefined {
  if (cameras.length < 2) return undefined;
  const says = (label: string, word: string): boolean => label.toLowerCase().includes(word);
  const other = says(current, 'front') ? 'back' : says(current, 'back') ? 'front' : undefined;
  const opposite = other && cameras.find(({ label }) => says(label, other));
  return opposite ?? cameras[(cameras.findIndex(({ label }) => label === current) + 1) % cameras.length];
}
