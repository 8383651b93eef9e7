// The price of one KELV in dollars, as decimal text, from services that know nothing of the wallet.
import { bn } from "@/base/amounts/decimal";
import { readAnswer } from "@/base/answers/readAnswer";
import { decimalText, mapped, record, type Schema } from "@/base/answers/readers";
import { ENV_CONFIG } from "@/base/config/env";
import { dynamicHttpClient } from "@/base/http/httpClient";
import { logRequest } from "@/base/http/requestLog";
import { useUserStore } from "@/user/accounts/useUserStore";

const { MEXC_BASE_URL, COIN_GECKO_BASE_URL, KELV_TICKER_SYMBOL, KELV_COIN_ID } = ENV_CONFIG;

/** A price of nothing is a fault of the service, not a price. */
const price: Schema<string> = (value) => {
  const amount = decimalText(value);
  return bn(amount).gt(0) ? amount : undefined;
};

const ownTicker: Schema<string> = (value) =>
  value === KELV_TICKER_SYMBOL ? KELV_TICKER_SYMBOL : undefined;

const exchangeAnswer = mapped(record({ symbol: ownTicker, price }), (answer) => answer.price);

const coinPriceAnswer = mapped(
  record({ [KELV_COIN_ID]: record({ usd: price }) }),
  (answer) => answer[KELV_COIN_ID]?.usd ?? "",
);

// They get no cookies, and none of the headers for which a browser first asks leave.
const client = dynamicHttpClient(undefined, {
  "Content-Type": undefined,
  "Cache-Control": undefined,
});

async function readPrice(method: string, url: string, reader: Schema<string>): Promise<string> {
  const answer = await client.get(url, { withCredentials: false });
  const read = readAnswer(reader, answer.data);
  const networkMode = useUserStore.getState().currentAccountNetworkMode;
  logRequest({ method, url, payload: {}, networkMode }, answer);
  return read;
}

export const getKelvPriceFromMEXC = (): Promise<string> =>
  readPrice(
    "getKelvPriceFromMEXC",
    `${MEXC_BASE_URL}/ticker/price?symbol=${encodeURIComponent(KELV_TICKER_SYMBOL)}`,
    exchangeAnswer,
  );

export const getKelvPriceFromCoinGecko = (): Promise<string> =>
  readPrice(
    "getKelvPriceFromCoinGecko",
    `${COIN_GECKO_BASE_URL}/simple/price?ids=${encodeURIComponent(KELV_COIN_ID)}&vs_currencies=usd`,
    coinPriceAnswer,
  );
