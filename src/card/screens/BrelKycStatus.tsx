import { useNavigation } from "@react-navigation/native";
import { ScrollView } from "react-native";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { BrelKycFlow } from "../identity/BrelKycFlow";
import { pageContent } from "../look/pageContent";

export function BrelKycStatus() {
  const navigation = useNavigation();
  const { formScroll } = useFormScroll();
  return (
    <ScrollView {...formScroll} contentContainerStyle={pageContent}>
      <BrelKycFlow onDone={() => navigation.goBack()} scrollRef={formScroll.ref} />
    </ScrollView>
  );
}
