// Publishes the miners' firmware, and keeps whose miners update by themselves. It knows no logins: one token serves all.
import { z } from "zod";
import { type Call, type Desk, Reply } from "../service";

const API = "/net/miner-firmware";
const TOKEN = "silverharbormapletree";
const flagForm = z.object({
  user_id: z.string().min(1),
  update_flag: z.boolean(),
  to_version: z.string(),
});
const publishOrder = z.strictObject({ version: z.string() });

type Flag = z.output<typeof flagForm>;

export function minerFirmware({ route, keep }: Desk) {
  const book = keep<{ version: string; flags: Record<string, Flag> }>("minerFirmware", () => ({
    version: "1.4.0",
    flags: {},
  }));
  const enter = ({ headers }: Call) => {
    if (headers.authorization !== `Bearer ${TOKEN}`) throw new Reply(401, { error: "No access." });
  };

  route(`GET ${API}/firmware/manifest.json`, () => ({ version: book.value.version }));
  route(`GET ${API}/api/firmware-users`, (call) => {
    enter(call);
    const flag = book.value.flags[call.query.get("user_id") ?? ""];
    return { items: flag ? [flag] : [] };
  });
  route(`POST ${API}/api/firmware-users`, (call) => {
    enter(call);
    const flag = flagForm.parse(call.body);
    book.set({ ...book.value, flags: { ...book.value.flags, [flag.user_id]: flag } });
    return flag;
  });

  return {
    publish: (order: z.input<typeof publishOrder>) =>
      book.set({ ...book.value, ...publishOrder.parse(order) }),
  };
}
