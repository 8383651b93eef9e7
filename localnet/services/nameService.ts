import { type Desk, Reply } from "../service";

export function nameService({ route }: Desk) {
  // No fingerprint is all zeros. A refusal of this one is how clients recognise a name service.
  route(
    "GET /net/:network/nns/v1/00000000",
    () => new Reply(400, { error: "This is no fingerprint." }),
  );
}
