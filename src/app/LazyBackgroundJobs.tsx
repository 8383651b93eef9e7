import { Component, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { LazyComponent } from "./LazyComponent";

const loadJobs = async () => (await import("./BackgroundJobs")).BackgroundJobs;

/**
 * The jobs that run alongside the screens. Without them, outputs aren't merged, pending payments aren't tracked, and
 * new accounts get no wallets on other chains. Even if they fail, users can see their wallet.
 */
export const LazyBackgroundJobs = ({ mayStart }: { mayStart: boolean }) => (
  <View style={styles.unseen}>
    <JobBoundary>
      <LazyComponent load={loadJobs} mayStart={mayStart} />
    </JobBoundary>
  </View>
);

const RESTART_DELAY_MS = 5000;

/** If one of the jobs throws, all of them stop, and restart after a delay. */
class JobBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };
  private timer: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error("A background job failed:", error);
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
