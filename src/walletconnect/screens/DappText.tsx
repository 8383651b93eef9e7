import type { ComponentProps } from "react";
import { View } from "react-native";
import { Text } from "@/ui/text/Text";
import { piecesOf } from "../request/shownText";

type Props = Omit<ComponentProps<typeof Text>, "children"> & { children: string };

/** Shows a DApp's text in full. */
export const DappText = ({ children, ...rest }: Props) => (
  <View>
    {piecesOf(children).map((piece, index) => (
      <Text key={index} {...rest}>
        {piece}
      </Text>
    ))}
  </View>
);
