import { payableAmount } from "./payableAmount";

const payment = {
  isNative: true,
  isGasless: false,
  amount: 60n,
  balance: 100n,
  nativeBalance: 100n,
  fee: 30n,
};
const token = { ...payment, isNative: false, nativeBalance: 30n };
const gasless = { ...token, isGasless: true, nativeBalance: 0n };

test.each([
  ["a coin pays its own fee", payment, [false, 70n, false, 10n]],
  ["a coin and its fee are more than there is", { ...payment, amount: 80n }, [true, 70n, true, 0n]],
  ["the price has risen since", { ...payment, amount: 80n, minFee: 20n }, [false, 70n, false, 0n]],
  ["it has more than doubled", { ...payment, amount: 80n, minFee: 21n }, [true, 70n, true, 0n]],
  ["the fee of a coin is unknown", { ...payment, fee: undefined }, [false, 0n, false, undefined]],
  ["a token's fee is paid in the coin", { ...token, amount: 100n }, [false, 100n, false, 0n]],
  ["the coin doesn't suffice for it", { ...token, nativeBalance: 29n }, [true, 100n, false, 40n]],
  ["a gasless transfer pays in the token", gasless, [false, 70n, false, 10n]],
  ["one of all that there is", { ...gasless, amount: 100n }, [false, 70n, true, 0n]],
])("%s", (_, terms, expected) => {
  const { isGasShort, most, isTooMuch, remaining } = payableAmount(terms);
  expect([isGasShort, most, isTooMuch, remaining]).toEqual(expected);
});
