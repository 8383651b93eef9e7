// What a row of the orders list shows, and what it opens.
import type { TextKey, Translate } from "@/i18n/keys";
import { isSwapGaslessFailedBeforeBroadcast, type SwapOrder } from "@/swap/relay/order";
import {
  isThorchainInProgress,
  thorchainHasPaymentTx,
  type ThorchainOrder,
} from "@/swap/thorchain/relay/thorchainOrder";
import { thorchainOrderAmounts } from "@/swap/thorchain/relay/thorchainOrderAmounts";
import type { NavTarget } from "@/ui/navigation/useOpenTarget";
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
  target: OrderTarget;
};

type RowContext = {
  t: Translate;
  terms: OrderTerms;
  isDark: boolean;
  /** For purchases: this wallet has already paid. */
  isBeingPaid: boolean;
};

export const labelText = (t: Translate, label: StatusLabel): string =>
  "key" in label ? t(label.key) : label.text;

function swapTarget(order: SwapOrder, terms: ReturnType<typeof swapTermsOf>): OrderTarget {
  const { swap_id: swapId } = order;
  const { identifier: nvtIdentifier, nvtSymbol } = terms;
  const params = { swapId, nvtIdentifier, nvtSymbol };
  if (isSwapGaslessFailedBeforeBroadcast(order)) return { route: "otherAssetsSwapStatus", params };
  return isSwapOrderInProgress(order)
    ? { route: "otherAssetsSwapProgress", params }
    : { route: "tradeOrderDetail", params: { kind: "swap", swapId } };
}

/** An order that has ended has no `view`, so its page only lists its details. */
function thorchainTarget(order: ThorchainOrder): OrderTarget {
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

type RowTexts = Pick<OrderRowData, "title" | "subtitle" | "target">;

function textsOfItem(item: TradeOrderItem, { t, terms }: RowContext): RowTexts {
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
        target: swapTarget(item.swapOrder, ofSwap),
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
        target: thorchainTarget(item.thorchainOrder),
      };
    }
    case "buy": {
      const { amounts } = buyTermsOf(item.buyOrder, terms);
      return {
        title: titled("trade:orders.titleBuy", amounts.receiveAmountText, amounts.assetSymbol),
        subtitle: bothSides(amounts.payText, amounts.receiveText),
        target: {
          route: "tradeOrderDetail",
          params: { kind: "buy", orderId: item.buyOrder.id },
        },
      };
    }
  }
}

export function orderRow(item: TradeOrderItem, context: RowContext): OrderRowData {
  return {
    key: item.key,
    createdAtMs: item.createdAtMs,
    isPurchase: item.kind === "buy",
    ...textsOfItem(item, context),
    statusLabel: labelText(context.t, orderStatusLabel(item, context.isBeingPaid)),
    tone: orderStatusTone(item, context.isDark),
  };
}
