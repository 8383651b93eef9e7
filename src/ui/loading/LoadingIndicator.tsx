import { ActivityIndicator } from "react-native";
import { AppColors } from "@/base/theme/palette";

type Props = { size?: number | "small" | "large"; color?: string };

export const LoadingIndicator = ({ size = 14, color = AppColors.primary }: Props) => (
  <ActivityIndicator size={size} color={color} />
);
