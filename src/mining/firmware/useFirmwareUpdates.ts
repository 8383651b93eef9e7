import { useEffect, useEffectEvent, useRef } from "react";
import {
  useFirmwareFlagQuery,
  useFirmwareManifestQuery,
  useSetFirmwareFlagMutation,
} from "./firmwareQueries";

/**
 * The latest firmware, and whether this pool user's miners update automatically. If they do, the wallet reports each
 * new version to the service, which otherwise keeps handing out the last one that was reported.
 */
export function useFirmwareUpdates(username: string) {
  const manifest = useFirmwareManifestQuery(username);
  const flag = useFirmwareFlagQuery(username);
  const change = useSetFirmwareFlagMutation(username);
  const version = manifest.data?.version;

  /** The usernames and versions that were already reported, so that none is reported twice. */
  const pushed = useRef(new Set<string>());
  const isOn = flag.data?.update_flag === true;
  const isBehind = !!version && isOn && !change.isPending && flag.data?.to_version !== version;
  const push = useEffectEvent(() => {
    const what = JSON.stringify([username, version]);
    if (!version || pushed.current.has(what)) return;
    pushed.current.add(what);
    change.mutate({ update_flag: true, to_version: version });
  });
  useEffect(() => {
    if (isBehind) push();
  }, [isBehind, username, version]);

  return { manifest, flag, change };
}
