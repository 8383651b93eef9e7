import { useEffect, useRef, useState } from "react";
import { serviceClockOffset } from "@/base/http/serviceClock";
import type { SwapHistorySignature } from "./requestSigning";

/** The relay takes a signature for a while only. */
const SIGN_AGAIN_AFTER_MS = 240_000;
const MINUTE_MS = 60_000;

type Form = "EVM" | "TRON";
/** Without a header: this recipient's can't be signed. */
type Held = { header?: string; recipient: string };

async function sign(
  form: Form,
  privateKey: string,
  recipient: string,
  domain: string,
): Promise<Held> {
  const signing = await import("./requestSigning");
  let signature: SwapHistorySignature;
  if (form === "TRON") {
    signature = await signing.signHistoryRequestTron(privateKey, recipient, domain);
    return { header: signing.buildTronHistoryAuthHeader(signature), recipient };
  }
  const signer = signing.makeRequestSigner(false, privateKey);
  if (signer.addressType !== "evm") throw new Error("account cannot signMessage");
  signature = await signing.signHistoryRequestEVM(signer.account, recipient, domain);
  return { header: signing.buildHistoryAuthHeader(signature), recipient };
}

function useHistoryAuthHeader(
  form: Form,
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
): string | null | undefined {
  const [held, setHeld] = useState<Held>();
  /** When the header in hand was signed, and for what. */
  const lastSigned = useRef<{ at: number; recipient: string; domain: string; lead: number }>(
    undefined,
  );
  // What was signed before the relay had told its time may be refused.
  const [lead, setLead] = useState(0);
  if (Math.abs(serviceClockOffset(domain) - lead) > MINUTE_MS) setLead(serviceClockOffset(domain));

  useEffect(() => {
    if (!privateKey || !recipient || !domain) return undefined;
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout>;
    const renew = () => {
      timer = setTimeout(renew, SIGN_AGAIN_AFTER_MS);
      sign(form, privateKey, recipient, domain).then(
        (signed) => {
          if (!isCurrent) return;
          lastSigned.current = { at: Date.now(), recipient, domain, lead };
          setHeld(signed);
        },
        (error: unknown) => {
          console.warn(`[trade:orders] ${form} history sign failed`, { recipient, domain, error });
          if (!isCurrent) return;
          lastSigned.current = undefined;
          setHeld((last) => (last?.recipient === recipient ? last : { recipient }));
        },
      );
    };
    // Each signature begins a new read: a screen that is only left and seen again keeps the one it has.
    const last = lastSigned.current;
    const isSame = last?.recipient === recipient && last.domain === domain && last.lead === lead;
    const age = isSame ? Date.now() - last.at : SIGN_AGAIN_AFTER_MS;
    // A clock that was set back can't tell how old it is.
    if (age < 0 || age >= SIGN_AGAIN_AFTER_MS) renew();
    else timer = setTimeout(renew, SIGN_AGAIN_AFTER_MS - age);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [form, privateKey, recipient, domain, lead]);

  if (!privateKey || !recipient || !domain) return null;
  return held?.recipient === recipient ? (held.header ?? null) : undefined;
}

const hasEvmForm = (key: string | undefined) => /^(0x)?[0-9a-f]{64}$/i.test(key ?? "");

/**
 * Lets its bearer read the swaps of one address. Undefined until the first signature is made, null where none can be.
 */
export const useEVMHistoryAuthHeader = (
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
) =>
  useHistoryAuthHeader("EVM", hasEvmForm(privateKey) ? privateKey : undefined, recipient, domain);

export const useTronHistoryAuthHeader = (
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
) => useHistoryAuthHeader("TRON", privateKey, recipient, domain);
