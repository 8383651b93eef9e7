import { bn, pow10 } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { decimalsFromUnitScale, tokenAmount } from "./tokenAmount";

type NvtGasFeeRecord = {
  /** In sub-units of the token. */
  feeSubUnit: string;
  symbol: string;
  unitScale: number;
};

type PaidGasFee = NvtGasFeeRecord & { networkMode: string; accountAddress: string; txHash: string };

type GasFees = {
  records: Partial<Record<string, NvtGasFeeRecord>>;
  /**
   * Saves the fee on the device, and waits for that. Doesn't replace a fee that's already recorded for the transaction.
   */
  remember: (fee: PaidGasFee) => Promise<void>;
};

const normalizeHash = (txHash: string) => txHash.replace(/^0x/i, "").toLowerCase();

export const nvtGasFeeKey = (networkMode: string, accountAddress: string, txHash: string) =>
  `${networkMode}:${accountAddress}:${normalizeHash(txHash)}`;

/** With the token's symbol. Undefined if there's no valid record. */
export function formatNvtGasFee(record: NvtGasFeeRecord | undefined): string | undefined {
  if (!record) return undefined;
  const { feeSubUnit, symbol, unitScale } = record;
  const decimals = decimalsFromUnitScale(unitScale);
  const isValid =
    /^\d+$/.test(feeSubUnit) &&
    symbol.trim() !== "" &&
    decimals !== undefined &&
    pow10(decimals).eq(bn(unitScale));
  return isValid ? `${formatNumber(tokenAmount(feeSubUnit, unitScale))} ${symbol}` : undefined;
}

/** What users paid in tokens when a sponsor paid the network fee. The chain only shows the network fee. */
export const useNvtGasFeeStore = createPersistedStore<GasFees, Pick<GasFees, "records">>(
  { name: "nvt-gas-fees", version: 1, saved: ({ records }) => ({ records }) },
  (set, get) => ({
    records: {},
    remember: async ({ networkMode, accountAddress, txHash, feeSubUnit, symbol, unitScale }) => {
      const { persist } = useNvtGasFeeStore;
      if (!(await persist.whenLoaded(LOAD_TIMEOUT_MS))) return;
      const record = { feeSubUnit, symbol: symbol.trim(), unitScale };
      const key = nvtGasFeeKey(networkMode, accountAddress, txHash);
      const isValid = accountAddress && normalizeHash(txHash) && formatNvtGasFee(record);
      if (!isValid || get().records[key]) return;
      set(({ records }) => ({ records: { ...records, [key]: record } }));
      await persist.flush().catch(() => undefined);
    },
  }),
);

const LOAD_TIMEOUT_MS = 10_000;
