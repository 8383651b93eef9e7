import { useRoute, type RouteProp } from "@react-navigation/native";
import { ThorchainOrderDetail } from "@/swap/thorchain/detail/ThorchainOrderDetail";
import type { TradeOrderRoutes } from "./routes";

/** One order: what it is, how it stands, and what can be done with it. */
export function TradeOrderDetailScreen() {
  const { params } = useRoute<RouteProp<TradeOrderRoutes, "tradeOrderDetail">>();
  return <ThorchainOrderDetail orderId={params.orderId} view={params.view ?? "progress"} />;
}
