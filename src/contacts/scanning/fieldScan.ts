// Works out what a scanned code changes in a form with a recipient field. The form's chain may be fixed or not chosen
// yet.
import { isValidSolanaAddress } from "@/base/addresses/solanaAddress";
import { zcashAddressIssue } from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  type EvmServiceChain,
  networkOfService,
  OTHER_ASSETS_NETWORKS,
} from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import {
  type AddressBookChainType,
  chainTypeForOtherAssetsNetwork,
  getAddressBookChain,
} from "../chains";
import { isBitcoinAddressOnAnyNet, isZcashAddressOnAnyNet } from "./coinPaymentUri";
import { qrChainForChainId, type QrChain } from "./evmPaymentUri";
import { classifyScannedQr, type ScannedQr } from "./scannedQr";

/** The chains that a code can select in a form that has none yet. */
export type ScannedChain = EvmServiceChain | "tron" | "bitcoin" | "zcash";

type FieldScan =
  | { kind: "fill"; address: string; chain?: ScannedChain; amount?: string }
  /** The code is for a different chain than the form. `scanned` is that chain's name, if it's known. */
  | { kind: "otherNetwork"; address: string; current: string; scanned?: string }
  | { kind: "unknownNetwork" }
  | { kind: "unrecognized" };

type Field = {
  chainType?: AddressBookChainType;
  /** Whether a form without a chain can get it from the code. */
  takesChain: boolean;
  networkMode: NetworkMode;
  config: ServerConfig | null | undefined;
};

function nameOf(chainType: AddressBookChainType): string {
  const { network, displayName } = getAddressBookChain(chainType);
  return network ? OTHER_ASSETS_NETWORKS[network].shortName : displayName;
}

const chainTypeOf = (chain: QrChain): AddressBookChainType =>
  chain === "vexa" ? "VEXA" : chainTypeForOtherAssetsNetwork(networkOfService(chain));

const CODES_OF_ONE_CHAIN: Partial<Record<ScannedQr["kind"], AddressBookChainType>> = {
  bitcoin: "BTC",
  solanaAddress: "SOL",
  zcash: "ZEC",
};

/** Also recognizes addresses that `classifyScannedQr` can't assign to a chain by itself, such as older Bitcoin ones. */
function isOnFieldChain(text: string, chainType: AddressBookChainType | undefined): boolean {
  if (chainType === "BTC") return isBitcoinAddressOnAnyNet(text);
  if (chainType === "SOL") return isValidSolanaAddress(text);
  if (chainType !== "ZEC") return false;
  return (
    isZcashAddressOnAnyNet(text) || zcashAddressIssue(text, "mainnet") === "unsupportedShielded"
  );
}

const chainIn = (code: ScannedQr, evmChain: QrChain | null): ScannedChain | undefined => {
  if (code.kind === "tronAddress") return "tron";
  if (code.kind === "bitcoin" || code.kind === "zcash") return code.kind;
  return evmChain === "vexa" ? undefined : (evmChain ?? undefined);
};

export function parseScanForField(scanned: string, field: Field): FieldScan {
  const { chainType, takesChain, networkMode, config } = field;
  const text = scanned.trim();
  if (isOnFieldChain(text, chainType)) return { kind: "fill", address: text };

  const code = classifyScannedQr(text);
  if (code.kind === "unknown") return { kind: "unrecognized" };
  const { address } = code;
  const amount = "amount" in code ? code.amount : undefined;
  const chainId = code.kind === "eip681" ? code.chainId : undefined;
  const evmChain = qrChainForChainId(chainId, networkMode, config);

  if (chainType) {
    // An address that doesn't name its chain is left for the form to validate.
    const codeType = evmChain ? chainTypeOf(evmChain) : CODES_OF_ONE_CHAIN[code.kind];
    const isOther = codeType ? codeType !== chainType : chainId !== undefined;
    if (isOther) {
      const name = codeType && nameOf(codeType);
      return { kind: "otherNetwork", address, current: nameOf(chainType), scanned: name };
    }
    return { kind: "fill", address, amount };
  }

  const chain = takesChain ? chainIn(code, evmChain) : undefined;
  if (takesChain && chainId !== undefined && !chain) return { kind: "unknownNetwork" };
  return { kind: "fill", address, chain, amount };
}
