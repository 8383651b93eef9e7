/*
 * Builds the native stack from the table of routes, so that an entry there decides a screen's
 * component, title and way back. Beside the navigator stand the maintenance and announcement
 * dialogs, which can therefore appear over whichever screen is open. The confirm provider wraps
 * them all. If both dialogs are due, the announcement stays hidden until the maintenance notice is
 * gone.
 */
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { enableFreeze } from "react-native-screens";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { AppColors } from "@/app/base/theme/palette";
import { AnnouncementModal } from "@/app/root/notices/announcements/AnnouncementModal";
import { useAnnouncementPopup } from "@/app/root/notices/announcements/useAnnouncementPopup";
import { useApiKey } from "@/chain/node/useApiKey";
import { useTranslation } from "@/i18n/useTranslation";
import { ConfirmModalProvider } from "@/ui/kit/confirm/ConfirmModalProvider";
import { MaintenanceModal } from "@/ui/kit/maintenance/MaintenanceModal";
import { useModalStore } from "@/ui/kit/modals/useModalStore";
import { fontStack } from "@/ui/kit/text/fontStack";
import { appRoutes, type AppRoutes } from "./routes";
import { useCurrentRouteName } from "./useCurrentRouteName";

const Stack = createNativeStackNavigator<AppRoutes>();
/**
 * `Object.keys` gives plain strings, so the cast is needed to index the table. The order matters
 * too: the navigator is given no initial route and starts with the first one.
 */
const NAMES = Object.keys(appRoutes) as (keyof AppRoutes)[];

/** The routes on which a notice of maintenance shows; one that was asked for elsewhere waits. */
export const SWAP_ROUTE_NAMES: ReadonlySet<string> = new Set(["trade", "otherAssetsSwap"]);

// A covered screen is not drawn again before it is shown.
enableFreeze(true);

/** All screens of the app, and the jobs and dialogs that live as long as they do. */
export function AppStack() {
  useApiKey();
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const announcement = useAnnouncementPopup();
  const { maintenancePrompt, dismissMaintenancePrompt } = useModalStore();
  // The hook must stay on the left of `&&`. On the right it would be skipped while there's no
  // prompt, and React needs the same hooks in each render. The prompt stays set in the store until
  // it's dismissed, so it appears once the user enters "trade", for example.
  const isMaintenanceShown = SWAP_ROUTE_NAMES.has(useCurrentRouteName() ?? "") && maintenancePrompt;
  const tint = colorMode === "dark" ? AppColors.white : AppColors.background;
  return (
    <ConfirmModalProvider>
      <Stack.Navigator
        screenOptions={{
          headerTintColor: tint,
          headerTitleAlign: "center",
          headerTitleStyle: { fontFamily: fontStack("SpaceGrotesk_500"), fontSize: 16 },
          headerStyle: { backgroundColor: colorScheme.background },
          headerShadowVisible: false,
          headerBackButtonDisplayMode: "minimal",
          contentStyle: { backgroundColor: colorScheme.background },
        }}
      >
        {NAMES.map((name) => {
          // A route without a title has no header at all. `hasWayBack: false` takes away the swipe
          // back as well as the header's button.
          const { component, title, hasWayBack = true } = appRoutes[name];
          return (
            <Stack.Screen
              key={name}
              name={name}
              component={component}
              options={{
                headerShown: title !== undefined,
                title: title && t(title),
                headerBackVisible: hasWayBack,
                gestureEnabled: hasWayBack,
              }}
            />
          );
        })}
      </Stack.Navigator>
      <MaintenanceModal visible={isMaintenanceShown} onConfirm={dismissMaintenancePrompt} />
      <AnnouncementModal
        visible={announcement.visible && !isMaintenanceShown}
        announcement={announcement.announcement}
        onClose={announcement.close}
      />
    </ConfirmModalProvider>
  );
}
