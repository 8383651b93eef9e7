// Compiles contracts/ into contracts.json: npx tsx localnet/evm/compileContracts.ts
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import solc from "solc";

type Compiled = {
  errors?: { severity: string; formattedMessage: string }[];
  contracts: Record<string, Record<string, { evm: { deployedBytecode: { object: string } } }>>;
};

const folder = path.join(__dirname, "contracts");
const sources = Object.fromEntries(
  readdirSync(folder).map((file) => [
    file,
    { content: readFileSync(path.join(folder, file), "utf8") },
  ]),
);
const input = {
  language: "Solidity",
  sources,
  settings: {
    optimizer: { enabled: true },
    // Without metadata, changing a comment doesn't change the compiled code.
    metadata: { appendCBOR: false, bytecodeHash: "none" },
    outputSelection: { "*": { "*": ["evm.deployedBytecode.object"] } },
  },
};

const { errors = [], contracts } = JSON.parse(solc.compile(JSON.stringify(input))) as Compiled;
for (const { formattedMessage } of errors) console.error(formattedMessage);
if (errors.some(({ severity }) => severity === "error")) process.exit(1);

// The contracts are part of a chain's first block, so only their deployed code is needed.
const code = Object.values(contracts)
  .flatMap((file) => Object.entries(file))
  .map(([name, { evm }]) => [name, `0x${evm.deployedBytecode.object}`])
  .filter(([, bytes]) => bytes !== "0x");
writeFileSync(
  path.join(__dirname, "contracts.json"),
  `${JSON.stringify(Object.fromEntries(code), undefined, 2)}\n`,
);
