import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { UpgradeNotice } from "@/ui/notices/UpgradeNotice";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { EmptyState } from "../components/EmptyState";
import { LogoutBar } from "../components/MiningHeader";
import { PoolQueryBoundary } from "../components/PoolQueryBoundary";
import { MINING_SESSION_EXPIRED, miningEvents } from "../pool/miningEvents";
import { useProfilesQuery } from "../pool/miningQueries";
import { selectIsMiningLoggedIn, useMiningAuthStore } from "../pool/useMiningAuthStore";
import { shownProfileId, useMiningProfileStore } from "../profile/useMiningProfileStore";
import { ProfileDashboard } from "./ProfileDashboard";

// This isn't an effect of the tab, because the tab is paused while another screen covers it, and that screen's request
// may be the one that finds the session expired.
miningEvents.on(MINING_SESSION_EXPIRED, () =>
  toast.show({ type: "info", text1: i18n.t("mining:errors.sessionExpired") }),
);

export function Mining() {
  const { t } = useTranslation("mining");
  const isLegacy = useIsLegacy();
  const isLoggedIn = useMiningAuthStore(selectIsMiningLoggedIn);
  const isSessionRead = useHasLoaded(useMiningAuthStore);
  const isChoiceRead = useHasLoaded(useMiningProfileStore);
  if (isLegacy) {
    return (
      <UpgradeNotice
        title={t("legacyUnsupported.title")}
        message={t("legacyUnsupported.message")}
      />
    );
  }
  if (!isSessionRead || !isChoiceRead) return <Waiting />;
  return isLoggedIn ? <Profiles /> : <LoginLanding />;
}

const Waiting = () => (
  <View style={styles.waiting} testID="still-loading">
    <LoadingIndicator size="large" />
  </View>
);

function Profiles() {
  const query = useProfilesQuery();
  const profiles = query.data ?? [];
  const { selectedProfileId, setSelectedProfileId } = useMiningProfileStore();
  const shown = shownProfileId(profiles, selectedProfileId);
  useEffect(() => {
    if (shown && shown !== selectedProfileId) setSelectedProfileId(shown);
  }, [shown, selectedProfileId, setSelectedProfileId]);

  if (profiles.length > 0) return shown ? <ProfileDashboard profileId={shown} /> : <Waiting />;
  return (
    <>
      {(query.data || hasLoadFailed(query)) && <LogoutBar />}
      <View style={styles.rest}>
        <PoolQueryBoundary needs={[query]}>
          <EmptyProfiles />
        </PoolQueryBoundary>
      </View>
    </>
  );
}

export function LoginLanding() {
  const { t } = useTranslation("mining");
  const navigation = useNavigation();
  return (
    <EmptyState title={t("loginLanding.title")} text={t("loginLanding.subtitle")}>
      <Button onPress={() => navigation.navigate("miningLogin")}>{t("loginLanding.login")}</Button>
      <OutlinedButton onPress={() => navigation.navigate("miningRegister")}>
        {t("loginLanding.register")}
      </OutlinedButton>
    </EmptyState>
  );
}

export function EmptyProfiles() {
  const { t } = useTranslation("mining");
  const navigation = useNavigation();
  return (
    <EmptyState title={t("emptyProfiles.title")} text={t("emptyProfiles.body")}>
      <Button onPress={() => navigation.navigate("miningCreateProfile")}>
        {t("emptyProfiles.cta")}
      </Button>
    </EmptyState>
  );
}

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: "center", justifyContent: "center" },
  rest: { flex: 1, justifyContent: "center" },
});
