import type { Page } from "playwright-core";

type Fiber = {
  memoizedProps?: { navigation?: { navigate?(name: string, params?: object): void } };
  child: Fiber | null;
  sibling: Fiber | null;
};

/** Opens a screen that no control leads to yet, through the navigation that the app hands to its screens. */
export const openScreen = (page: Page, name: string, params?: object): Promise<void> =>
  page.evaluate(
    ([route, given]) => {
      const root = document.getElementById("root") as unknown as Record<string, Fiber>;
      const held = Object.keys(root).find((key) => key.startsWith("__reactContainer"));
      const fibers: (Fiber | null | undefined)[] = [held ? root[held] : undefined];
      while (fibers.length > 0) {
        const fiber = fibers.pop();
        if (!fiber) continue;
        const { navigation } = fiber.memoizedProps ?? {};
        if (navigation?.navigate) return navigation.navigate(route, given);
        fibers.push(fiber.sibling, fiber.child);
      }
      throw new Error("No screen is open yet.");
    },
    [name, params] as const,
  );
