import { type Hex, parseEther } from "viem";
import { privateKeyToAccount } from "viem/accounts";
import { evmAccountOf } from "./evmAccount";

test("addresses and signatures match those of the client library's own account", async () => {
  const transaction = {
    type: "eip1559",
    chainId: 1,
    to: `0x${"5".repeat(40)}`,
    value: parseEther("0.5"),
    maxFeePerGas: 5n,
    maxPriorityFeePerGas: 1n,
    gas: 21_000n,
  } as const;
  const legacy = { type: "legacy", to: transaction.to, chainId: 44_005, gasPrice: 7n } as const;
  const typedData = {
    domain: { name: "Coin", version: "1", chainId: 1 },
    types: { Order: [{ name: "amount", type: "uint256" }] },
    primaryType: "Order",
    message: { amount: 7n },
  } as const;
  const work = async (account: ReturnType<typeof evmAccountOf>) => [
    account.address,
    account.publicKey,
    await account.signMessage({ message: "Hello" }),
    await account.signTypedData(typedData),
    // Enough transactions for both values of the recovery bit.
    ...(await Promise.all(
      [0, 1, 2, 3].flatMap((nonce) => [
        account.signTransaction({ ...transaction, nonce }),
        account.signTransaction({ ...legacy, nonce }),
      ]),
    )),
  ];
  for (const digit of ["1", "a", "07"]) {
    const key: Hex = `0x${digit.repeat(64 / digit.length)}`;
    expect(await work(evmAccountOf(key))).toEqual(await work(privateKeyToAccount(key)));
  }
});
