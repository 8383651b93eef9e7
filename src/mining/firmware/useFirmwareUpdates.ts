import { useEffect, useEffectEvent, useRef } from "react";
import {
  useFirmwareFlagQuery,
  useFirmwareManifestQuery,
  useSetFirmwareFlagMutation,
} from "./firmwareQueries";

/**
 * The newest firmware, and whether the miners of this pool user name take it by themselves. Where they do, the service
 * is told of each new version, since it hands out the one that it was told last.
 */
export function useFirmwareUpdates(username: string) {
  const manifest = useFirmwareManifestQuery(username);
  const flag = useFirmwareFlagQuery(username);
  const change = useSetFirmwareFlagMutation(username);
  const version = manifest.data?.version;

  /** What was told by itself: once for each user name and version. */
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
