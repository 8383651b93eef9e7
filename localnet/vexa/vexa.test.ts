import { createPublicClient, createWalletClient, type Hex, http, maxUint256, parseAbi } from "viem";
import { privateKeyToAccount } from "viem/accounts";
import { EXCHANGE, LIQUIDITY_POOLS, VEXA_CONTRACTS, VEXA_TOKENS } from "../evm/vexaContracts";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet } from "../testWallet";

let net: LocalNetwork;
beforeAll(async () => {
  net = await startLocalNetwork();
});
afterAll(() => net.close());

const COIN = 10n ** 18n;
const { WKELV, ZIRED, DORU } = VEXA_TOKENS;

/** A new account for each test, with the welcome gift. */
async function createHolder(network: "main" | "test" = "main") {
  const key = `0x${network === "main" ? "a1" : "a2"}${Math.random().toString(16).slice(2, 12).padEnd(62, "7")}`;
  const account = privateKeyToAccount(key as Hex);
  const transport = http(`${net.origin}/net/${network}/vexa`);
  const chain = await createPublicClient({ transport }).getChainId();
  const client = createPublicClient({ transport, pollingInterval: 20 });
  const wallet = createWalletClient({ account, transport });
  await client.getBalance({ address: account.address });
  const read = <T>(address: string, signature: string, ...args: unknown[]) => {
    const abi = parseAbi([`function ${signature}`] as readonly string[]);
    const functionName = signature.split("(")[0]!;
    return client.readContract({ address: address as Hex, abi, functionName, args }) as Promise<T>;
  };
  const balanceOf = (token: string) =>
    read<bigint>(token, "balanceOf(address) view returns (uint256)", account.address);
  const send = async (to: string, signature: string, args: unknown[], value: bigint) => {
    const abi = parseAbi([`function ${signature}`] as readonly string[]);
    const functionName = signature.split("(")[0]!;
    const call = { address: to as Hex, abi, functionName, args, value, account } as const;
    const gas = ((await client.estimateContractGas(call)) * 12n) / 10n;
    const hash = await wallet.writeContract({ ...call, gas, chain: null });
    return client.waitForTransactionReceipt({ hash });
  };
  // The library's errors contain BigInts, so only their text is passed on to Jest.
  const write = (to: string, signature: string, args: unknown[], value = 0n) =>
    send(to, signature, args, value).catch((error: unknown) => {
      throw new Error(String(error));
    });
  const allow = (token: string, spender: string) =>
    write(token, "approve(address,uint256)", [spender, maxUint256]);
  return { address: account.address, chain, client, read, balanceOf, write, allow };
}

const until = async (isSo: () => Promise<boolean>) => {
  for (let attempts = 0; !(await isSo()); attempts += 1) {
    if (attempts > 100) throw new Error("The condition was never met.");
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
};

test("a swap pays the market price less the fee, and a liquidity position earns fees", async () => {
  const { write, allow, balanceOf, read, address } = await createHolder();
  const before = await balanceOf(DORU);
  const exactInput =
    "exactInputSingle((address,address,uint24,address,uint256,uint256,uint256,uint160))";
  const sell = [ZIRED, DORU, 3000, address, maxUint256, COIN / 10n, 0n, 0n];
  await write(EXCHANGE.SWAP_ROUTER, exactInput, [sell], COIN / 10n);
  // A tenth of a coin at two dollars each, less the fee.
  expect(Number((await balanceOf(DORU)) - before) / 1e6).toBeCloseTo(0.1994, 4);

  await allow(WKELV, EXCHANGE.POSITION_MANAGER);
  await allow(DORU, EXCHANGE.POSITION_MANAGER);
  const mint =
    "mint((address,address,uint24,int24,int24,uint256,uint256,uint256,uint256,address,uint256))";
  const position = [WKELV, DORU, 3000, -887220, 887220, 100n * COIN, 50_000_000n, 0n, 0n, address];
  await write(EXCHANGE.POSITION_MANAGER, mint, [[...position, maxUint256]]);
  const id = await read<bigint>(
    EXCHANGE.POSITION_MANAGER,
    "tokenOfOwnerByIndex(address,uint256) view returns (uint256)",
    address,
    0n,
  );
  await net.control.vexaExchange.earnFees({ position: Number(id) });
  const found = await read<bigint[]>(
    EXCHANGE.POSITION_MANAGER,
    "positions(uint256) view returns (uint96,address,address,address,uint24,int24,int24,uint128,uint256,uint256,uint128,uint128)",
    id,
  );
  expect(found[10]).toBeGreaterThan(0n);
  expect(found[11]).toBeGreaterThan(0n);
});

test("stakes are locked, earn rewards, and can be withdrawn when the lock ends; staking can be paused", async () => {
  const { write, allow, balanceOf, read, address } = await createHolder();
  const { WKELV_STAKE, VEXA_STAKE, REWARDS_VAULT, CVXVEXA } = VEXA_CONTRACTS;
  await allow(WKELV, WKELV_STAKE);
  await write(WKELV_STAKE, "stakeKelv(uint256,uint256)", [1000n * COIN, 7_776_000n]);
  expect(await balanceOf(CVXVEXA)).toBe(1000n * COIN);
  const rewards = () =>
    read<bigint>(REWARDS_VAULT, "getBalanceOf(address) view returns (uint256)", address);
  // Rewards also grow between blocks, and can be withdrawn immediately.
  const later = () => net.control.evmNodes.moveClock({ chain: "vexa", seconds: 100 });
  later();
  expect(await rewards()).toBeGreaterThan(COIN / 10n);
  await write(REWARDS_VAULT, "withdraw(address,uint256)", [address, await rewards()]);
  await expect(write(WKELV_STAKE, "unstakeKelv(uint256)", [COIN])).rejects.toThrow(
    "stake is locked",
  );

  await write(ZIRED, "deposit(address)", [address], COIN / 2n);
  await allow(ZIRED, VEXA_STAKE);
  await net.control.vexaStaking.pause({ stake: "VEXA" });
  const stake = () =>
    write(VEXA_STAKE, "stakeWithLockDays(address,uint256,uint64)", [address, COIN / 2n, 30n]);
  await expect(stake()).rejects.toThrow("revert");
  await net.control.vexaStaking.pause({ stake: "VEXA", paused: false });
  await stake();
  const current = () =>
    read<bigint>(VEXA_STAKE, "getCurrentRewardsBalance(address) view returns (uint256)", address);
  later();
  expect(await current()).toBeGreaterThan(COIN / 100n);
  await write(VEXA_STAKE, "claimRewards(address,uint256)", [address, await current()]);

  await net.control.vexaStaking.endLocks({ of: address });
  await allow(CVXVEXA, WKELV_STAKE);
  await write(WKELV_STAKE, "unstakeKelv(uint256)", [1000n * COIN]);
  await write(VEXA_STAKE, "redeem(address,uint256)", [address, COIN / 2n]);
  expect(await balanceOf(WKELV)).toBe(1000n * COIN);
  await write(ZIRED, "withdraw(uint256)", [COIN / 2n]);
});

test.each(["main", "test"] as const)(
  "the bridge mints WKELV for KELV, pays KELV for WKELV, and refunds a canceled order on the %s network",
  async (network) => {
    const { write, balanceOf, read, address } = await createHolder(network);
    const wallet = await createTestWallet(net, { network });
    const treasury = net.control.mainChain;
    const { BRIDGE } = VEXA_CONTRACTS;
    const answer = await fetch(`${net.origin}/net/${network}/node/v2/public`, {
      method: "POST",
      headers: { "x-api-key": "any" },
      body: JSON.stringify({ jsonrpc: "2.0", id: 1, method: "kelvsn_wkelvBridgeInfo", params: {} }),
    });
    const { result } = (await answer.json()) as { result: { kelvTreasuryAddresses: string[] } };
    const memo = { from: wallet.shortAddress, recipient: address };
    const payment = Buffer.concat([Buffer.alloc(8), Buffer.from(JSON.stringify(memo))]);
    const before = await balanceOf(WKELV);
    await wallet.pay(result.kelvTreasuryAddresses[0]!, "50000000", {
      memo: payment.toString("hex"),
    });
    treasury.mine({ network });
    await until(async () => (await balanceOf(WKELV)) === before + 5n * COIN);

    const form =
      network === "main"
        ? ["newOrderWKELVtoKELV(uint256,string)"]
        : ["newOrderWKELVtoKELV(uint256,string,uint256)", 1000n];
    const [signature, ...timeout] = form as [string, ...bigint[]];
    const order = async () => {
      await write(BRIDGE, signature, [2n * COIN, wallet.shortAddress, ...timeout]);
      const id = await read<bigint>(BRIDGE, "count() view returns (uint256)");
      const box = await read<string>(
        BRIDGE,
        "computeDepositAddress(uint256) view returns (address)",
        id,
      );
      await write(WKELV, "transfer(address,uint256)", [box, 2n * COIN]);
      return id;
    };
    const statusOf = async (id: bigint) => {
      const outputs =
        "uint256,uint8,address,address,address,uint256,string,uint8,bytes32,bytes32,bytes32,uint64,bool";
      return (await read<unknown[]>(BRIDGE, `getOrder(uint256) view returns (${outputs})`, id))[7];
    };
    net.control.bridgeRelay.hold({ hold: true });
    const cancelled = await order();
    await write(BRIDGE, "refund(uint256)", [cancelled]);
    expect(await balanceOf(WKELV)).toBe(before + 5n * COIN);
    net.control.bridgeRelay.hold({ hold: false });

    const id = await order();
    await until(async () => (await statusOf(id)) === 3);
    expect(await statusOf(cancelled)).toBe(4);
    const paid = treasury.payments({ network, address: wallet.shortAddress });
    expect(paid.filter(({ memo: text }) => text !== undefined)).toMatchObject([
      { amount: "20000000" },
    ]);
  },
);

test("lending to the bridge earns rewards, which can be claimed once, with the service's proof", async () => {
  const { write, allow, read, address, chain, balanceOf } = await createHolder();
  const [, { agent, pool, lpToken }] = LIQUIDITY_POOLS as [
    unknown,
    (typeof LIQUIDITY_POOLS)[number],
  ];
  const { LIQUIDITY_MANAGER } = VEXA_CONTRACTS;
  expect(await read(agent, "lpPool() view returns (address)")).toMatch(new RegExp(pool, "i"));
  await allow(DORU, pool);
  await write(agent, "addLiquidity(uint256)", [500_000_000n]);
  const sendRequest = async (path: string, query: Record<string, string>) => {
    const base = `${net.origin}/net/test/vexa-service/liquidity/api/v1`;
    const search = new URLSearchParams({ chain_id: String(chain), ...query }).toString();
    return (await (await fetch(`${base}/${path}?${search}`)).json()) as Record<string, string>;
  };
  const available = async () => {
    const { weight = "0" } = await sendRequest("claimable-rewards", {
      lpa_contract: agent,
      holder: address,
    });
    return read<bigint>(
      LIQUIDITY_MANAGER,
      "getUserAvailableRewardsAfterFrozen(uint256,address,address,uint256) view returns (uint256)",
      BigInt(chain),
      agent,
      address,
      BigInt(weight),
    );
  };
  await until(async () => (await available()) > 0n);
  const amount = await available();
  const claim = [BigInt(chain), agent, address, amount];
  const { transactionHash, logs } = await write(
    LIQUIDITY_MANAGER,
    "claimRewards(uint256,address,address,uint256)",
    claim,
  );
  const orderId = logs[0]!.topics[1]!;
  const verify = () => sendRequest("verify", { txid: transactionHash, orderId });
  expect(await verify()).toEqual({});
  const { proof } = await verify();
  const before = await balanceOf(ZIRED);
  const confirm = () => write(LIQUIDITY_MANAGER, "confirmRewards(bytes32,bytes)", [orderId, proof]);
  await confirm();
  expect(await balanceOf(ZIRED)).toBe(before + amount);
  await expect(confirm()).rejects.toThrow("revert");

  await allow(lpToken, agent);
  await write(agent, "removeLiquidity(uint256)", [500_000_000n]);
  expect(await balanceOf(lpToken)).toBe(0n);
});
