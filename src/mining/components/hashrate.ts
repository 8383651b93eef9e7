export const LOW_HASHRATE_GHS_THRESHOLD = 100;

/** In GH/s. */
const UNITS: Record<string, number> = { K: 1e-6, M: 1e-3, G: 1, T: 1e3, P: 1e6 };

/** Returns 0 if the string can't be parsed. */
export function parseHashrateToGhs(text = ""): number {
  const [, number = "", unit = ""] = /^([\d.]+)\s*([KMGTP])H\s*\/\s*s$/i.exec(text.trim()) ?? [];
  const value = Number.parseFloat(number) * (UNITS[unit.toUpperCase()] ?? 0);
  return Number.isFinite(value) ? value : 0;
}

export const isLowHashrate = (text: string, threshold: number): boolean => {
  const speed = parseHashrateToGhs(text);
  return speed > 0 && speed < threshold;
};
