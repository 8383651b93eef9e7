import { Component, type ReactNode, useEffect, useEffectEvent } from "react";
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { useTranslation } from "@/i18n/useTranslation";
import { updates } from "@/platform/updates";
import { Button } from "../buttons/Button";
import { Notice } from "./Notice";
import { useIsInUse } from "./screenUse";

type Props = { children: ReactNode; onRetry?: () => void };
type State = { hasFailed: boolean; lacksCode: boolean; isTriedAgain: boolean };

/** Shows a way to try again where a part of the app failed, in place of a blank page. */
export class PartBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false, lacksCode: false, isTriedAgain: false };

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { hasFailed: true, lacksCode: isCodeMissing(error) };
  }

  override componentDidCatch(error: unknown) {
    console.error("A part of the app failed:", error);
  }

  private readonly retry = () => {
    this.props.onRetry?.();
    this.setState({ hasFailed: false, isTriedAgain: true });
  };

  override render() {
    const { hasFailed, lacksCode, isTriedAgain } = this.state;
    if (!hasFailed) return this.props.children;
    return <PartMissing isStillMissing={lacksCode && isTriedAgain} onRetry={this.retry} />;
  }
}

type MissingProps = {
  /** Its code, after a press of "Try again". */
  isStillMissing: boolean;
  onRetry: () => void;
};

function PartMissing({ isStillMissing, onRetry }: MissingProps) {
  const { t } = useTranslation();
  const isInUse = useIsInUse();
  // What has been typed anywhere goes with it: only for somebody who has just pressed and still waits here.
  const takeNewBuild = useEffectEvent(() => isInUse && void updates.reload());
  useEffect(() => {
    if (!isStillMissing) return undefined;
    let isShown = true;
    updates.isOutdated().then(
      (isOutdated) => isOutdated && isShown && takeNewBuild(),
      () => undefined,
    );
    return () => {
      isShown = false;
    };
  }, [isStillMissing]);
  return (
    <Notice title={t("own:partMissing.title")} message={t("own:partMissing.message")}>
      <Button onPress={onRetry}>{t("own:tryAgain")}</Button>
    </Notice>
  );
}
