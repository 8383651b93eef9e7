import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { Animated, Dimensions, Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { appState } from "@/platform/appState";
import { qrScanner } from "@/platform/qrScanner";
import type { Permission } from "@/platform/qrScanner/types";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Layer } from "@/ui/layer/Layer";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { Text } from "@/ui/text/Text";
import { EdgeQRCode } from "./EdgeQRCode";
import { useAlbumScan } from "./useAlbumScan";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  isOpen: boolean;
  /** The scanned code is still being processed. */
  isBusy?: boolean;
  onClose: () => void;
  /**
   * Receives the code's text unchanged. The caller has to close the scanner, which reads only one code each time it
   * opens. `goOn` lets it read another one.
   */
  onScanned: (text: string, goOn: () => void) => void;
  /** The message for an image that can't be read. */
  unreadablePicture?: string;
};

/** The app's only scanner. Reads a code with the camera or from an image. */
export const QRCodeScannerModal = ({ isOpen, ...rest }: Props) =>
  isOpen ? <Scanner {...rest} /> : null;

const SLIDE_MS = 250;
/** After a code is rejected, the camera still sees it. This gives the user time to move it away. */
const SAME_CODE_DELAY_MS = 2000;

/** Accepts one code at a time, from the camera or an image. */
function useSingleScan(onScanned: Props["onScanned"]) {
  const [isHeld, setIsHeld] = useState(false);
  const hasCode = useRef(false);
  const last = useRef({ text: "", leftAt: -Infinity });

  const acceptCode = (text: string) => {
    if (hasCode.current) return;
    hasCode.current = true;
    setIsHeld(true);
    onScanned(text, () => {
      last.current = { text, leftAt: performance.now() };
      hasCode.current = false;
      setIsHeld(false);
    });
  };
  const acceptSeenCode = (text: string) => {
    const { leftAt, text: lastText } = last.current;
    if (text !== lastText || performance.now() - leftAt >= SAME_CODE_DELAY_MS) acceptCode(text);
  };
  return { isHeld, acceptCode, acceptSeenCode };
}

function Scanner({ isBusy = false, onClose, onScanned, unreadablePicture }: Omit<Props, "isOpen">) {
  const { t } = useTranslation();
  const insets = useSafeAreaInsets();
  const albumOffset = insets.bottom + 24;
  const { isHeld, acceptCode, acceptSeenCode } = useSingleScan(onScanned);
  const { isPicking, pickFromAlbum } = useAlbumScan({
    onScanned: acceptCode,
    noticeOffset: albumOffset + TOUCH_SIZE + 12,
    unreadable: unreadablePicture,
  });
  const [offset] = useState(() => new Animated.Value(Dimensions.get("window").height));
  // A layout effect, since React repeats only those when a covered screen comes back.
  useLayoutEffect(() => {
    const slide = Animated.timing(offset, {
      toValue: 0,
      duration: SLIDE_MS,
      useNativeDriver: nativeDriver,
    });
    slide.start();
    return () => slide.stop();
  }, [offset]);

  const fromAlbum = t("wallet:sendChooseAddressBook.fromAlbum");
  const isAlbumDisabled = isPicking || isBusy || isHeld;
  return (
    <Layer label={t("common:scan")} onBack={onClose}>
      <Animated.View style={[styles.screen, { transform: [{ translateY: offset }] }]}>
        <Viewfinder
          isBusy={isBusy}
          isPaused={isPicking}
          isHeld={isHeld}
          onScanned={acceptSeenCode}
        />
        <IconTouch
          aria-label={t("common:announcement.close")}
          onPress={onClose}
          style={{ ...styles.close, top: insets.top + 12 }}
        >
          <View style={styles.closeCircle}>
            <LineIcon name="close" size={24} color={AppColors.white} />
          </View>
        </IconTouch>
        <Pressable
          role="button"
          aria-label={fromAlbum}
          disabled={isAlbumDisabled}
          onPress={pickFromAlbum}
          style={({ pressed }) => [
            styles.album,
            { bottom: albumOffset },
            (pressed || isAlbumDisabled) && styles.faded,
          ]}
        >
          <LineIcon name="image" size={20} color={AppColors.white} />
          <Text style={styles.albumText}>{fromAlbum}</Text>
        </Pressable>
      </Animated.View>
    </Layer>
  );
}

/** "IDLE": no camera permission yet. "PENDING": started, but no image yet. */
type CameraMode = "IDLE" | "PENDING" | "READY" | "MISSING";

const COVER_DELAY_MS = 250;

type ViewfinderProps = Pick<Props, "isBusy"> & {
  onScanned: (text: string) => void;
  /** A code has been read, so the camera is off. */
  isHeld: boolean;
  /** The user is choosing an image, so codes that the camera sees don't count. */
  isPaused: boolean;
};

function Viewfinder({ isBusy, isPaused, isHeld, onScanned }: ViewfinderProps) {
  const { t } = useTranslation();
  const leadToSettings = useOpenSettingModal();
  const [mode, setMode] = useState<CameraMode>("IDLE");
  const [cover] = useState(() => new Animated.Value(1));

  const start = useEffectEvent((permission: Permission) => {
    if (permission === "granted") setMode("PENDING");
    if (permission === "blocked") void leadToSettings("CAMERA");
  });
  useEffect(() => {
    let isOpen = true;
    qrScanner.askForCamera().then(
      (permission) => isOpen && start(permission),
      () => undefined,
    );
    return () => {
      isOpen = false;
    };
  }, []);

  // The camera is off while the app is locked. Otherwise, someone else could fill in the form by scanning a code.
  const isLocked = useAppLockStore((state) => state.isLocked);
  const isAway = useSyncExternalStore(appState.onChange, appState.current) === "background";
  const isOff = isLocked || isAway || isHeld;
  if (isOff && mode === "READY") setMode("PENDING");

  const isReady = mode === "READY";
  useEffect(() => {
    const fade = Animated.timing(cover, {
      toValue: isReady ? 0 : 1,
      delay: COVER_DELAY_MS,
      useNativeDriver: nativeDriver,
    });
    fade.start();
    return () => fade.stop();
  }, [cover, isReady]);

  const { Camera } = qrScanner;
  return (
    <View style={styles.viewfinder}>
      {(mode === "PENDING" || isReady) && !isOff && (
        <Camera
          onReady={() => setMode("READY")}
          onMissing={() => setMode("MISSING")}
          onScanned={(text) => !isPaused && onScanned(text)}
        />
      )}
      <Animated.View style={[StyleSheet.absoluteFill, styles.ground, { opacity: cover }]} />
      <View style={styles.frame}>
        <EdgeQRCode position="topLeft" />
        <EdgeQRCode position="topRight" />
        <EdgeQRCode position="bottomLeft" />
        <EdgeQRCode position="bottomRight" />
        {isBusy && <LoadingIndicator size="large" color={AppColors.white} />}
        {mode === "MISSING" && !isBusy && (
          <Text style={styles.missing}>{t("own:cameraMissing")}</Text>
        )}
      </View>
    </View>
  );
}

// The same in both color modes: white controls over whatever the camera sees.
const BUTTON_GROUND = "rgba(50, 50, 50, 0.7)";

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: AppColors.background },
  viewfinder: { flex: 1, alignItems: "center", justifyContent: "center", overflow: "hidden" },
  ground: { backgroundColor: AppColors.background },
  frame: {
    width: "70%",
    maxWidth: 420,
    aspectRatio: 1,
    alignItems: "center",
    justifyContent: "center",
    padding: 24,
  },
  missing: {
    color: AppColors.white,
    fontFamily: "Manrope_500",
    fontSize: 16,
    lineHeight: 22,
    textAlign: "center",
  },
  close: { position: "absolute", left: 14 },
  closeCircle: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 20,
    backgroundColor: BUTTON_GROUND,
  },
  album: {
    position: "absolute",
    alignSelf: "center",
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 20,
    borderRadius: TOUCH_SIZE / 2,
    backgroundColor: BUTTON_GROUND,
  },
  albumText: { color: AppColors.white, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  faded: { opacity: 0.6 },
});
