// Stores the addresses that an account's payouts go to. To register them, the account signs a message that covers the
// addresses, this service's URL, and the revision they replace.
import { createHash, randomBytes } from "node:crypto";
import { z } from "zod";
import { keySchema } from "../mainChain/schemas";
import { isSignedBy } from "../mainChain/keys";
import { type ServiceContext, Reply } from "../service";

const PROFILES = {
  main: { network: "mainnet", environment: "production", btcNetwork: "mainnet" },
  test: { network: "testnet2", environment: "development", btcNetwork: "signet" },
};

/**
 * Strict, so an unknown field is refused and not left out of what gets signed. The kelv address
 * has 2,838 lowercase hex digits including its prefix.
 */
const bindingSchema = z.strictObject({
  detector_root_key: keySchema,
  kelv: z.string().regex(/^02[0-9a-f]{2836}$/),
  btc: z.string().min(1).optional(),
  eth: z
    .string()
    .regex(/^0x[0-9a-fA-F]{40}$/)
    .optional(),
});
const challengeRequestSchema = z.strictObject({
  purpose: z.literal("logon"),
  network: z.string(),
  binding: bindingSchema,
});
const logonRequestSchema = z.strictObject({
  challenge_id: z.string(),
  signature: z.base64().max(43_692),
});

type Binding = z.output<typeof bindingSchema>;
type LogonResponse = { revision: number; changed: boolean; included_revision: number };
type Challenge = {
  network: string;
  binding: Binding;
  message: string;
  revision: number;
  expiresAt: number;
  answer?: LogonResponse;
};
type Payouts = {
  /** By network and account. */
  registered: Record<string, { revision: number; binding: Binding }>;
  challenges: Record<string, Challenge>;
};

const CHALLENGE_SECONDS = 600;

/**
 * Sorts the keys so that equal bindings give the same text, whatever order their fields arrived
 * in. Both the signed digest and the comparison at logon depend on this. Only the top level is
 * sorted, which is enough for a flat binding.
 */
const canonical = (value: Record<string, unknown>): string =>
  JSON.stringify(Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))));

const registrationKeyOf = ({
  network,
  binding: { detector_root_key },
}: Pick<Challenge, "network" | "binding">) => `${network}:${detector_root_key}`;

/**
 * Registering takes two requests. The challenge stores the exact message to sign along with the
 * current revision, and the logon checks the signature against that stored message before it
 * replaces the addresses. Both networks share one store, so keys and challenges carry the network.
 */
export function payoutRegistration({ route, keep }: ServiceContext) {
  const payouts = keep<Payouts>("payouts", () => ({ registered: {}, challenges: {} }));
  const now = () => Math.floor(Date.now() / 1000);

  for (const [name, { network, environment, btcNetwork }] of Object.entries(PROFILES)) {
    const home = `/net/${name}/pavro`;

    route(`POST ${home}/v2/payout-addresses/challenge`, ({ body, origin }) => {
      const request = challengeRequestSchema.parse(body);
      if (request.network !== network) return new Reply(400, { code: "WRONG_NETWORK" });
      const { registered, challenges } = payouts.value;
      const id = randomBytes(32).toString("hex");
      // An account that has never registered is at revision 0, so its first registration becomes
      // revision 1.
      const revision = registered[registrationKeyOf(request)]?.revision ?? 0;
      const expiresAt = now() + CHALLENGE_SECONDS;
      // The signature covers these exact bytes, so changing the order or format of the fields
      // changes what wallets have to sign.
      const message = JSON.stringify([
        "pavro.payout-registration.v2",
        request.purpose,
        origin + home,
        environment,
        network,
        btcNetwork,
        createHash("sha256").update(canonical(request.binding)).digest("hex"),
        revision,
        id,
        expiresAt,
      ]);
      // Each new challenge clears out the expired ones, which keeps the store from growing without
      // end.
      const unexpired = Object.entries(challenges).filter(([, other]) => other.expiresAt > now());
      const challenge = { network, binding: request.binding, message, revision, expiresAt };
      payouts.set({
        registered,
        challenges: { ...Object.fromEntries(unexpired), [id]: challenge },
      });
      return {
        network,
        challenge_id: id,
        message: Buffer.from(message).toString("base64"),
        expected_revision: revision,
        expires_at: expiresAt,
      };
    });

    route(`POST ${home}/v2/payout-addresses/logon`, ({ body }) => {
      const { challenge_id, signature } = logonRequestSchema.parse(body);
      const { registered, challenges } = payouts.value;
      const challenge = challenges[challenge_id];
      // Unknown, expired, and other-network challenges get the same answer. The network check
      // matters because the routes of both networks read the same table.
      if (!challenge || challenge.network !== network || challenge.expiresAt <= now()) {
        return new Reply(401, { code: "INVALID_CHALLENGE" });
      }
      const signed = Buffer.from(signature, "base64").toString("hex");
      const { detector_root_key } = challenge.binding;
      if (!isSignedBy(detector_root_key, Buffer.from(challenge.message), signed)) {
        return new Reply(403, { code: "INVALID_SIGNATURE" });
      }
      // The first response may have been lost, so repeating a logon returns the same one.
      if (challenge.answer) return challenge.answer;
      const registrationKey = registrationKeyOf(challenge);
      const before = registered[registrationKey];
      // Of two challenges issued at revision 1, the first logon with new addresses moves the
      // account to 2. The second then fails here instead of overwriting addresses that its signer
      // hadn't seen.
      if ((before?.revision ?? 0) !== challenge.revision)
        return new Reply(409, { code: "OUTDATED" });
      const changed = !before || canonical(before.binding) !== canonical(challenge.binding);
      // Registering the same addresses again keeps the revision: 3 stays 3 with changed false,
      // while different addresses make it 4.
      const revision = challenge.revision + (changed ? 1 : 0);
      const answer = { revision, changed, included_revision: revision };
      // The registration and the answer are stored together, so a repeated logon finds its answer
      // before the revision check, which it would otherwise fail.
      payouts.set({
        registered: { ...registered, [registrationKey]: { revision, binding: challenge.binding } },
        challenges: { ...challenges, [challenge_id]: { ...challenge, answer } },
      });
      return answer;
    });
  }

  return { registered: () => Object.values(payouts.value.registered) };
}
