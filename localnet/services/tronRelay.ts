// The relay that brings USDT transfers to Tron for senders without TRX, and before it the one approval that each
// sender needs. It is paid in USDT.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { network, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { openJobs } from "../relays/jobs";
import { type Payment, paymentIn } from "../relays/payments";
import { broadcast, payFor, type SignedTransaction, tronApprover } from "../relays/tronApproval";
import {
  FORWARDER,
  TRON_REQUEST,
  tronAllowance,
  tronBalance,
  tronReader,
} from "../relays/tronReads";
import { type Call, type Desk, Reply } from "../service";
import type { TronLedger } from "../tron/ledger";
import { type Address, readAddress, tronText } from "../tron/transaction";

const digits = z.string().regex(/^\d{1,78}$/);
const hex = z.string().regex(/^(0x)?([0-9a-fA-F]{2})+$/);
const account = z.string().refine((text) => text.startsWith("T") && readAddress(text));
const approval = z.strictObject({ txId: hex, rawDataHex: hex, signature: hex });
const forward = z.strictObject({
  id: hex,
  request: z.strictObject({
    from: account,
    to: account,
    amount: digits,
    fee: digits,
    nonce: digits,
    deadline: digits,
  }),
  signature: hex,
});
type Approval = z.output<typeof approval>;
type Forward = z.output<typeof forward>;

const changeOrder = z.strictObject({
  network,
  /** In base units. Whoever has signed for the former one still pays that. */
  fee: digits.optional(),
  /** How long each step takes, in ms. */
  pause: z.int().nonnegative().optional(),
});
const holdOrder = z.strictObject({ hold: z.boolean() });
const endOrder = z.strictObject({
  status: z.enum(["rejected", "failed", "expired"]),
  error: z.string().optional(),
});
const paidOrder = z.strictObject({ network });

type Status = "pending" | "included" | z.output<typeof endOrder>["status"];
type Job = {
  network: "main" | "test";
  sender: Address;
  status: Status;
  error?: string;
  /** How a test wants it to end. */
  fate?: z.output<typeof endOrder>;
  /** The transaction on its way to a block. */
  sent?: string;
} & (
  | { kind: "approve"; approval: Approval; isFunded?: boolean }
  | { kind: "forward"; forward: Forward }
);
type State = {
  /** By network, kind and id. */
  jobs: Record<string, Job>;
  pause: number;
  /** Every fee that was ever asked. */
  fees: string[];
  isHeld: boolean;
  next?: Job["fate"];
};

const success = (data: unknown) => ({ code: 0, data, message: "success" });
function refuse(code: number, reason: string, message: string, status = 200): never {
  throw new Reply(status, { code, data: { reason }, message });
}
const invalid = (message: string) => refuse(10001, "INVALID_REQUEST", message);
const notPayable = (message: string) => refuse(10002, "NOT_PAYABLE", message);

const signedForm = ({ txId, rawDataHex, signature }: Approval): SignedTransaction => ({
  id: txId,
  raw: rawDataHex,
  signature,
});
const evmForm = ({ from, to, ...request }: Forward["request"]) => ({
  from: readAddress(from),
  to: readAddress(to),
  ...request,
});

/** Whether the request can't be carried out any more, if that has not begun. */
const isLate = (job: Job, ledger: TronLedger) =>
  !job.sent &&
  job.kind === "forward" &&
  ledger.block().timestamp > Number(job.forward.request.deadline) * 1000;

/** What is next for a pending job. Nothing changes as long as no block has its transaction. */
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
      evmForm(request),
      signature,
    ]);
    return { sent: await ledger.act({ to: FORWARDER, data }) };
  }
  const approval = signedForm(job.approval);
  if (!job.isFunded) {
    await payFor(ledger, approval);
    return { isFunded: true };
  }
  const error = await broadcast(ledger, approval);
  return error ? { status: "failed", error } : { sent: job.approval.txId };
}

export function tronRelay(desk: Desk) {
  const { route, keep, tronLedger } = desk;
  const state = keep<State>("tronRelay", () => ({
    jobs: {},
    pause: 1000,
    fees: ["500000"],
    isHeld: false,
  }));
  const change = (part: Partial<State>) => state.set({ ...state.value, ...part });
  const changeJob = (key: string, part: Partial<Job>) => {
    const { jobs } = state.value;
    if (jobs[key]) change({ jobs: { ...jobs, [key]: { ...jobs[key], ...part } as Job } });
  };

  const takeOn = openJobs(
    desk,
    () => state.value.pause,
    async (key) => {
      const job = state.value.jobs[key];
      if (job?.status !== "pending") return false;
      const next = await nextOf(job, tronLedger(job.network), state.value.isHeld);
      if (Object.keys(next).length > 0) changeJob(key, next);
      return true;
    },
  );
  Object.keys(state.value.jobs).forEach(takeOn);
  const take = (key: string, job: Job) => {
    change({ jobs: { ...state.value.jobs, [key]: job } });
    takeOn(key);
  };

  const keyOf = (call: Call, kind: Job["kind"], id: string) =>
    `${networkOf(call)}:${kind}:${id.replace(/^0x/, "").toLowerCase()}`;

  async function checkApproval(ledger: TronLedger, posted: Approval) {
    const sender = tronApprover(ledger, signedForm(posted), FORWARDER);
    if (!sender) return invalid("This is not the approval asked for.");
    if ((await tronAllowance(ledger, sender)) > 0n) notPayable("The sender has approved before.");
    return sender;
  }

  async function checkForward(ledger: TronLedger, { id, request, signature }: Forward) {
    const read = tronReader(ledger);
    const asked = evmForm(request);
    const digest = await read<string>(
      FORWARDER,
      `function digestOf(${TRON_REQUEST}) view returns (bytes32)`,
      asked,
    );
    if (digest !== id.toLowerCase()) invalid("The id is not that of the request.");
    const problem = await read<string>(
      FORWARDER,
      `function problem(${TRON_REQUEST}, bytes signature) view returns (string)`,
      asked,
      signature,
    );
    if (problem) invalid(problem);
    if (ledger.block().timestamp > Number(request.deadline) * 1000) invalid("request is expired");
    if (!state.value.fees.includes(request.fee)) invalid("The fee is another one.");
    const amount = BigInt(request.amount);
    if (amount <= BigInt(request.fee)) invalid("The fee takes it all.");
    const sender = asked.from!;
    if ((await tronBalance(ledger, sender)) < amount) {
      notPayable("The balance is too low.");
    }
    if ((await tronAllowance(ledger, sender)) < amount) {
      notPayable("The allowance is too low.");
    }
    return sender;
  }

  const base = "/net/:network/gasless/api/tron/v2";

  // One after another: two posts of one request must not both find it new.
  const approve = oneByOne(async (call: Call) => {
    const posted = approval.parse(call.body);
    const key = keyOf(call, "approve", posted.txId);
    if (!state.value.jobs[key]) {
      const sender = await checkApproval(tronLedger(networkOf(call)), posted);
      const job = { kind: "approve", network: networkOf(call), sender, status: "pending" } as const;
      take(key, { ...job, approval: posted });
    }
    return success({ txId: posted.txId });
  });
  route(`POST ${base}/approve`, approve);

  const submit = oneByOne(async (call: Call) => {
    const posted = forward.parse(call.body);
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
      if (isBusy) refuse(10003, "PENDING", "An earlier transfer of the sender is still pending.");
      const job = { kind: "forward", network: networkOf(call), sender, status: "pending" } as const;
      const { next: fate } = state.value;
      change({ next: undefined });
      take(key, { ...job, forward: posted, fate });
    }
    return success({ id: posted.id });
  });
  route(`POST ${base}/forward`, submit);

  for (const kind of ["approve", "forward"] as const) {
    route(`GET ${base}/${kind}/:id`, (call) => {
      const job = state.value.jobs[keyOf(call, kind, decodeURIComponent(call.params.id ?? ""))];
      if (!job) return refuse(404, "NOT_FOUND", "There is no such request.", 404);
      const { status, error, sent } = job;
      return success({ status, error, ...(status === "included" && { txId: sent }) });
    });
  }

  return {
    async change(order: z.input<typeof changeOrder>) {
      const { network: name, fee, pause } = changeOrder.parse(order);
      if (pause !== undefined) change({ pause });
      if (fee === undefined) return;
      const { data } = await contractCall("function setFlatFee(uint256 fee)", [BigInt(fee)]);
      await tronLedger(name).act({ to: FORWARDER, data });
      change({ fees: [...state.value.fees, fee] });
    },
    /** Keeps what is pending as it is. */
    hold: (order: z.input<typeof holdOrder>) => change({ isHeld: holdOrder.parse(order).hold }),
    /** The next transfer ends so, and nothing is paid. */
    endNext: (order: z.input<typeof endOrder>) => change({ next: endOrder.parse(order) }),
    /** Every approval and transfer that the relay has taken, oldest first. */
    admitted: () => Object.values(state.value.jobs),
    /** What the forwarder has paid, as the chain tells it; newest first. */
    async paid(order: z.input<typeof paidOrder> = {}): Promise<Payment[]> {
      const history = await tronLedger(paidOrder.parse(order).network).history();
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
