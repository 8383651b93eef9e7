import type { Page } from "playwright-core";
import { pageWithStorage, savedAccount, userStorage } from "../../e2e/savedState";
import { PHONE } from "../../e2e/scene";
import { startLocalNetwork } from "../../localnet/network";
import type { Bench } from "./measurement";

/**
 * A phone with a saved account and a local network of its own. The caller still has to open the app on `page`. Unlike
 * in a journey, the page uses the machine's clock.
 */
export async function openSavedWallet({ browser, app }: Parameters<Bench>[0]) {
  const network = await startLocalNetwork({ app });
  const account = await savedAccount({ network }, "Ada");
  const context = await browser.newContext({ baseURL: network.origin, viewport: PHONE });
  const load = async (path = "/"): Promise<Page> => {
    const opened = await context.newPage();
    await opened.goto(path);
    return opened;
  };
  const page = await pageWithStorage({ context, load }, { "user-storage": userStorage([account]) });
  const close = async () => {
    await context.close();
    await network.close();
  };
  return { network, account, context, page, close };
}
