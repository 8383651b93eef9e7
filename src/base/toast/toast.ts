import { create } from "zustand";

export type ToastRequest = {
  type: "success" | "error" | "warning" | "info" | "network" | "copy";
  text1: string;
  text2?: string;
  position?: "top" | "bottom";
  /** In ms. With `Infinity`, the toast stays until the user closes it or another one replaces it. */
  visibilityTime?: number;
  /** Distance from the edge of the screen, instead of the default. */
  topOffset?: number;
  bottomOffset?: number;
};

const TOAST_VISIBLE_MS = 3000;

/** What every toast host renders: one toast at a time, the latest. */
export const useToastStore = create<{ current: ToastRequest | undefined }>()(() => ({
  current: undefined,
}));

let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows a short notice on top of everything. Code outside React can call it, too. */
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

/** Returns a function that closes the current toast, but not one that has replaced it. */
export function createToastCloser(): () => void {
  const { current } = useToastStore.getState();
  return () => {
    if (current && useToastStore.getState().current === current) toast.hide();
  };
}
