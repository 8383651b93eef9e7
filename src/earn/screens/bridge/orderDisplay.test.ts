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
  ["waits for its deposit", order, false, "Pending"],
  ["has run out without one", old, false, "Expired"],
  ["may have got one", old, true, "Pending"],
  ["has got one", { ...old, depositTxHash: "0x1" }, false, "Pending"],
  ["was cancelled", { ...old, status: "refunded" }, false, "Refunded"],
])("what is said of an order that %s", (_, record, isPending, text) => {
  expect(statusDisplay(i18n.t, record, isPending).text).toBe(text);
});
