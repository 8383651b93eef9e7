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
  ["a coin's fee comes out of its balance", payment, [false, 70n, false, 10n]],
  [
    "a coin can't be sent if the amount plus the fee exceeds the balance",
    { ...payment, amount: 80n },
    [true, 70n, true, 0n],
  ],
  [
    "the maximum can still be sent after the fee has risen",
    { ...payment, amount: 80n, minFee: 20n },
    [false, 70n, false, 0n],
  ],
  [
    "the maximum can't be sent after the fee has more than doubled",
    { ...payment, amount: 80n, minFee: 21n },
    [true, 70n, true, 0n],
  ],
  [
    "a coin's maximum is 0 while its fee is unknown",
    { ...payment, fee: undefined },
    [false, 0n, false, undefined],
  ],
  ["a token's fee is paid in the coin", { ...token, amount: 100n }, [false, 100n, false, 0n]],
  [
    "a token can't be sent without enough of the coin for the fee",
    { ...token, nativeBalance: 29n },
    [true, 100n, false, 40n],
  ],
  ["a gasless transfer's fee is paid in the token", gasless, [false, 70n, false, 10n]],
  [
    "a gasless transfer of the whole balance leaves nothing for the fee",
    { ...gasless, amount: 100n },
    [false, 70n, true, 0n],
  ],
])("%s", (_, terms, expected) => {
  const { isGasShort, most, isTooMuch, remaining } = payableAmount(terms);
  expect([isGasShort, most, isTooMuch, remaining]).toEqual(expected);
});
