import { useEffect, useState } from "react";
import { fetchSavedLanguage } from "@/base/settings/savedLanguage";
import { storage } from "@/base/storage/storage";
import { BACKGROUND_CONSOLIDATION_TASK } from "@/chain/utxo/merge/backgroundTaskName";
import { backgroundTasks } from "@/platform/backgroundTasks";
import { secureVault } from "@/platform/secureVault";
import { secureRandom } from "@/platform/secureRandom";
import { singleInstance } from "@/platform/singleInstance";
import { systemSplash } from "@/platform/systemSplash";
import type * as RunningWalletModule from "./RunningWallet";
import { SecondWindowNotice } from "./SecondWindowNotice";
import { loadFonts } from "./useLoadFontsAndSplashScreen";

// Before anything of the wallet loads: its key code draws from the one, the launch screen hides the other.
secureRandom.install();
systemSplash.keep();
// Fonts, storage and vault take longest to open; they do so while the wallet's own code is still being read. Whoever
// needs them hears of a failure.
storage.getItem("user-storage").catch(() => undefined);
secureVault.status().catch(() => undefined);
singleInstance.claim().catch(() => undefined);
loadFonts().catch(() => undefined);
void fetchSavedLanguage();

// The system may start the app for this alone, without any screen.
backgroundTasks.define(BACKGROUND_CONSOLIDATION_TASK, async () => {
  const { backgroundConsolidationTask } = await import("@/chain/utxo/merge/backgroundMerge");
  await backgroundConsolidationTask();
});

/**
 * The application's root. Loading the wallet's own code makes its stores, which read and write the device:
 * so it is loaded only once this window holds the place of the one that runs.
 */
export function App() {
  const [place, setPlace] = useState<"asked" | "held" | "taken">("asked");

  useEffect(() => {
    let leaveLine = () => {};
    const claimPlace = async () => {
      // A browser that can't tell must not keep anybody from their money.
      if (await singleInstance.claim().catch(() => true)) return setPlace("held");
      setPlace("taken");
      leaveLine = singleInstance.onReleased(() => setPlace("held"));
    };
    void claimPlace();
    return () => leaveLine();
  }, []);

  if (place === "taken") return <SecondWindowNotice />;
  if (place === "asked") return null;
  const { RunningWallet } = require("./RunningWallet") as typeof RunningWalletModule;
  return <RunningWallet />;
}
