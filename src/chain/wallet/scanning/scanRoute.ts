// Decides which of the wallet's forms a scanned code opens.
import type { NetworkMode } from "@/base/config/networkModes";
import { networkOfService } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { qrChainForChainId, type QrChain } from "@/contacts/scanning/evmPaymentUri";
import { parsePaymentDeepLink, PAYMENT_LINK_PREFIX } from "@/contacts/scanning/paymentLink";
import { classifyScannedQr, type ScannedQr } from "@/contacts/scanning/scannedQr";
import type { TextKey } from "@/i18n/keys";
import type { NavTarget } from "@/ui/navigation/useOpenTarget";
import { parseKelvBridgeQr, type KelvBridgeMemo } from "./bridgeCode";

/**
 * Holds translation keys, not finished texts, so whoever shows the rejection has to translate all
 * three.
 */
export type ScanRejection = { title: TextKey; message: TextKey; button: TextKey };
type SendRoute = NavTarget<"send" | "vexaSend" | "otherAssetsSend" | "paymentSend">;

/**
 * Callers switch on kind. For "open", the route and its parameters sit directly on the outcome and
 * can be handed on to navigation together.
 */
type ScanOutcome =
  | ({ kind: "open" } & SendRoute)
  /** The address is valid on several chains. */
  | { kind: "pickChain"; address: string }
  | { kind: "bridge"; memo: KelvBridgeMemo }
  | ({ kind: "rejected" } & ScanRejection);

type Context = {
  networkMode: NetworkMode;
  config: ServerConfig | null | undefined;
  isLegacy: boolean;
};

const TRY_ANOTHER = "wallet:sendChooseAddressBook.pleaseTryAnotherCode";

/**
 * Shared by unreadable codes and malformed payment links. The latter spread it and then replace
 * the button, so the order of the spread matters there.
 */
const UNRECOGNIZED: ScanRejection = {
  title: "wallet:scanRouting.unrecognizedQr",
  message: TRY_ANOTHER,
  button: "common:back",
};

/**
 * Vexa has a form of its own, with a differently named address parameter. The other chains share
 * one form, which expects its own network name instead of the chain's service name.
 */
export const sendRouteOn = (chain: QrChain, address: string): SendRoute =>
  chain === "vexa"
    ? { route: "vexaSend", params: { initialAddress: address } }
    : {
        route: "otherAssetsSend",
        params: { defaultAddress: address, defaultNetwork: networkOfService(chain) },
      };

/**
 * The keys are the kinds of scanned codes that reach the default branch of routeOfPayment, which
 * looks up its entry by kind. A new kind of that sort needs an entry here. Tron's has no symbol,
 * so its form opens without a preselected asset.
 */
const COINS = {
  bitcoin: { defaultNetwork: "bitcoin", defaultAssetSymbol: "BTC" },
  zcash: { defaultNetwork: "zcash", defaultAssetSymbol: "ZEC" },
  solanaAddress: { defaultNetwork: "solana", defaultAssetSymbol: "SOL" },
  tronAddress: { defaultNetwork: "tron" },
} as const;

function routeOfPayment(code: ScannedQr, { networkMode, config }: Context): ScanOutcome {
  switch (code.kind) {
    case "unknown":
      return { kind: "rejected", ...UNRECOGNIZED };
    case "kelvAddress":
      return { kind: "open", route: "send", params: { initialAddress: code.address } };
    case "evmAddress":
      return { kind: "pickChain", address: code.address };
    case "eip681": {
      if (code.chainId === undefined) return { kind: "pickChain", address: code.address };
      const chain = qrChainForChainId(code.chainId, networkMode, config);
      return chain
        ? { kind: "open", ...sendRouteOn(chain, code.address) }
        : {
            kind: "rejected",
            title: "wallet:scanRouting.networkMismatchTitle",
            message: TRY_ANOTHER,
            button: "common:back",
          };
    }
    default: {
      // Not every remaining kind has an amount. Without one the parameter is undefined and the
      // form opens with the address alone.
      const defaultAmount = "amount" in code ? code.amount : undefined;
      const params = { defaultAddress: code.address, ...COINS[code.kind], defaultAmount };
      return { kind: "open", route: "otherAssetsSend", params };
    }
  }
}

/**
 * The order of the checks decides. Text with the payment prefix is settled in the first branch,
 * even if malformed, and never reaches the other parsers. A bridge code is returned before the
 * legacy check, so useBridgePayment has to turn legacy accounts away itself.
 */
export function routeOfScan(text: string, context: Context): ScanOutcome {
  if (text.startsWith(PAYMENT_LINK_PREFIX)) {
    const request = parsePaymentDeepLink(text);
    return request
      ? { kind: "open", route: "paymentSend", params: request }
      : { kind: "rejected", ...UNRECOGNIZED, button: "common:ok" };
  }
  const bridge = parseKelvBridgeQr(text);
  if (bridge.kind === "ok") return { kind: "bridge", memo: bridge.memo };
  const code = classifyScannedQr(text);
  // A KELV address stays payable for a legacy account, and an unknown code falls through so that
  // it gets the "unrecognized" message.
  if (context.isLegacy && code.kind !== "kelvAddress" && code.kind !== "unknown") {
    return {
      kind: "rejected",
      title: "vexa:legacyUnsupported.title",
      message: "wallet:scanRouting.legacyUnsupportedMessage",
      button: "common:ok",
    };
  }
  return routeOfPayment(code, context);
}
