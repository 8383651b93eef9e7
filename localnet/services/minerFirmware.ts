// Publishes the miners' firmware, and stores which users have automatic updates turned on. There are no logins:
// everyone uses the same token.
import { z } from "zod";
import { type Call, type ServiceContext, Reply } from "../service";

const API = "/net/miner-firmware";
const TOKEN = "silverharbormapletree";
/**
 * Unknown fields are stripped, not rejected, so they're neither stored nor returned. An empty
 * user_id is refused because the lookup below uses "" when the parameter is absent, and that must
 * not find a user's flag.
 */
const flagSchema = z.object({
  user_id: z.string().min(1),
  update_flag: z.boolean(),
  to_version: z.string(),
});
const publishSchema = z.strictObject({ version: z.string() });

type Flag = z.output<typeof flagSchema>;

export function minerFirmware({ route, keep }: ServiceContext) {
  const state = keep<{ version: string; flags: Record<string, Flag> }>("minerFirmware", () => ({
    version: "1.4.0",
    flags: {},
  }));
  const checkToken = ({ headers }: Call) => {
    if (headers.authorization !== `Bearer ${TOKEN}`) throw new Reply(401, { error: "No access." });
  };

  // The manifest is readable without the token; only the two user routes call checkToken.
  route(`GET ${API}/firmware/manifest.json`, () => ({ version: state.value.version }));
  route(`GET ${API}/api/firmware-users`, (call) => {
    checkToken(call);
    const flag = state.value.flags[call.query.get("user_id") ?? ""];
    return { items: flag ? [flag] : [] };
  });
  route(`POST ${API}/api/firmware-users`, (call) => {
    checkToken(call);
    const flag = flagSchema.parse(call.body);
    // Flags are keyed by user, so a second request replaces the user's first flag. Spreading the
    // old state keeps the version and the other users' flags.
    state.set({ ...state.value, flags: { ...state.value.flags, [flag.user_id]: flag } });
    return flag;
  });

  return {
    publish: (input: z.input<typeof publishSchema>) =>
      state.set({ ...state.value, ...publishSchema.parse(input) }),
  };
}
