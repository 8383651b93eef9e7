import { create } from "zustand";

export type ToastRequest = {
  type: "success" | "error" | "warning" | "info" | "network" | "copy";
  text1: string;
  text2?: string;
  position?: "top" | "bottom";
  /** In ms. With `Infinity` it stays until the user or the next one puts it away. */
  visibilityTime?: number;
  /** Distance from the edge of the screen, in place of the host's own. */
  topOffset?: number;
  bottomOffset?: number;
};

const TOAST_VISIBLE_MS = 3000;

/** What every toast host draws: one toast at a time, the newest. */
export const useToastStore = create<{ current: ToastRequest | undefined }>()(() => ({
  current: undefined,
}));

let timer: ReturnType<typeof setTimeout> | undefined;

/** Short notices over everything, for screens and for code outside them. */
export const toast = {
  show(request: ToastRequest): void {
    clearTimeout(timer);
    useToastStore.setState({ current: { ...request } });
    const time = request.visibilityTime ?? TOAST_VISIBLE_MS;
    if (time < Infinity) timer = setTimeout(toast.hide, time);
  },
  hide(): void {
    clearTimeout(timer);
    useToastStore.setState({ current: undefined });
  },
};

/** Puts away the notice that shows now, and none that has come since. */
export function createToastCloser(): () => void {
  const { current } = useToastStore.getState();
  return () => {
    if (current && useToastStore.getState().current === current) toast.hide();
  };
}
