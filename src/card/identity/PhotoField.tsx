/*
 * Shows one document photo as a large button, and asks for the camera or the library when it's
 * pressed. The component doesn't load or keep the photo. It reports the chosen source through
 * onChoose, and the picture appears once the parent passes it back as `photo`.
 */
import { useState, type Ref } from "react";
import { Image, Pressable, StyleSheet, type View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import type { KycImageFile, PhotoSource } from "@/platform/photos/types";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { ChoiceSheet } from "../fields/ChoiceSheet";
import { FormRow } from "../components/FormRow";
import { Hint } from "../components/Section";

type Props = {
  label: string;
  /**
   * As long as this is undefined, the frame is dashed and shows a camera icon. The button's label
   * also changes from adding to replacing.
   */
  photo: KycImageFile | undefined;
  isWrong: boolean;
  attempts: number;
  /**
   * Gets only the source. Picking, converting and storing the photo are up to the parent.
   */
  onChoose: (source: PhotoSource) => void;
  ref?: Ref<View>;
};

/** A photo of a document, or a placeholder for adding one. */
export function PhotoField({ label, photo, isWrong, attempts, onChoose, ref }: Props) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  // Only onClose hides the sheet again. Choosing a source doesn't change this state.
  const [isAsking, setIsAsking] = useState(false);
  // The sheet hands back a plain string. The cast to PhotoSource below holds because "camera" and
  // "library" are the only options, so a new option has to be a valid source too.
  return (
    <FormRow ref={ref} label={label} isWrong={isWrong} attempts={attempts}>
      <Pressable
        role="button"
        aria-label={`${label}, ${t(photo ? "kyc.photoReplace" : "kyc.photoAdd")}`}
        onPress={() => setIsAsking(true)}
        style={({ pressed }) => [
          styles.frame,
          { borderColor: photo ? colorScheme.primary : colorScheme.inputBorder },
          !photo && styles.empty,
          pressed && styles.pressed,
        ]}
      >
        {photo ? (
          <Image source={{ uri: photo.uri }} resizeMode="cover" style={styles.photo} />
        ) : (
          <>
            <LineIcon name="camera" size={24} color={colorScheme.text} />
            <Text variant="body">{t("kyc.photoAdd")}</Text>
          </>
        )}
      </Pressable>
      {photo && <Hint>{t("kyc.photoReplace")}</Hint>}
      <ChoiceSheet
        visible={isAsking}
        title={t("kyc.photoSourceTitle")}
        value=""
        options={[
          { value: "camera", label: t("kyc.photoCamera") },
          { value: "library", label: t("kyc.photoLibrary") },
        ]}
        onChoose={(source) => onChoose(source as PhotoSource)}
        onClose={() => setIsAsking(false)}
      />
    </FormRow>
  );
}

/**
 * The fixed height keeps the rows below from moving when a photo replaces the placeholder. "cover"
 * fills the frame, so the preview may be cropped at the edges, and the hidden overflow keeps it
 * inside the rounded corners.
 */
const styles = StyleSheet.create({
  frame: {
    height: 160,
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    overflow: "hidden",
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  empty: { borderStyle: "dashed" },
  photo: { width: "100%", height: "100%" },
  pressed: { opacity: 0.6 },
});
