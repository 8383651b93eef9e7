import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import { createExchangeMEXCClient } from "../endpoints/serviceClients";

/** The exchange's last price for a symbol such as "ETHUSDT", or 0 if it can't be loaded. Never rejects. */
export async function getExchangeRateMEXC(symbol: string): Promise<number> {
  try {
    const { data } = await createExchangeMEXCClient().get("/ticker/price", { params: { symbol } });
    const price = Number(fieldsOf(data).price);
    return Number.isFinite(price) && price > 0 ? price : 0;
  } catch (error) {
    const { status, code } = error instanceof HttpError ? error : {};
    console.warn("[mexc] ticker price failed", symbol, status ?? code ?? "unknown");
    return 0;
  }
}
