const MILES_PER_DEGREE = 60 * 1.1515;
const UNITS: Record<string, number> = { K: 1.609344, N: 0.8684 };

/** The straight distance between two places: in kilometres ("K"), nautical miles ("N") or otherwise miles. */
export function getDistance(lat1: number, lng1: number, lat2: number, lng2: number, unit = 'K'): number {
  if (lat1 === lat2 && lng1 === lng2) return 0;
  const [phi1, phi2, delta] = [lat1, lat2, lng1 - lng2].map((degrees) => (degrees * Math.PI) / 180);
  const cosine = Math.sin(phi1) * Math.sin(phi2) + Math.cos(phi1) * Math.cos(phi2) * Math.cos(delta);
  // For places close together, rounding may lift the cosine above 1, for which there is no angle.
  const degrees = (Math.acos(Math.min(1, Math.max(-1, cosine))) * 180) / Math.PI;
  return degrees * MILES_PER_DEGREE * (UNITS[unit] ?? 1);
}
