// The relay that submits USDT transfers on Tron for senders without TRX, and the one approval that each sender needs
// first. Its fee is paid in USDT.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { networkSchema, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { createJobRunner } from "../relays/jobs";
import { type Payment, paymentIn } from "../relays/payments";
import {
  broadcast,
  fundSigner,
  type SignedTransaction,
  tronApprover,
} from "../relays/tronApproval";
import {
  FORWARDER,
  TRON_REQUEST,
  tronAllowance,
  tronBalance,
  tronReader,
} from "../relays/tronReads";
import { type Call, type ServiceContext, Reply } from "../service";
import type { TronLedger } from "../tron/ledger";
import { type Address, parseAddress, tronText } from "../tron/transaction";

const digits = z.string().regex(/^\d{1,78}$/);
const hex = z.string().regex(/^(0x)?([0-9a-fA-F]{2})+$/);
const accountSchema = z.string().refine((text) => text.startsWith("T") && parseAddress(text));
const approvalSchema = z.strictObject({ txId: hex, rawDataHex: hex, signature: hex });
const forwardSchema = z.strictObject({
  id: hex,
  request: z.strictObject({
    from: accountSchema,
    to: accountSchema,
    amount: digits,
    fee: digits,
    nonce: digits,
    deadline: digits,
  }),
  signature: hex,
});
type Approval = z.output<typeof approvalSchema>;
type Forward = z.output<typeof forwardSchema>;

const changeSchema = z.strictObject({
  network: networkSchema,
  /** In base units. Requests that were signed with an earlier fee still pay that one. */
  fee: digits.optional(),
  /** How long each step takes, in ms. */
  pause: z.int().nonnegative().optional(),
});
const holdSchema = z.strictObject({ hold: z.boolean() });
const endSchema = z.strictObject({
  status: z.enum(["rejected", "failed", "expired"]),
  error: z.string().optional(),
});
const paidSchema = z.strictObject({ network: networkSchema });

type Status = "pending" | "included" | z.output<typeof endSchema>["status"];
type Job = {
  network: "main" | "test";
  sender: Address;
  status: Status;
  error?: string;
  /** The outcome that a test planned for this job. */
  fate?: z.output<typeof endSchema>;
  /** The ID of the transaction that was sent for this job. */
  sent?: string;
} & (
  | { kind: "approve"; approval: Approval; isFunded?: boolean }
  | { kind: "forward"; forward: Forward }
);
type State = {
  /** By network, kind, and ID. */
  jobs: Record<string, Job>;
  pause: number;
  /** Every fee that the relay has charged so far. Requests with any of them are accepted. */
  fees: string[];
  isHeld: boolean;
  next?: Job["fate"];
};

const success = (data: unknown) => ({ code: 0, data, message: "success" });
function reject(code: number, reason: string, message: string, status = 200): never {
  throw new Reply(status, { code, data: { reason }, message });
}
const rejectInvalid = (message: string) => reject(10001, "INVALID_REQUEST", message);
const rejectUnpayable = (message: string) => reject(10002, "NOT_PAYABLE", message);

const toSignedTransaction = ({ txId, rawDataHex, signature }: Approval): SignedTransaction => ({
  id: txId,
  raw: rawDataHex,
  signature,
});
const toEvmRequest = ({ from, to, ...request }: Forward["request"]) => ({
  from: parseAddress(from),
  to: parseAddress(to),
  ...request,
});

/** Whether the deadline passed before the transfer was sent. */
const isLate = (job: Job, ledger: TronLedger) =>
  !job.sent &&
  job.kind === "forward" &&
  ledger.block().timestamp > Number(job.forward.request.deadline) * 1000;

/** The next changes to a pending job. Empty if there's nothing to do yet. */
async function nextOf(job: Job, ledger: TronLedger, isHeld: boolean): Promise<Partial<Job>> {
  if (job.sent) {
    const result = (await ledger.find(job.sent))?.included?.result;
    if (!result) return {};
    return result === "SUCCESS" ? { status: "included" } : { status: "failed", error: result };
  }
  if (isLate(job, ledger)) return { status: "expired" };
  if (isHeld) return {};
  if (job.fate) return job.fate;
  if (job.kind === "forward") {
    const { request, signature } = job.forward;
    const { data } = await contractCall(`function forward(${TRON_REQUEST}, bytes signature)`, [
      toEvmRequest(request),
      signature,
    ]);
    return { sent: await ledger.act({ to: FORWARDER, data }) };
  }
  const approval = toSignedTransaction(job.approval);
  if (!job.isFunded) {
    await fundSigner(ledger, approval);
    return { isFunded: true };
  }
  const error = await broadcast(ledger, approval);
  return error ? { status: "failed", error } : { sent: job.approval.txId };
}

export function tronRelay(context: ServiceContext) {
  const { route, keep, tronLedger } = context;
  const state = keep<State>("tronRelay", () => ({
    jobs: {},
    pause: 1000,
    fees: ["500000"],
    isHeld: false,
  }));
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });
  const changeJob = (key: string, changes: Partial<Job>) => {
    const { jobs } = state.value;
    if (jobs[key]) change({ jobs: { ...jobs, [key]: { ...jobs[key], ...changes } as Job } });
  };

  const startJob = createJobRunner(
    context,
    () => state.value.pause,
    async (key) => {
      const job = state.value.jobs[key];
      if (job?.status !== "pending") return false;
      const next = await nextOf(job, tronLedger(job.network), state.value.isHeld);
      if (Object.keys(next).length > 0) changeJob(key, next);
      return true;
    },
  );
  Object.keys(state.value.jobs).forEach(startJob);
  const addJob = (key: string, job: Job) => {
    change({ jobs: { ...state.value.jobs, [key]: job } });
    startJob(key);
  };

  const keyOf = (call: Call, kind: Job["kind"], id: string) =>
    `${networkOf(call)}:${kind}:${id.replace(/^0x/, "").toLowerCase()}`;

  async function checkApproval(ledger: TronLedger, posted: Approval) {
    const sender = tronApprover(ledger, toSignedTransaction(posted), FORWARDER);
    if (!sender) return rejectInvalid("This is not the approval asked for.");
    if ((await tronAllowance(ledger, sender)) > 0n)
      rejectUnpayable("The sender has approved before.");
    return sender;
  }

  async function checkForward(ledger: TronLedger, { id, request, signature }: Forward) {
    const read = tronReader(ledger);
    const evmRequest = toEvmRequest(request);
    const digest = await read<string>(
      FORWARDER,
      `function digestOf(${TRON_REQUEST}) view returns (bytes32)`,
      evmRequest,
    );
    if (digest !== id.toLowerCase()) rejectInvalid("The id is not that of the request.");
    const problem = await read<string>(
      FORWARDER,
      `function problem(${TRON_REQUEST}, bytes signature) view returns (string)`,
      evmRequest,
      signature,
    );
    if (problem) rejectInvalid(problem);
    if (ledger.block().timestamp > Number(request.deadline) * 1000)
      rejectInvalid("request is expired");
    if (!state.value.fees.includes(request.fee)) rejectInvalid("The fee is another one.");
    const amount = BigInt(request.amount);
    if (amount <= BigInt(request.fee)) rejectInvalid("The fee takes it all.");
    const sender = evmRequest.from!;
    if ((await tronBalance(ledger, sender)) < amount) {
      rejectUnpayable("The balance is too low.");
    }
    if ((await tronAllowance(ledger, sender)) < amount) {
      rejectUnpayable("The allowance is too low.");
    }
    return sender;
  }

  const base = "/net/:network/gasless/api/tron/v2";

  // One after another, so that two identical requests can't both be treated as new.
  const approve = oneByOne(async (call: Call) => {
    const posted = approvalSchema.parse(call.body);
    const key = keyOf(call, "approve", posted.txId);
    if (!state.value.jobs[key]) {
      const sender = await checkApproval(tronLedger(networkOf(call)), posted);
      const job = { kind: "approve", network: networkOf(call), sender, status: "pending" } as const;
      addJob(key, { ...job, approval: posted });
    }
    return success({ txId: posted.txId });
  });
  route(`POST ${base}/approve`, approve);

  const submit = oneByOne(async (call: Call) => {
    const posted = forwardSchema.parse(call.body);
    const key = keyOf(call, "forward", posted.id);
    if (!state.value.jobs[key]) {
      const sender = await checkForward(tronLedger(networkOf(call)), posted);
      const isBusy = Object.values(state.value.jobs).some(
        (job) =>
          job.kind === "forward" &&
          job.network === networkOf(call) &&
          job.sender === sender &&
          job.status === "pending" &&
          !isLate(job, tronLedger(job.network)),
      );
      if (isBusy) reject(10003, "PENDING", "An earlier transfer of the sender is still pending.");
      const job = { kind: "forward", network: networkOf(call), sender, status: "pending" } as const;
      const { next: fate } = state.value;
      change({ next: undefined });
      addJob(key, { ...job, forward: posted, fate });
    }
    return success({ id: posted.id });
  });
  route(`POST ${base}/forward`, submit);

  for (const kind of ["approve", "forward"] as const) {
    route(`GET ${base}/${kind}/:id`, (call) => {
      const job = state.value.jobs[keyOf(call, kind, decodeURIComponent(call.params.id ?? ""))];
      if (!job) return reject(404, "NOT_FOUND", "There is no such request.", 404);
      const { status, error, sent } = job;
      return success({ status, error, ...(status === "included" && { txId: sent }) });
    });
  }

  return {
    async change(input: z.input<typeof changeSchema>) {
      const { network: name, fee, pause } = changeSchema.parse(input);
      if (pause !== undefined) change({ pause });
      if (fee === undefined) return;
      const { data } = await contractCall("function setFlatFee(uint256 fee)", [BigInt(fee)]);
      await tronLedger(name).act({ to: FORWARDER, data });
      change({ fees: [...state.value.fees, fee] });
    },
    /** While held, pending jobs that haven't been sent yet stay as they are, unless they expire. */
    hold: (input: z.input<typeof holdSchema>) => change({ isHeld: holdSchema.parse(input).hold }),
    /** The next transfer ends with this status, and nothing is paid. */
    endNext: (input: z.input<typeof endSchema>) => change({ next: endSchema.parse(input) }),
    /** Every approval and transfer that the relay accepted, oldest first. */
    admitted: () => Object.values(state.value.jobs),
    /** The payments made through the forwarder, read from the chain, newest first. */
    async paid(input: z.input<typeof paidSchema> = {}): Promise<Payment[]> {
      const history = await tronLedger(paidSchema.parse(input).network).history();
      return history
        .flatMap(({ txID, included }) =>
          included!.logs.map((log) => ({ ...log, transactionHash: txID })),
        )
        .filter((log) => log.address.toLowerCase() === FORWARDER)
        .map(paymentIn)
        .map((paid) => ({ ...paid, from: tronText(paid.from), to: tronText(paid.to) }));
    },
  };
}
