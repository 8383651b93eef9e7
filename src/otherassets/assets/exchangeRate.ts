import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import { createExchangeMEXCClient } from "../endpoints/serviceClients";

/** Last price at the exchange of a symbol such as "ETHUSDT"; 0 when there is none. Never rejects. */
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
