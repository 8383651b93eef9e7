import { contractReader } from "../evm/contractCall";
import type { EvmChain } from "../evm/chain";

/** Reads a layer-2 contract as of the current time, not the time of the last block. */
export const currentContractReaderOf = (evm: EvmChain) =>
  contractReader(async (to, data) => {
    const time = `0x${evm.now().toString(16)}`;
    return (await evm.read("eth_call", [{ to, data }, "latest", null, { time }])) as string;
  });
