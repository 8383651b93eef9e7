// Returns the short address for a long one, and the owner for the fingerprint of an input or output.
import { z } from "zod";
import { longAddress, parseAddress, shortAddress } from "../mainChain/addresses";
import { checkDeviceKey } from "../mainChain/deviceKeys";
import { findNetwork } from "../mainChain/networks";
import { type ServiceContext, Reply } from "../service";

const registrationSchema = z.object({ kelv_address: z.string() });

export function nameService({ route, mainChain }: ServiceContext) {
  route("POST /net/:network/nns/v1/register", (call) => {
    const network = findNetwork(call.params.network);
    checkDeviceKey(call, network);
    const { kelv_address } = registrationSchema.parse(call.body);
    const address = kelv_address.startsWith("02") ? parseAddress(network, kelv_address) : undefined;
    if (!address) return new Reply(400, { error: "This is no full address." });
    return { payload: { short_address: shortAddress(network, address), kelv_address } };
  });

  // When a user adds a network, the wallet requests this fingerprint, which no account has. A rejection with status 400
  // tells it that this is a name service.
  route(
    "GET /net/:network/nns/v1/00000000",
    () => new Reply(400, { error: "This is no fingerprint." }),
  );

  route("GET /net/:network/nns/v1/query/:fingerprint", (call) => {
    const network = findNetwork(call.params.network);
    checkDeviceKey(call, network);
    const short = mainChain(network)
      .read()
      .owners.get(call.params.fingerprint ?? "");
    if (!short) return new Reply(404, { error: "Nobody has this fingerprint." });
    const full = call.query.get("include_kelv_address") === "true";
    return {
      payload: {
        short_address: short,
        ...(full && { kelv_address: longAddress(parseAddress(network, short)!) }),
      },
    };
  });
}
