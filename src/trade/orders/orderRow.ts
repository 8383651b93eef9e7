// What one row of the orders list says, and where it leads.
import type { TextKey, Translate } from "@/i18n/keys";
import { isSwapGaslessFailedBeforeBroadcast, type SwapOrder } from "@/swap/relay/order";
import {
  isThorchainInProgress,
  thorchainHasPaymentTx,
  type ThorchainOrder,
} from "@/swap/thorchain/relay/thorchainOrder";
import { thorchainOrderAmounts } from "@/swap/thorchain/relay/thorchainOrderAmounts";
import type { NavTarget } from "@/ui/parts/useOpenWay";
import { bothSides } from "./orderAmounts";
import type { TradeOrderItem } from "./orderItem";
import {
  isSwapOrderInProgress,
  orderStatusLabel,
  orderStatusTone,
  type OrderTone,
  type StatusLabel,
} from "./orderStatus";
import { buyTermsOf, swapTermsOf, type OrderTerms } from "./orderTerms";

export type OrderTarget = NavTarget<
  "otherAssetsSwapProgress" | "otherAssetsSwapStatus" | "tradeOrderDetail"
>;

export type OrderRowData = {
  key: string;
  createdAtMs: number;
  isPurchase: boolean;
  title: string;
  subtitle: string;
  statusLabel: string;
  tone: OrderTone;
  way: OrderTarget;
};

type RowContext = {
  t: Translate;
  terms: OrderTerms;
  isDark: boolean;
  /** Of a purchase: this wallet has paid it already. */
  isBeingPaid: boolean;
};

export const wordsOf = (t: Translate, label: StatusLabel): string =>
  "key" in label ? t(label.key) : label.text;

function wayToSwap(order: SwapOrder, terms: ReturnType<typeof swapTermsOf>): OrderTarget {
  const { swap_id: swapId } = order;
  const { identifier: nvtIdentifier, nvtSymbol } = terms;
  const params = { swapId, nvtIdentifier, nvtSymbol };
  if (isSwapGaslessFailedBeforeBroadcast(order)) return { route: "otherAssetsSwapStatus", params };
  return isSwapOrderInProgress(order)
    ? { route: "otherAssetsSwapProgress", params }
    : { route: "tradeOrderDetail", params: { kind: "swap", swapId } };
}

/** One that has ended stands there as a record. */
function wayToThorchain(order: ThorchainOrder): OrderTarget {
  const view = thorchainHasPaymentTx(order) ? "progress" : "summary";
  return {
    route: "tradeOrderDetail",
    params: {
      kind: "thorchain",
      orderId: order.id,
      ...(isThorchainInProgress(order.status) && { view }),
    },
  };
}

type Words = Pick<OrderRowData, "title" | "subtitle" | "way">;

function wordsOfItem(item: TradeOrderItem, { t, terms }: RowContext): Words {
  const titled = (key: TextKey, amount: string, symbol: string) => t(key, { amount, symbol });
  switch (item.kind) {
    case "swap": {
      const ofSwap = swapTermsOf(item.swapOrder, terms);
      const { isBuy, nvtSymbol, payAmountText, receiveAmountText, payText, receiveText } =
        ofSwap.amounts;
      return {
        title: isBuy
          ? titled("trade:orders.titleBuy", receiveAmountText, nvtSymbol)
          : titled("trade:orders.titleSell", payAmountText, nvtSymbol),
        subtitle: bothSides(payText, receiveText),
        way: wayToSwap(item.swapOrder, ofSwap),
      };
    }
    case "thorchain": {
      const { symbol, decimals } = terms.dolv;
      const amounts = thorchainOrderAmounts(item.thorchainOrder, symbol, decimals);
      return {
        title: amounts.isBuy
          ? titled("trade:orders.titleBuy", amounts.receiveAmountText, amounts.receiveSymbol)
          : titled("trade:orders.titleSell", amounts.payAmountText, amounts.paySymbol),
        subtitle: bothSides(amounts.payText, amounts.receiveText),
        way: wayToThorchain(item.thorchainOrder),
      };
    }
    case "buy": {
      const { amounts } = buyTermsOf(item.buyOrder, terms);
      return {
        title: titled("trade:orders.titleBuy", amounts.receiveAmountText, amounts.assetSymbol),
        subtitle: bothSides(amounts.payText, amounts.receiveText),
        way: {
          route: "tradeOrderDetail",
          params: { kind: "buy", orderId: item.buyOrder.id },
        },
      };
    }
  }
}

export function orderRow(item: TradeOrderItem, look: RowContext): OrderRowData {
  return {
    key: item.key,
    createdAtMs: item.createdAtMs,
    isPurchase: item.kind === "buy",
    ...wordsOfItem(item, look),
    statusLabel: wordsOf(look.t, orderStatusLabel(item, look.isBeingPaid)),
    tone: orderStatusTone(item, look.isDark),
  };
}
