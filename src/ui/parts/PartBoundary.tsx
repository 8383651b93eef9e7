import { Component, type ReactNode } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { Notice } from "./Notice";

type Props = { children: ReactNode; onRetry?: () => void };

/** Shows a way to try again where a part of the app failed, in place of a blank page. */
export class PartBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error("A part of the app failed:", error);
  }

  private readonly retry = () => {
    this.props.onRetry?.();
    this.setState({ hasFailed: false });
  };

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return <PartMissing onRetry={this.retry} />;
  }
}

function PartMissing({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <Notice title={t("own:partMissing.title")} message={t("own:partMissing.message")}>
      <Button onPress={onRetry}>{t("own:tryAgain")}</Button>
    </Notice>
  );
}
