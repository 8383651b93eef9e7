import { useEffect, useState } from "react";
import { Image, Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { BannerPicture } from "./BannerPicture";

type Props = {
  /** What the banner offers, for screen readers. */
  label: string;
  /** The built-in image shows until this one has loaded, or if there's none. */
  imageUrl?: string;
  onPress?: () => void;
  onClose?: () => void;
  dismissible?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** Width divided by height, until the size of the banner's own image is known. */
const RATIO = 4.6875;

export function BannerAd({ imageUrl, onClose, dismissible = true, style, ...picture }: Props) {
  const [isClosed, setIsClosed] = useState(false);
  if (isClosed) return null;
  return (
    <View style={style}>
      {/* The key gives each URL a new `Picture`, which doesn't keep the ratio and loading state of the previous image. */}
      <Picture key={imageUrl} uri={imageUrl} {...picture} />
      {dismissible && (
        <IconTouch
          aria-label="Close banner"
          onPress={() => {
            setIsClosed(true);
            onClose?.();
          }}
          style={styles.closeArea}
        >
          <View style={styles.close}>
            <LineIcon name="close" size={14} color={AppColors.white} />
          </View>
        </IconTouch>
      )}
    </View>
  );
}

type PictureProps = Pick<Props, "label" | "onPress"> & { uri: string | undefined };

function Picture({ uri, label, onPress }: PictureProps) {
  const [ratio, setRatio] = useState(RATIO);
  const [state, setState] = useState<"loading" | "loaded" | "failed">("loading");
  useEffect(() => {
    if (!uri) return;
    let isWanted = true;
    Image.getSize(
      uri,
      (width, height) => isWanted && width > 0 && height > 0 && setRatio(width / height),
      () => undefined,
    );
    return () => {
      isWanted = false;
    };
  }, [uri]);

  return (
    <Pressable
      role={onPress ? "button" : "img"}
      aria-label={label}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [
        styles.frame,
        { aspectRatio: state === "failed" ? RATIO : ratio },
        pressed && styles.pressed,
      ]}
    >
      {state !== "loaded" && <BannerPicture />}
      {uri && state !== "failed" && (
        <Image
          source={{ uri }}
          resizeMode="contain"
          onLoad={() => setState("loaded")}
          onError={() => setState("failed")}
          style={[StyleSheet.absoluteFill, state === "loading" && styles.waiting]}
        />
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  frame: { width: "100%", overflow: "hidden", borderRadius: RADIUS.control },
  pressed: { opacity: 0.85 },
  waiting: { opacity: 0 },
  closeArea: { position: "absolute", top: -7, right: -7 },
  close: {
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 11,
    backgroundColor: "rgba(0, 0, 0, 0.5)",
  },
});
