import { useEffect, useState } from "react";
import { fetchSavedLanguage } from "@/base/settings/savedLanguage";
import { storage } from "@/base/storage/storage";
import { BACKGROUND_CONSOLIDATION_TASK } from "@/chain/utxo/merge/backgroundTaskName";
import { backgroundTasks } from "@/platform/backgroundTasks";
import { onScreenKeyboard } from "@/platform/keyboard";
import { secureVault } from "@/platform/secureVault";
import { secureRandom } from "@/platform/secureRandom";
import { singleInstance } from "@/platform/singleInstance";
import { systemSplash } from "@/platform/systemSplash";
import type * as RunningWalletModule from "./RunningWallet";
import { SecondWindowNotice } from "./SecondWindowNotice";
import { loadFonts } from "./useLoadFontsAndSplashScreen";

// Both must run before any of the wallet's code loads: its key code needs the random source, and the launch screen must
// not disappear too early.
secureRandom.install();
systemSplash.keep();
// Safari 16 and Chrome 119 lack this.
URL.canParse ??= (url, base) => {
  try {
    return !!new URL(url, base);
  } catch {
    return false;
  }
};
onScreenKeyboard.adaptPage();
// Fonts, storage, and the vault take longest to open, so they start while the wallet's own code is still loading.
// Failures are ignored here, since the code that uses them gets the error, too.
storage.getItem("user-storage").catch(() => undefined);
secureVault.status().catch(() => undefined);
singleInstance.claim().catch(() => undefined);
loadFonts().catch(() => undefined);
void fetchSavedLanguage();

// The system may start the app just for this task, without any screen.
backgroundTasks.define(BACKGROUND_CONSOLIDATION_TASK, async () => {
  const { backgroundConsolidationTask } = await import("@/chain/utxo/merge/backgroundMerge");
  await backgroundConsolidationTask();
});

/**
 * The app's root. Loading the wallet's own code creates its stores, which read and write the device's storage. So it's
 * only loaded once no other window is running the wallet.
 */
export function App() {
  const [place, setPlace] = useState<"asked" | "held" | "taken">("asked");

  useEffect(() => {
    let leaveLine = () => {};
    const claimPlace = async () => {
      // If the browser can't tell whether another window is running the wallet, open it anyway: users must always get
      // to their money.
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
