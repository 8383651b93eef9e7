import { i18n } from "@/i18n/i18n";
import { orderRecord } from "../../bridge/order";
import { statusDisplay } from "./orderDisplay";

const order = orderRecord(
  {
    orderId: "7",
    direction: "WKELV_TO_KELV",
    amount: "1",
    depositAddress: "0xd",
    norvaneAddress: "kel1",
  },
  { vexaAddress: "0xa", networkMode: "MAIN_NET" },
  Date.now(),
);
const old = { ...order, createdAt: 0 };

test.each([
  ["needs its deposit", order, false, "Pending"],
  ["expired without a deposit", old, false, "Expired"],
  ["may have been paid", old, true, "Pending"],
  ["was paid", { ...old, depositTxHash: "0x1" }, false, "Pending"],
  ["was canceled", { ...old, status: "refunded" }, false, "Refunded"],
])("the right status is shown for an order that %s", (_, record, isPending, text) => {
  expect(statusDisplay(i18n.t, record, isPending).text).toBe(text);
});
