import { Component, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { LazyComponent } from "./LazyComponent";

const loadJobs = async () => (await import("./BackgroundJobs")).BackgroundJobs;

/**
 * The jobs that run beside the screens. Without them nothing merges, no open payment is followed, and new accounts get
 * no wallets elsewhere. Whatever becomes of them, the user sees his wallet.
 */
export const LazyBackgroundJobs = ({ mayStart }: { mayStart: boolean }) => (
  <View style={styles.unseen}>
    <JobBoundary>
      <LazyComponent load={loadJobs} mayStart={mayStart} />
    </JobBoundary>
  </View>
);

const RESTART_DELAY_MS = 5000;

/** Where one of them throws, all end, and start anew after a while. */
class JobBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };
  private timer: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error("A job that runs unseen failed:", error);
    this.timer = setTimeout(() => this.setState({ hasFailed: false }), RESTART_DELAY_MS);
  }

  override componentWillUnmount() {
    clearTimeout(this.timer);
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}

const styles = StyleSheet.create({ unseen: { display: "none" } });
