import { CommonActions } from "@react-navigation/native";
import { toast } from "@/base/toast/toast";
import type { OtherAssetsTransactionResultParams } from "../../store/useOtherAssetsLocalTxStore";

type Route = { name: string; params?: object };
type Stack = {
  getState: () => { routes: readonly Route[] } | undefined;
  dispatch: (action: CommonActions.Action) => void;
};

const SEND_ROUTES = ["otherAssetsSend", "otherAssetsSendSummary", "otherAssetsSendProgress"];

/** Replaces the send screens, so that the user can't go back to a transfer that was already sent. */
export function showResult(navigation: Stack, result: OtherAssetsTransactionResultParams): void {
  toast.hide();
  const open = navigation.getState()?.routes ?? [];
  const below = open.filter(({ name }) => !SEND_ROUTES.includes(name));
  const routes = [...below, { name: "otherAssetsTransactionStatus", params: result }];
  navigation.dispatch(CommonActions.reset({ index: routes.length - 1, routes }));
}
