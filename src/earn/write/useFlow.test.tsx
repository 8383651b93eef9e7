import { useNavigation } from "@react-navigation/native";
import { act, fireEvent, screen } from "@testing-library/react";
import { Text } from "react-native";
import { openScreens } from "../../../tools/test/openScreens";
import { useToastStore } from "@/base/toast/toast";
import { useFlow } from "./useFlow";
import { earnFlow } from "./writeNote";

const flow = earnFlow("any", undefined, "own:earn.refundFailed");

function Bridge() {
  const navigation = useNavigation();
  const { run, failure } = useFlow({ isInline: () => true });
  return (
    <>
      <Text onPress={() => navigation.navigate("paymentSend", {} as never)}>Leave</Text>
      {/* Fails immediately, since there's no wallet. */}
      <Text onPress={() => void run(undefined, flow, () => Promise.resolve())}>Refund</Text>
      <Text>{failure?.text}</Text>
    </>
  );
}

const Review = () => <Text>Review</Text>;

const press = (name: string) => act(async () => void fireEvent.click(screen.getByText(name)));

test("a failure is shown on its own screen, or in a toast if another screen covers it", async () => {
  openScreens({ dappBridge: Bridge, paymentSend: Review });
  const toastText = () => useToastStore.getState().current?.text1;
  await press("Refund");
  expect(screen.queryByText("Vexa wallet not connected")).toBeTruthy();
  expect(toastText()).toBeUndefined();
  await press("Leave");
  await screen.findByText("Review");
  await press("Refund");
  expect(toastText()).toBe("Vexa wallet not connected");
});
