import { Component, type ReactNode, useEffect } from "react";
import { isChunkLoadError } from "@/base/errors/isChunkLoadError";
import { useTranslation } from "@/i18n/useTranslation";
import { updates } from "@/platform/updates";
import { Button } from "../buttons/Button";
import { Notice } from "./Notice";
import { ScreenInUse } from "./screenUse";

type Props = { children: ReactNode; onRetry?: () => void };
type State = { hasFailed: boolean; isChunkMissing: boolean };

/** If part of the app fails, shows a notice with a retry button in its place instead of a blank page. */
export class ErrorBoundary extends Component<Props, State> {
  static override contextType = ScreenInUse;
  override state: State = { hasFailed: false, isChunkMissing: false };
  /** The user pressed "Try again" and has stayed on this screen since. */
  private isAwaited = false;

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { hasFailed: true, isChunkMissing: isChunkLoadError(error) };
  }

  override componentDidCatch(error: unknown) {
    console.error("Part of the app failed:", error);
  }

  override componentDidUpdate() {
    if (!this.context) this.isAwaited = false;
  }

  private readonly retry = () => {
    this.props.onRetry?.();
    this.isAwaited = true;
    this.setState({ hasFailed: false });
  };

  override render() {
    const { hasFailed, isChunkMissing } = this.state;
    if (!hasFailed) return this.props.children;
    const isStillAwaited = this.isAwaited && this.context === true;
    return (
      <ErrorNotice isAwaitedChunkMissing={isChunkMissing && isStillAwaited} onRetry={this.retry} />
    );
  }
}

type NoticeProps = { isAwaitedChunkMissing: boolean; onRetry: () => void };

function ErrorNotice({ isAwaitedChunkMissing, onRetry }: NoticeProps) {
  const { t } = useTranslation();
  useEffect(() => {
    if (!isAwaitedChunkMissing) return undefined;
    let isAwaited = true;
    updates.isOutdated().then(
      // Reloading loses everything the user has typed, so it must not happen once they've moved on.
      (isOutdated) => void (isOutdated && isAwaited && updates.reload()),
      () => undefined,
    );
    return () => {
      isAwaited = false;
    };
  }, [isAwaitedChunkMissing]);
  return (
    <Notice title={t("own:partMissing.title")} message={t("own:partMissing.message")}>
      <Button onPress={onRetry}>{t("own:tryAgain")}</Button>
    </Notice>
  );
}
