import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useCallback } from "react";
import { useIsOnAddedNetwork } from "@/user/accounts/useUserStore";
import { BuyForm } from "../buy/form/BuyForm";
import { usePurchaseOptions } from "../buy/orderQueries";
import { SwapForm } from "../swap/SwapForm";
import { useSwapAvailability } from "../useSwapAvailability";
import { useTradeAssets } from "../useTradeAssets";
import type { TradeRoutes } from "./routes";
import { TradeScreen } from "./TradeScreen";

/** Fetches what can be traded, but only while the screen is focused. */
export function Trade() {
  const { params } = useRoute<RouteProp<TradeRoutes, "trade">>();
  const { navigate } = useNavigation();
  const openOrders = useCallback(() => navigate("tradeOrders"), [navigate]);
  const isOnAddedNetwork = useIsOnAddedNetwork();
  const shouldFetch = useIsFocused() && !isOnAddedNetwork;
  const trade = useTradeAssets(shouldFetch);
  const { availability } = useSwapAvailability(shouldFetch);
  const options = usePurchaseOptions(shouldFetch);
  return (
    <TradeScreen
      {...params}
      trade={trade}
      availability={availability}
      paymentCurrencies={options.data?.paymentCurrencies}
      SwapForm={SwapForm}
      BuyForm={BuyForm}
      onOrders={openOrders}
    />
  );
}
