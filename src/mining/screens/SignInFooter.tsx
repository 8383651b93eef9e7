/*
 * Shows a question-like line of text with a link that swaps the current screen for the one named
 * by `leadsTo`, without making the stack any deeper.
 */
import { StackActions, useNavigation } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { miningColors } from "../components/miningColors";

/**
 * Neither of these two routes has parameters, so the replace action needs only the name. Another
 * route with parameters would need them passed as well.
 */
type Props = { text: string; link: string; leadsTo: "miningLogin" | "miningRegister" };

/** Links the login and registration screens. Each replaces the other, so that "back" leaves both. */
export function SignInFooter({ text, link, leadsTo }: Props) {
  const navigation = useNavigation();
  const color = miningColors[useColorMode().colorMode].accent;
  return (
    <View style={styles.footer}>
      <Text variant="body">{text}</Text>
      <Button
        color="ghost"
        textStyle={[styles.link, { color }]}
        onPress={() => navigation.dispatch(StackActions.replace(leadsTo))}
      >
        {link}
      </Button>
    </View>
  );
}

/**
 * Wrapping lets the link move below the text when a translation or a large font leaves too little
 * room.
 */
const styles = StyleSheet.create({
  footer: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "center",
  },
  link: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
});
