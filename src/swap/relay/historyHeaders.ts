import { useEffect, useRef, useState } from "react";
import { serviceClockOffset } from "@/base/http/serviceClock";
import type { SwapHistorySignature } from "./requestSigning";

/** Signatures are renewed at this age, since the relay only accepts them for a limited time. */
const MAX_SIGNATURE_AGE_MS = 240_000;
/** How often the signature's age is checked. A single timer would be late, since it stops while the device sleeps. */
const CHECK_INTERVAL_MS = 10_000;
const MINUTE_MS = 60_000;

type AddressType = "EVM" | "TRON";
/** `header` is undefined if signing for this recipient failed. */
type SignedHeader = { header?: string; recipient: string };

async function sign(
  addressType: AddressType,
  privateKey: string,
  recipient: string,
  domain: string,
): Promise<SignedHeader> {
  const signing = await import("./requestSigning");
  let signature: SwapHistorySignature;
  if (addressType === "TRON") {
    signature = await signing.signHistoryRequestTron(privateKey, recipient, domain);
    return { header: signing.buildTronHistoryAuthHeader(signature), recipient };
  }
  const signer = signing.makeRequestSigner(false, privateKey);
  if (signer.addressType !== "evm") throw new Error("account cannot signMessage");
  signature = await signing.signHistoryRequestEVM(signer.account, recipient, domain);
  return { header: signing.buildHistoryAuthHeader(signature), recipient };
}

function useHistoryAuthHeader(
  addressType: AddressType,
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
): string | null | undefined {
  const [signedHeader, setSignedHeader] = useState<SignedHeader>();
  /** When the current header was signed, and for what. */
  const lastSigned = useRef<{ at: number; recipient: string; domain: string; clockOffset: number }>(
    undefined,
  );
  // A header signed before the relay's clock was known may be rejected, so a new one is signed if the clock's offset
  // changes.
  const [clockOffset, setClockOffset] = useState(0);
  if (Math.abs(serviceClockOffset(domain) - clockOffset) > MINUTE_MS)
    setClockOffset(serviceClockOffset(domain));

  useEffect(() => {
    if (!privateKey || !recipient || !domain) return undefined;
    let isCurrent = true;
    const renew = () => {
      sign(addressType, privateKey, recipient, domain).then(
        (signed) => {
          if (!isCurrent) return;
          lastSigned.current = { at: Date.now(), recipient, domain, clockOffset };
          setSignedHeader(signed);
        },
        (error: unknown) => {
          console.warn(`[trade:orders] ${addressType} history sign failed`, {
            recipient,
            domain,
            error,
          });
          if (!isCurrent) return;
          lastSigned.current = undefined;
          setSignedHeader((last) => (last?.recipient === recipient ? last : { recipient }));
        },
      );
    };
    // Each new signature triggers a new request, so the current signature is reused when the user returns to a screen.
    const last = lastSigned.current;
    const isSame =
      last?.recipient === recipient && last.domain === domain && last.clockOffset === clockOffset;
    /** When the last attempt to sign started. */
    let triedAt = isSame ? last.at : -Infinity;
    const renewIfDue = () => {
      const age = Date.now() - triedAt;
      // If the device's clock was set back, the signature's age is unknown.
      if (age >= 0 && age < MAX_SIGNATURE_AGE_MS) return;
      triedAt = Date.now();
      renew();
    };
    renewIfDue();
    const timer = setInterval(renewIfDue, CHECK_INTERVAL_MS);
    return () => {
      isCurrent = false;
      clearInterval(timer);
    };
  }, [addressType, privateKey, recipient, domain, clockOffset]);

  if (!privateKey || !recipient || !domain) return null;
  return signedHeader?.recipient === recipient ? (signedHeader.header ?? null) : undefined;
}

const isEvmPrivateKey = (key: string | undefined) => /^(0x)?[0-9a-f]{64}$/i.test(key ?? "");

/**
 * Authorizes reading the swaps of one address. Undefined until the first signature is made, null if none can be made.
 */
export const useEVMHistoryAuthHeader = (
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
) =>
  useHistoryAuthHeader(
    "EVM",
    isEvmPrivateKey(privateKey) ? privateKey : undefined,
    recipient,
    domain,
  );

export const useTronHistoryAuthHeader = (
  privateKey: string | undefined,
  recipient: string | undefined,
  domain: string | undefined,
) => useHistoryAuthHeader("TRON", privateKey, recipient, domain);
