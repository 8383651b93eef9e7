// Pictures of the app, dark and light, in .cache/looks:
//   npm run look -- /                        the page at this address, behind the splash
//   npm run look -- / Skip "Create account"  the same after each press of a text or a control's name
//   npm run look -- introduction             what the journeys with this name show
import { fileName, runJourneys } from "../e2e/runJourneys";
import { openScene } from "../e2e/scene";
import { builtApp } from "../localnet/app";
import { buildWebWhenChanged, WEB_APP } from "./appBuild";
import { openChromium } from "./chromium";

const LOOKS = ".cache/looks";

async function main() {
  const [where = "/", ...presses] = process.argv.slice(2);
  await buildWebWhenChanged();
  const browser = await openChromium();
  const app = builtApp(WEB_APP);
  if (where.startsWith("/")) {
    const scene = await openScene({
      browser,
      app,
      looks: `${LOOKS}/${fileName([where, ...presses].join(" "))}`,
    });
    const page = await scene.open(where);
    await scene.look(page, "0");
    for (const [at, press] of presses.entries()) {
      const named = page.getByRole("button", { name: press }).or(page.getByLabel(press));
      await named.or(page.getByText(press)).first().click();
      await page.clock.runFor(1000);
      await scene.look(page, `${at + 1}`);
    }
    for (const line of [...scene.errors.map(String), ...scene.said]) console.log(line);
    await scene.close();
  } else {
    await runJourneys({ browser, app, filter: where, looks: LOOKS });
  }
  await browser.close();
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
